import { findBotByThread } from "../../bots/registry";
import { getLiveRecord } from "../../threads/live-threads";
import { openLiveThread } from "../live-stream";
import { answerRequest, type Decision } from "./answer";
import { stopSettling } from "./ask";
import { RESENT_WITHIN_MS, threadOfRequest } from "./open-requests";

const CHECK_INTERVAL_MS = 50;

/**
 * Responds to an approval request or question, opening the live thread if needed. Returns false if it is no longer
 * pending.
 */
export async function answerPendingAsk(threadId: string, key: string, decision: Decision): Promise<boolean> {
  const holder = threadOfRequest(key);
  if (holder) {
    stopSettling(key); // otherwise a rule could allow what the user denies here, if the denial cannot be delivered
    return answerRequest(holder, key, decision);
  }
  const bot = getLiveRecord(threadId)?.bot ?? findBotByThread(threadId);
  if (!bot) return false;
  const live = await openLiveThread(bot, threadId);
  // After a reload, the user may respond before the agent has sent its open requests again.
  for (let waited = 0; !threadOfRequest(key) && waited < RESENT_WITHIN_MS; waited += CHECK_INTERVAL_MS) {
    await new Promise((next) => setTimeout(next, CHECK_INTERVAL_MS));
  }
  return answerRequest(threadOfRequest(key) ?? live, key, decision);
}
