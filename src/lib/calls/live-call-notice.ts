import { ignored } from "@shared/errors/ignored";
import { phonePlugin } from "@/lib/bridge/bridge";

/** The system notification that the phone app shows during a call. */
interface LiveCallNotice {
  readonly title: string;
  readonly text: string;
}

const DEFAULT_NOTICE: LiveCallNotice = {
  title: "Live call",
  text: "Orvane is listening. Tap to go back to the call.",
};

let isOn = false;

/** Whether a live call is in progress. Replies are not read aloud during one. */
export function liveCallNoticeOn(): boolean {
  return isOn;
}

export function setLiveCallNotice(on: boolean, notice = DEFAULT_NOTICE): void {
  if (on === isOn) return;
  isOn = on;
  updateSystemNotification(on, notice).catch(ignored("the call works without its notification"));
}

async function updateSystemNotification(on: boolean, notice: LiveCallNotice): Promise<void> {
  const plugin = phonePlugin("OrvaneLiveCall");
  await (on ? plugin?.start(notice) : plugin?.stop());
}
