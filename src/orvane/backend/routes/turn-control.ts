import { z } from "zod";
import { nonEmptyText, optionalFlag, optionalText } from "../platform/lenient-fields";
import { HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";
import type { BotRecord } from "../runtime/bots/bot-record";
import { ensureBotsLoaded, loadBot } from "../runtime/bots/load-bots";
import { findBotByThread, requireBot } from "../runtime/bots/registry";
import { findAskingSeat } from "../runtime/group-chats/seats";
import { isThreadPartial } from "../runtime/group-chats/transcript";
import { openThreadWithoutWaking } from "../runtime/threads/open-thread";
import { compactThread } from "../runtime/turns/compact-thread";
import { answerPendingAsk } from "../runtime/turns/requests/answer-pending-ask";
import { reconnectThread, restartThread } from "../runtime/turns/restart-thread";

const answerSchema = z.object({
  requestId: z.string().catch(""),
  answer: nonEmptyText,
  text: nonEmptyText,
  message: nonEmptyText,
  /** The chosen answers for each question, if the request has several questions. */
  answers: z.array(z.array(z.string())).optional().catch(undefined),
  decline: optionalFlag,
  dismissed: optionalFlag,
  allow: optionalFlag,
  behavior: optionalText,
});

/**
 * Routes for turn actions other than send and stop: compact, reconnect or restart, switch branch, respond to a request.
 */
export function registerTurnControlRoutes(): void {
  registerPost("/api/bots/:id/threads/:threadId/compact", async ({ params }) => {
    await compactThread(await loadBot(params.id), params.threadId);
    return jsonResponse({ ok: true });
  });

  registerPost("/api/bots/:id/kick", async ({ params, body }) => {
    const bot = requireBot(params.id);
    const { threadId, hard } = z.object({ threadId: nonEmptyText, hard: optionalFlag }).parse(await body());
    const kicked = threadId ?? bot.activeThreadId;
    if (!kicked) return jsonResponse({ ok: true, level: "none" });
    const isReconnected = !hard && (await reconnectThread(bot, kicked));
    if (!isReconnected) await restartThread(bot, kicked);
    return jsonResponse({ ok: true, level: isReconnected ? "reconnect" : "restart" });
  });

  registerGet("/api/threads/:threadId/messages", async ({ params: { threadId }, url }) => {
    const bot = findBotByThread(threadId);
    if (bot) await openThreadWithoutWaking(bot, threadId);
    if (!url.searchParams.has("before")) return jsonResponse({ messages: [], hasMore: false });
    const { loadOlderMessages, loadOlderReplies } = await import("../runtime/history/older-messages");
    const messages = bot ? await loadOlderMessages(bot, threadId) : await loadOlderReplies(threadId);
    return jsonResponse({ messages, hasMore: isThreadPartial(threadId) });
  });

  registerGet("/api/threads/:threadId/events", () => jsonResponse({ entries: [], total: { runtime: 0, native: 0 } }));

  const branchResponse = (bot: BotRecord, threadId = bot.activeThreadId) => {
    const messages = (threadId && bot.messages.get(threadId)) || [];
    return jsonResponse({ threadId, activeLeafId: messages.at(-1)?.id ?? null, messages });
  };
  registerPost("/api/bots/:id/active-branch", async ({ params, body }) =>
    branchResponse(requireBot(params.id), z.object({ threadId: optionalText }).parse(await body()).threadId),
  );
  registerGet("/api/bots/:id/active-branch", ({ params, url }) =>
    branchResponse(requireBot(params.id), url.searchParams.get("threadId") ?? undefined),
  );

  registerPost("/api/threads/:threadId/respond", async ({ params, body }) => {
    const { requestId, answer, text, message, answers, ...given } = answerSchema.parse(await body());
    const isRefused = given.decline || given.dismissed || given.allow === false || given.behavior === "deny";
    const decision = isRefused
      ? ({ kind: "refused" } as const)
      : ({ kind: "answered", text: answer ?? text ?? message ?? "", answers } as const);
    // Right after start-up, the page shows cached requests before this backend has loaded the bots.
    await ensureBotsLoaded();
    const threadId = findAskingSeat(params.threadId, requestId) ?? params.threadId;
    const isAccepted = await answerPendingAsk(threadId, requestId, decision);
    if (!isAccepted) throw new HttpError("That request is no longer waiting", 404);
    return jsonResponse({ ok: true });
  });
}
