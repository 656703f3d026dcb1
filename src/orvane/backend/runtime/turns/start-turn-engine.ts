import { emitBotFrame, onThreadRemoved } from "../bots/announce";
import type { BotRecord } from "../bots/bot-record";
import { reloadBotSessions } from "../bots/thread-sessions";
import { pollThreadTitle } from "../bots/title-poll";
import { keepGoingOnOpenPlan, notifyFinished } from "./guards/finished-turn";
import { closeLiveThread, hurryLiveThread, openLiveThread } from "./live-stream";
import { closeAllRequests } from "./requests/open-requests";
import { resumeFollowing } from "./resume-following";
import { onDeliveryElsewhere } from "./send/other-pages";
import { cancelThreadSends } from "./send/send-trackers";
import { onTurnEnd } from "./turn";

/**
 * Does what follows from the end of a turn and from the end of a thread, and goes on following what was at work in the
 * last page, until the answer is called.
 */
export function startTurnEngine(): () => void {
  const stops = [
    onTurnEnd(closeAllRequests),
    onTurnEnd((live, { ok }) => {
      if (!ok) return;
      notifyFinished(live);
      keepGoingOnOpenPlan(live);
    }),
    onThreadRemoved((_, threadId) => {
      cancelThreadSends(threadId);
      closeLiveThread(threadId);
    }),
    onDeliveryElsewhere(catchUp),
    resumeFollowing(),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** The thread's computer runs now, and the thread itself may be new. */
async function catchUp(bot: BotRecord, threadId: string): Promise<void> {
  hurryLiveThread(threadId);
  if (bot.activeThreadId === threadId) openLiveThread(bot, threadId).catch(() => {}); // it goes on trying
  await reloadBotSessions(bot).catch(() => {});
  emitBotFrame(bot);
  pollThreadTitle(bot, threadId);
}
