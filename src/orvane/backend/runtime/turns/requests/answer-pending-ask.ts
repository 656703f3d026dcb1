import type { MessageCard } from "@/lib/records/card";
import { pause } from "@/orvane/sdk/abortable";
import type { BotRecord } from "../../bots/bot-record";
import { findBotByThread } from "../../bots/registry";
import { getLiveRecord, type LiveThread, liveRecordFor } from "../../threads/live-threads";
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
  const card = findCachedCard(bot, threadId, key);
  const opening = openLiveThread(bot, threadId);
  await Promise.race([opening, pause(HISTORY_WAIT_MS)]);
  // Until the history has loaded, this page does not know the agent's open requests. The agent does.
  const isLoading = !live.stream && live.opencodeSessionId !== undefined;
  const shown = isLoading && !threadOfRequest(key) && (await findShownRequest(live, card));
  if (shown) return answerRequest(live, shown.id, decision, shown.kind);
  await opening;
  // After a reload, the user may respond before the agent has sent its open requests again.
  for (let waited = 0; !threadOfRequest(key) && waited < RESENT_WITHIN_MS; waited += CHECK_INTERVAL_MS) {
    await new Promise((next) => setTimeout(next, CHECK_INTERVAL_MS));
  }
  const current = threadOfRequest(key);
  if (current) return answerRequest(current, key, decision);
  // On a slow connection, the agent's requests can arrive even later. It refuses an answer to a closed one.
  const late = await findShownRequest(live, card);
  return late !== undefined && answerRequest(live, late.id, decision, late.kind);
}

/** Finds the unanswered card of a request. After a reload, the thread's cards come from the boot cache. */
function findCachedCard(bot: BotRecord, threadId: string, key: string): MessageCard | undefined {
  const rows = bot.messages.get(threadId) ?? [];
  return rows
    .flatMap((row) => (row.kind === "options" ? row.card : []))
    .find(({ requestId, answered }) => requestId === key && !answered);
}

/** Returns the id by which the agent knows the request of a cached card; undefined for a question that is closed. */
async function findShownRequest(
  live: LiveThread,
  card: MessageCard | undefined,
): Promise<{ readonly id: string; readonly kind: OpenRequest["kind"] } | undefined> {
  if (!card?.requestId) return undefined;
  if (!card.requestId.startsWith("tool:")) return { id: card.requestId, kind: card.tool ? "permission" : "question" };
  // The user may have answered this question on another device, and the agent may be asking a different one now.
  const { data: open = [] } = await live.handle.runtime.questions();
  const own = live.opencodeSessionId;
  const asked = open.find(
    ({ sessionID = own, questions = [] }) => sessionID === own && questions[0]?.question === card.subtitle,
  );
  return asked && { id: asked.id, kind: "question" };
}
