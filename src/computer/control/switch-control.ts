import { z } from "zod";
import { showError } from "@/lib/notices/notices";

export type ControlAction = "take" | "release" | "dismiss-help";

const snapshot = z.object({
  held: z.boolean().default(false),
  helpReason: z.string().nullable().default(null),
});

/** Who controls a bot's computer, as reported in the response to a control request. */
export type ControlSnapshot = z.infer<typeof snapshot>;

/**
 * Parses the response to a control request. Throws if a field has an unexpected type, because it must be certain
 * whether the user has control.
 */
export function readControlSnapshot(response: unknown): ControlSnapshot {
  return snapshot.parse(response);
}

interface ControlChange<Snapshot extends ControlSnapshot> {
  readonly action: ControlAction;
  /** Whether the bot's own browser is paused while the user holds the controls. */
  readonly syncNativeBrowser: boolean;
  readonly requestControl: (action: ControlAction) => Promise<Snapshot>;
  /** Pauses or resumes the bot's browser tools. Resolves with whether that succeeded. */
  readonly setNativeBrowserControl: (isPaused: boolean) => Promise<boolean>;
}

/**
 * Takes control of a bot's computer, hands it back, or dismisses the bot's request for help. The browser is paused
 * before control is taken and resumed after it is released; after a failure it stays paused.
 */
export async function switchComputerControl<Snapshot extends ControlSnapshot>({
  action,
  syncNativeBrowser,
  requestControl,
  setNativeBrowserControl,
}: ControlChange<Snapshot>): Promise<Snapshot> {
  if (action === "dismiss-help") return requestControl(action);
  const isTake = action === "take";
  if (isTake && syncNativeBrowser && !(await setNativeBrowserControl(true))) {
    throw new Error("Orvane Zoravar could not pause this bot's browser safely");
  }
  const state = await requestControl(action);
  if (state.held !== isTake) {
    throw new Error(`Orvane Zoravar could not ${isTake ? "confirm" : "release"} computer control`);
  }
  if (!isTake && syncNativeBrowser && !(await setNativeBrowserControl(false))) {
    throw new Error("The computer was released, but the browser remains paused for safety");
  }
  return state;
}

/** Tells the user that a bot stays paused, because releasing the control of its computer has failed. */
export function reportReleaseFailure(error: unknown): void {
  showError(error, { title: "Control was not handed back to the bot", shownMs: Number.POSITIVE_INFINITY });
}
