import { pause } from "@/orvane/sdk/abortable";
import type { BotRecord } from "../../bots/bot-record";
import { findBotByThread } from "../../bots/registry";
import { getLiveRecord, liveRecordFor } from "../../threads/live-threads";
import { HISTORY_WAIT_MS } from "../history-sync";
import { openLiveThread } from "../live-stream";
import { answerRequest, type Decision } from "./answer";
import { stopSettling } from "./ask";
import { type OpenRequest, RESENT_WITHIN_MS, threadOfRequest } from "./open-requests";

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
  const live = liveRecordFor(bot, threadId);
  const kind = cachedRequestKind(bot, threadId, key);
  const opening = openLiveThread(bot, threadId);
  await Promise.race([opening, pause(HISTORY_WAIT_MS)]);
  // Until the history has loaded, this page does not know the agent's open requests. The agent does.
  const isLoading = !live.stream && live.opencodeSessionId !== undefined;
  if (isLoading && !threadOfRequest(key) && kind) return answerRequest(live, key, decision, kind);
  await opening;
  // After a reload, the user may respond before the agent has sent its open requests again.
  for (let waited = 0; !threadOfRequest(key) && waited < RESENT_WITHIN_MS; waited += CHECK_INTERVAL_MS) {
    await new Promise((next) => setTimeout(next, CHECK_INTERVAL_MS));
  }
  const current = threadOfRequest(key);
  // On a slow connection, the agent's requests can arrive even later. It refuses an answer to a closed one.
  return current ? answerRequest(current, key, decision) : answerRequest(live, key, decision, kind);
}

/** The kind of a request whose open card is shown from the boot cache. */
function cachedRequestKind(bot: BotRecord, threadId: string, key: string): OpenRequest["kind"] | undefined {
  const rows = bot.messages.get(threadId) ?? [];
  const card = rows
    .flatMap((row) => (row.kind === "options" ? row.card : []))
    .find(({ requestId, answered }) => requestId === key && !answered);
  return card && (card.tool ? "permission" : "question");
}
