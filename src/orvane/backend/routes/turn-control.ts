import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { cloudApi } from "../platform/cloud-api";
import { HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { findBotByThread, requireBot } from "../runtime/bots/registry";
import { runtimeModelRef } from "../runtime/display-text/model-names";
import { threadModel } from "../runtime/preferences/thread-preferences";
import { liveRecordFor } from "../runtime/threads/live-threads";
import { scheduleLiveRefresh } from "../runtime/turns/history-sync";
import { openLiveThread, reconnectLiveThread } from "../runtime/turns/live-stream";
import { answerPendingAsk } from "../runtime/turns/requests/answer-pending-ask";
import { cancelThreadSends } from "../runtime/turns/send/send-trackers";
import { abortAgent } from "../runtime/turns/stopping";
import { endTurn } from "../runtime/turns/turn";
import { peekThread } from "./threads";

const text = z.string().optional().catch(undefined);
const flag = z.boolean().optional().catch(undefined);
const words = z.string().min(1).optional().catch(undefined);

const answerSchema = z.object({
  requestId: z.string().catch(""),
  answer: words,
  text: words,
  message: words,
  decline: flag,
  dismissed: flag,
  allow: flag,
  behavior: text,
});

const RESTART_TIMEOUT = { timeoutMs: 120_000 };

/**
 * Routes for turn actions other than send and stop: compact, reconnect or restart, switch branch, respond to a request.
 */
export function registerTurnControlRoutes(): void {
  registerPost("/api/bots/:id/threads/:threadId/compact", async ({ params }) => {
    await compact(await loadBot(params.id), params.threadId);
    return jsonResponse({ ok: true });
  });

  registerPost("/api/bots/:id/kick", async ({ params, body }) => {
    const bot = requireBot(params.id);
    const { threadId, hard } = z.object({ threadId: words, hard: flag }).parse(await body());
    const kicked = threadId ?? bot.activeThreadId;
    if (!kicked) return jsonResponse({ ok: true, level: "none" });
    const isReconnected = !hard && (await reconnect(bot, kicked));
    if (!isReconnected) await restart(bot, kicked);
    return jsonResponse({ ok: true, level: isReconnected ? "reconnect" : "restart" });
  });

  registerGet("/api/threads/:threadId/messages", async ({ params }) => {
    const bot = findBotByThread(params.threadId);
    if (bot) await peekThread(bot, params.threadId);
    return jsonResponse({ messages: [], hasMore: false });
  });

  registerGet("/api/threads/:threadId/events", () => jsonResponse({ entries: [], total: { runtime: 0, native: 0 } }));

  const branchResponse = (bot: BotRecord, threadId = bot.activeThreadId) => {
    const messages = (threadId && bot.messages.get(threadId)) || [];
    return jsonResponse({ threadId, activeLeafId: messages.at(-1)?.id ?? null, messages });
  };
  registerPost("/api/bots/:id/active-branch", async ({ params, body }) =>
    branchResponse(requireBot(params.id), z.object({ threadId: text }).parse(await body()).threadId),
  );
  registerGet("/api/bots/:id/active-branch", ({ params, url }) =>
    branchResponse(requireBot(params.id), url.searchParams.get("threadId") ?? undefined),
  );

  registerPost("/api/threads/:threadId/respond", async ({ params, body }) => {
    const { requestId, answer, text, message, ...given } = answerSchema.parse(await body());
    const isRefused = given.decline || given.dismissed || given.allow === false || given.behavior === "deny";
    const decision = isRefused
      ? ({ kind: "refused" } as const)
      : ({ kind: "answered", text: answer ?? text ?? message ?? "" } as const);
    const isAccepted = await answerPendingAsk(params.threadId, requestId, decision);
    if (!isAccepted) throw new HttpError("That request is no longer waiting", 404);
    return jsonResponse({ ok: true });
  });
}

async function compact(bot: BotRecord, threadId: string): Promise<void> {
  if (bot.busy.has(threadId)) throw new HttpError("Wait for the current turn to finish, then compact", 409);
  const live = await openLiveThread(bot, threadId);
  const { opencodeSessionId: sessionID, handle } = live;
  if (!sessionID) throw new HttpError("This thread's computer is not running yet", 409);
  const model = threadModel(bot, threadId);
  const { error } = await handle.runtime.summarize({ sessionID, ...(model && runtimeModelRef(model)) });
  if (error) throw new HttpError(`Could not compact this thread: ${error.message}`, 502);
  scheduleLiveRefresh(live);
}

/** Cancels pending sends, ends the turn and reopens the event stream. Returns whether the stream reopened. */
async function reconnect(bot: BotRecord, threadId: string): Promise<boolean> {
  const live = liveRecordFor(bot, threadId);
  cancelThreadSends(threadId);
  if (live.opencodeSessionId) await abortAgent(live).catch((error) => console.warn("[orvane bots] kick:", error));
  endTurn(live, { ok: false });
  return reconnectLiveThread(bot, threadId).then(
    () => true,
    (error) => {
      console.warn(`[orvane bots] ${threadId}: reconnect failed, restarting the computer:`, reasonOf(error));
      return false;
    },
  );
}

async function restart(bot: BotRecord, threadId: string): Promise<void> {
  await cloudApi.post(`/projects/${botIdOf(bot)}/sessions/${threadId}/restart`, {}, RESTART_TIMEOUT);
  cancelThreadSends(threadId);
  endTurn(liveRecordFor(bot, threadId), { ok: false });
  console.info(`[orvane bots] ${threadId}: computer restarted`);
  reconnectLiveThread(bot, threadId).catch(() => {}); // retries on its own
}
