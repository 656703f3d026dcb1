import { botIdOf } from "../../bots/bot-record";
import { readSavedRuntimeHistory } from "../../history/saved-history";
import { lastChangeOf, withMissedMessages } from "../../history/thread-history";
import { getLiveRecord, type LiveThread, mergeHistory } from "../../threads/live-threads";
import { inferTurnState } from "../infer-turn-state";
import { emitThreadMessages, scheduleBotFrame } from "../publish";
import { isMessageInFlight } from "../send/send-trackers";
import { endTurn, isTurnOpen } from "../turn";
import { failTurn } from "../turn-failure";
import { setComputerStatus } from "./show-starting";
import { readComputerStatus } from "./wake-computer";

/**
 * Returns whether the thread's computer is stopped; undefined if that is unknown. If it is, ends the open turn, or
 * shows what other devices have added to an idle thread. Call it before background work that would start the computer:
 * a stopped computer must stay stopped until the user wakes it, even if it was stopped on another device.
 */
export async function endTurnIfStopped(live: LiveThread): Promise<boolean | undefined> {
  const { bot, threadId } = live;
  const status = await readComputerStatus(bot, threadId);
  if (status === undefined) return undefined;
  if (status !== "stopped") return false;
  if (isMessageInFlight(live)) return true; // the message that is being sent will wake the computer
  setComputerStatus(bot, threadId, "stopped");
  if (isTurnOpen(live)) await endStoppedTurn(live);
  else if (bot.readAt.get(threadId) !== lastChangeOf(bot, threadId)) await showSavedHistory(live);
  return true;
}

/** Shows what was added to an idle thread on another device while this one was asleep or offline. */
async function showSavedHistory(live: LiveThread): Promise<void> {
  if (!(await mergeSavedHistory(live))) return;
  emitThreadMessages(live);
  scheduleBotFrame(live); // removes the error that a failed load has shown
}

/** Merges the history that the platform has saved. Returns whether there was one. */
async function mergeSavedHistory(live: LiveThread): Promise<boolean> {
  const { bot, threadId } = live;
  const changedAt = lastChangeOf(bot, threadId);
  const newest = await readSavedRuntimeHistory(botIdOf(bot), threadId);
  const saved = newest && (await withMissedMessages(live, newest));
  if (!saved || isMessageInFlight(live) || getLiveRecord(threadId) !== live) return false;
  mergeHistory(live, saved);
  bot.readAt.set(threadId, changedAt);
  return true;
}

/**
 * Ends the turn of a stopped computer. The turn may have finished while this page was offline, so the platform's saved
 * history determines its outcome.
 */
async function endStoppedTurn(live: LiveThread): Promise<void> {
  await mergeSavedHistory(live);
  if (!isTurnOpen(live) || isMessageInFlight(live)) return;
  emitThreadMessages(live);
  const { messages } = live.conversation;
  const last = messages.at(-1)?.info;
  if (last && inferTurnState(messages) === "over") {
    endTurn(live, { ok: !last.error, turnId: last.id });
    return;
  }
  failTurn(live, { name: "BrokenOffError", data: { message: "The bot's computer stopped before it had finished." } });
}
