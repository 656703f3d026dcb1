import type { LiveThread } from "../../threads/live-threads";
import { isMessageInFlight } from "../send/send-trackers";
import { isTurnOpen } from "../turn";
import { failTurn } from "../turn-failure";
import { noteComputerStatus } from "./show-starting";
import { readComputerStatus } from "./wake-computer";

/**
 * Asks the platform whether the thread's computer is stopped, and if so ends the open turn. Background work calls it
 * before anything that would start the computer: a stop holds, wherever it was made, until the user wakes it.
 */
export async function endTurnIfStopped(live: LiveThread): Promise<boolean> {
  const { bot, threadId } = live;
  if ((await readComputerStatus(bot, threadId)) !== "stopped") return false;
  if (isMessageInFlight(live)) return true; // The send is about to wake it.
  noteComputerStatus(bot, threadId, "stopped");
  const message = "The bot's computer stopped before it had finished.";
  if (isTurnOpen(live)) failTurn(live, { name: "BrokenOffError", data: { message } });
  return true;
}
