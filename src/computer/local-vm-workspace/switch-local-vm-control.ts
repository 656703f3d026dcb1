import { ignored } from "@shared/errors/ignored";
import type { ControlSnapshot } from "../control/switch-control";
import type { LocalVmViewId } from "./pane-slots";

/** The response to a control request with a lease. `owned` says whether this lease has control of the computer. */
export interface LeaseSnapshot extends ControlSnapshot {
  readonly owned?: boolean;
}

export interface VmController {
  take(botId: string): Promise<LeaseSnapshot>;
  release(botId: string): Promise<LeaseSnapshot>;
  /** Lets one native view accept input, or none. */
  setInteractive(viewId: LocalVmViewId | null): Promise<unknown>;
}

interface ControlSwitch {
  readonly previousId?: string;
  readonly nextId: string;
  readonly viewId: LocalVmViewId;
}

/**
 * Moves the user's control from one VM to another, so that two VMs are never controlled or accept input at the same
 * time. If it rejects, no view accepts input.
 */
export async function switchLocalVmControl(
  controller: VmController,
  { previousId, nextId, viewId }: ControlSwitch,
): Promise<"controlled" | "held-elsewhere"> {
  if (previousId !== undefined && previousId !== nextId) {
    await controller.setInteractive(null);
    await controller.release(previousId);
  }
  const snapshot = await controller.take(nextId);
  if (!snapshot.held) throw new Error("The Local VM control hold was not acquired");
  if (!snapshot.owned) return "held-elsewhere";
  try {
    await controller.setInteractive(viewId);
  } catch (error) {
    await controller.setInteractive(null).catch(ignored("the caller reports the failure that led here"));
    await controller.release(nextId).catch(ignored("the caller reports that the bot may still be paused"));
    throw error;
  }
  return "controlled";
}
