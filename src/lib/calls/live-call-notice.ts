import { isNativeShell } from "@/lib/bridge/bridge";

/** What the phone's system shows while a call goes on. */
export interface LiveCallNotice {
  readonly title: string;
  readonly text: string;
}

const DEFAULT_NOTICE: LiveCallNotice = {
  title: "Live call",
  text: "Orvane is listening. Tap to go back to the call.",
};

let isOn = false;

/** Whether a live call is on. Replies are not read aloud into it. */
export function liveCallNoticeOn(): boolean {
  return isOn;
}

export function setLiveCallNotice(on: boolean, notice = DEFAULT_NOTICE): void {
  if (on === isOn) return;
  isOn = on;
  if (isNativeShell()) showInSystem(on, notice).catch(() => {}); // the call goes on without its notification
}

async function showInSystem(on: boolean, notice: LiveCallNotice): Promise<void> {
  const plugin = globalThis.Capacitor?.Plugins?.OrvaneLiveCall;
  await (on ? plugin?.start(notice) : plugin?.stop());
}
