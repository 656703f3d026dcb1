import { findBotByThread } from "../../bots/registry";
import { getLiveRecord } from "../../threads/live-threads";
import { openLiveThread } from "../live-stream";
import { answerRequest, type Decision } from "./answer";
import { holderOf } from "./open-requests";

/**
 * Responds to an approval request or question, opening the live thread if needed. Returns false if it is no longer
 * pending.
 */
export async function answerPendingAsk(threadId: string, key: string, decision: Decision): Promise<boolean> {
  const holder = holderOf(key);
  if (holder) return answerRequest(holder, key, decision);
  const bot = getLiveRecord(threadId)?.bot ?? findBotByThread(threadId);
  if (!bot) return false;
  // The agent re-sends its open requests to every new subscriber.
  const live = await openLiveThread(bot, threadId);
  return answerRequest(live, key, decision);
}
