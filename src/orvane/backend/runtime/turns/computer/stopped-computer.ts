import { botIdOf } from "../../bots/bot-record";
import { readSavedRuntimeHistory } from "../../history/saved-history";
import { withMissedMessages } from "../../history/thread-history";
import { type LiveThread, mergeHistory } from "../../threads/live-threads";
import { inferTurnState } from "../infer-turn-state";
import { emitThreadMessages } from "../publish";
import { isMessageInFlight } from "../send/send-trackers";
import { endTurn, isTurnOpen } from "../turn";
import { failTurn } from "../turn-failure";
import { setComputerStatus } from "./show-starting";
import { readComputerStatus } from "./wake-computer";

/**
 * Asks the platform whether the thread's computer is stopped, and if so ends the open turn. Call it before background
 * work that would start the computer: a stopped computer must stay stopped until the user wakes it, even if it was
 * stopped on another device.
 */
export async function endTurnIfStopped(live: LiveThread): Promise<boolean> {
  const { bot, threadId } = live;
  if ((await readComputerStatus(bot, threadId)) !== "stopped") return false;
  if (isMessageInFlight(live)) return true; // the message that is being sent will wake the computer
  setComputerStatus(bot, threadId, "stopped");
  if (isTurnOpen(live)) await endStoppedTurn(live);
  return true;
}

/**
 * Ends the turn of a stopped computer. The turn may have finished while this page was offline, so the platform's saved
 * history determines its outcome.
 */
async function endStoppedTurn(live: LiveThread): Promise<void> {
  const { bot, threadId, conversation } = live;
  const newest = await readSavedRuntimeHistory(botIdOf(bot), threadId);
  const saved = newest && (await withMissedMessages(live, newest));
  if (!isTurnOpen(live) || isMessageInFlight(live)) return;
  if (saved) mergeHistory(live, saved);
  emitThreadMessages(live);
  const last = conversation.messages.at(-1)?.info;
  if (last && inferTurnState(conversation.messages) === "over") {
    endTurn(live, { ok: !last.error, turnId: last.id });
    return;
  }
  failTurn(live, { name: "BrokenOffError", data: { message: "The bot's computer stopped before it had finished." } });
}
