import { findBotByThread } from "../../bots/registry";
import { getLiveRecord } from "../../threads/live-threads";
import { openLiveThread } from "../live-stream";
import { answerRequest, type Decision } from "./answer";
import { holderOf } from "./open-requests";

/**
 * Answers a request that a thread shows, also one whose thread is not followed just now. Answers false when nobody waits
 * for it any more.
 */
export async function answerPendingAsk(threadId: string, key: string, decision: Decision): Promise<boolean> {
  const holder = holderOf(key);
  if (holder) return answerRequest(holder, key, decision);
  const bot = getLiveRecord(threadId)?.bot ?? findBotByThread(threadId);
  if (!bot) return false;
  // The agent names what is open to everybody who begins to listen.
  const live = await openLiveThread(bot, threadId);
  return answerRequest(live, key, decision);
}
