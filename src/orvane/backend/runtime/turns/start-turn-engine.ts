import { ignored } from "@shared/errors/ignored";
import { emitBotFrame, onThreadRemoved } from "../bots/bot-events";
import type { BotRecord } from "../bots/bot-record";
import { reloadBotSessions } from "../bots/thread-sessions";
import { pollThreadTitle } from "../bots/title-poll";
import { keepGoingOnOpenPlan, notifyFinished } from "./effects/finished-turn";
import { followHandOvers, isHandOver } from "./effects/hand-over";
import { closeLiveThread, openLiveThread, retryLiveStreamNow } from "./live-stream";
import { closeAllRequests } from "./requests/open-requests";
import { resumeActiveThreads } from "./resume-active-threads";
import { onDeliveryElsewhere } from "./send/other-tabs";
import { cancelThreadSends } from "./send/send-trackers";
import { onToolEnd, onTurnEnd } from "./turn";
import { notifyMissedError } from "./turn-failure";

/**
 * Installs the listeners for ended turns, removed threads and other tabs' sends, and resumes previously active threads.
 * Returns a function that removes them.
 */
export function startTurnEngine(): () => void {
  const stops = [
    onTurnEnd((live, { ok }) => closeAllRequests(live, ok)),
    // Follow the other bot's thread as soon as the work is handed over, because that bot may have a question long
    // before this turn ends. Do it again at the end of the turn, in case the event was missed.
    onToolEnd((live, part) => isHandOver(part) && followHandOvers(live)),
    onTurnEnd(followHandOvers),
    onTurnEnd(async (live, { ok, turnId }) => {
      if (!ok && turnId !== undefined) notifyMissedError(live, turnId);
      if (ok && !(await keepGoingOnOpenPlan(live))) notifyFinished(live, turnId);
    }),
    onThreadRemoved((_, threadId) => {
      cancelThreadSends(threadId);
      closeLiveThread(threadId);
    }),
    onDeliveryElsewhere(connectAfterSendElsewhere),
    resumeActiveThreads(),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/**
 * Connects to a thread after another tab has sent a message to it. Its computer is now running, and the thread may be
 * new to this page.
 */
async function connectAfterSendElsewhere(bot: BotRecord, threadId: string): Promise<void> {
  retryLiveStreamNow(threadId);
  if (bot.activeThreadId === threadId) openLiveThread(bot, threadId).catch(ignored("it retries on its own"));
  await reloadBotSessions(bot).catch(ignored("the known threads stay"));
  emitBotFrame(bot);
  pollThreadTitle(bot, threadId);
}
