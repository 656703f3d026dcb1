import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import type { ComputerControlState } from "@/lib/records/computer";
import { reportReleaseFailure, switchComputerControl } from "../control/switch-control";
import { LOCAL_VM_VIEW_IDS, type LocalVmViewId, type PaneSlots, type SlotIndex } from "./pane-slots";
import { type LeaseSnapshot, switchLocalVmControl, type VmController } from "./switch-local-vm-control";

const leaseSchema = z.object({
  held: z.boolean(),
  helpReason: z.string().nullable(),
  owned: z.boolean().optional(),
  acquired: z.boolean().optional(),
  released: z.boolean().optional(),
});

interface WorkspaceControlState {
  /** The bot whose VM the user controls here. */
  readonly controlledId?: string;
  /** Whether control is changing. */
  readonly isBusy: boolean;
  /** Empty if there is none. */
  readonly error: string;
}

type ShowControl = (botId: string, control: ComputerControlState) => void;

/**
 * Manages the user's control of at most one of the workspace's VMs. Control is held through a lease of this workspace,
 * so that releasing it never ends the control that another window has taken. Call `closeWorkspace` when the workspace
 * closes.
 */
export class WorkspaceControl {
  readonly state = new Observable<WorkspaceControlState>({ isBusy: false, error: "" });
  readonly #leaseId = crypto.randomUUID();
  readonly #showControl: ShowControl;
  #slots: PaneSlots = [undefined, undefined];
  #ownedId: string | undefined;
  #isClosed = false;

  /** `showControl` is called with each state that the backend reports. */
  constructor(showControl: ShowControl) {
    this.#showControl = showControl;
  }

  async takeControlOfSlot(slot: SlotIndex): Promise<void> {
    const nextId = this.#slots[slot];
    if (nextId === undefined || nextId === this.#ownedId || this.state.get().isBusy) return;
    this.state.change({ isBusy: true, error: "" });
    try {
      const switching = { previousId: this.#ownedId, nextId, viewId: LOCAL_VM_VIEW_IDS[slot] };
      const outcome = await switchLocalVmControl(this.#controller(), switching);
      this.state.change({ controlledId: undefined });
      if (outcome === "held-elsewhere") {
        this.state.change({ error: "This VM is already controlled in another viewer. Hand it back there first." });
      } else if (this.#isClosed) await this.#releaseVm(nextId).catch(reportReleaseFailure);
      else this.state.change({ controlledId: nextId });
    } catch {
      const error = "Control could not switch safely. Any remaining hold stayed paused.";
      this.state.change({ controlledId: this.#ownedId, error });
    }
    this.state.change({ isBusy: false });
    this.setSlots(this.#slots); // The panes may have changed during the request.
  }

  /** Releases control. Resolves with whether no VM is controlled any more. */
  releaseControl(): Promise<boolean> {
    return this.#releaseOwnedVm("Orvane Zoravar could not hand control back. The workspace stayed open.");
  }

  /** Updates the panes' bots, and releases control if the controlled bot is no longer in a pane. */
  setSlots(slots: PaneSlots): void {
    this.#slots = slots;
    if (this.#ownedId !== undefined && !slots.includes(this.#ownedId)) {
      void this.#releaseOwnedVm("The removed pane could not hand control back safely.");
    }
  }

  /** Loads who controls a bot's computer. */
  async refresh(botId: string): Promise<void> {
    const response = leaseSchema.parse(await fetchLocalApi(controlPath(botId)));
    if (this.#slots.includes(botId)) this.#showControl(botId, response);
  }

  closeWorkspace(): void {
    this.#isClosed = true;
    const workspace = desktopBridge()?.zoravarWorkspace;
    workspace?.setInteractive(null).catch(ignored("the views are closed below"));
    if (this.#ownedId !== undefined) {
      // `keepalive` lets the request finish if the page is closing.
      this.#requestControl(this.#ownedId, "release", { keepalive: true }).catch(reportReleaseFailure);
      this.#ownedId = undefined;
    }
    workspace?.close().catch((error) => showError(error, { title: "The live desktops were not closed" }));
  }

  async #releaseOwnedVm(failure: string): Promise<boolean> {
    if (this.#ownedId === undefined) return true;
    if (this.state.get().isBusy) return false;
    this.state.change({ isBusy: true, error: "" });
    try {
      await this.#setInteractive(null).catch(ignored("only the release below has to succeed"));
      await this.#releaseVm(this.#ownedId);
      this.state.change({ controlledId: undefined });
      return true;
    } catch {
      this.state.change({ error: failure });
      return false;
    } finally {
      this.state.change({ isBusy: false });
    }
  }

  #controller(): VmController {
    return {
      take: async (botId) => {
        const snapshot = await this.#switchControl(botId, "take");
        if (snapshot.held && snapshot.owned) this.#ownedId = botId;
        else if (this.#ownedId === botId) this.#ownedId = undefined;
        return snapshot;
      },
      release: (botId) => this.#releaseVm(botId),
      setInteractive: (viewId) => this.#setInteractive(viewId),
    };
  }

  async #setInteractive(viewId: LocalVmViewId | null): Promise<void> {
    const workspace = desktopBridge()?.zoravarWorkspace;
    if (!workspace) throw new Error("The desktop workspace bridge is unavailable");
    if (viewId !== null && (this.#isClosed || this.#slots[LOCAL_VM_VIEW_IDS.indexOf(viewId)] !== this.#ownedId)) {
      throw new Error("The Local VM pane changed during control acquisition");
    }
    await workspace.setInteractive(viewId);
  }

  async #releaseVm(botId: string): Promise<LeaseSnapshot> {
    const snapshot = await this.#switchControl(botId, "release");
    if (this.#ownedId === botId) this.#ownedId = undefined;
    return snapshot;
  }

  #switchControl(botId: string, action: "take" | "release"): Promise<LeaseSnapshot> {
    return switchComputerControl({
      action,
      syncNativeBrowser: true,
      setNativeBrowserControl: async () => true,
      requestControl: async () => {
        const snapshot = leaseSchema.parse(await this.#requestControl(botId, action));
        this.#showControl(botId, snapshot);
        return snapshot;
      },
    });
  }

  #requestControl(botId: string, action: "take" | "release", options: RequestInit = {}): Promise<unknown> {
    const json = { action, controlLeaseId: this.#leaseId };
    return fetchLocalApi(controlPath(botId), { method: "POST", json, ...options });
  }
}

function controlPath(botId: string): string {
  return `/api/bots/${encodeURIComponent(botId)}/computer/control`;
}
