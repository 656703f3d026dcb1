import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { isStopRequest } from "@/lib/conversation/stop-phrase";
import { failureText } from "../platform/failure-text";
import { optionalText } from "../platform/lenient-fields";
import { type Attempt, attemptWithId } from "../router/attempts";
import { HttpError, jsonResponse } from "../router/responses";
import { registerPost } from "../router/router";
import { loadBotAgent } from "../runtime/bots/agent";
import { saveBootCache } from "../runtime/bots/boot-cache";
import { emitBotFrame } from "../runtime/bots/bot-events";
import { type BotRecord, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { requireBot } from "../runtime/bots/registry";
import { createActiveThread } from "../runtime/bots/thread-sessions";
import { noteBotUse } from "../runtime/bots/warm-sessions";
import { openThread } from "../runtime/threads/open-thread";
import { acceptOnce } from "../runtime/turns/send/accept-once";
import { type PostOptions, postStopMessage, postUserMessage } from "../runtime/turns/send/post-message";
import { interruptThread } from "../runtime/turns/stop-thread";

const newMessage = z.object({
  text: z.string().catch(""),
  threadId: optionalText,
  sendId: optionalText,
  replyToId: optionalText,
});

/** Routes to send messages and to interrupt a turn. */
export function registerMessageRoutes(): void {
  registerPost("/api/bots/:id/messages", async ({ params, body, attempt: request }) => {
    const bot = await loadBot(params.id);
    noteBotUse(bot);
    const { text, threadId: askedThread, ...options } = newMessage.parse(await body());
    if (!text.trim()) throw new HttpError("Say something first");
    const attempt = options.sendId ? attemptWithId(options.sendId) : request;
    const accepted = await acceptOnce(options.sendId, () => acceptMessage(bot, askedThread, text, options, attempt));
    return jsonResponse(accepted ?? { duplicate: true });
  });

  registerPost("/api/bots/:id/interrupt", async ({ params, body }) => {
    const bot = requireBot(params.id);
    const { threadId = bot.activeThreadId } = z.object({ threadId: optionalText }).parse(await body());
    if (threadId) await stopTurn(bot, threadId);
    return jsonResponse({ ok: true });
  });
}

async function acceptMessage(
  bot: BotRecord,
  askedThread: string | undefined,
  text: string,
  options: PostOptions,
  attempt: Attempt,
) {
  await loadBotAgent(bot).catch(ignored("without an agent name, the platform uses the bot's default agent"));
  const threadId = await resolveThread(bot, askedThread, attempt);
  if (!isStopRequest(text)) {
    const message = await attempt.once("message", async () => postUserMessage(bot, threadId, text, options));
    await saveBootCache(); // Persist first: the composer drops its copy on success, and the page may close before delivery.
    return { message, threadId };
  }
  const message = await attempt.once("message", async () => postStopMessage(bot, threadId, text, options.sendId));
  await stopTurn(bot, threadId);
  return { message, threadId, stopped: true };
}

/** In-flight thread creations by bot, so that concurrent messages end up in the same new thread. */
const creations = new WeakMap<BotRecord, Promise<string>>();

/** The requested thread, or the bot's active one if none was requested. Creates a thread if that one does not exist. */
async function resolveThread(bot: BotRecord, requestedId: string | undefined, attempt: Attempt): Promise<string> {
  const threadId = requestedId || bot.activeThreadId;
  if (threadId && findSession(bot, threadId)) {
    if (!bot.messages.has(threadId)) await openThread(bot, threadId);
    return threadId;
  }
  const creation = creations.get(bot) ?? createThread(bot, attempt).finally(() => creations.delete(bot));
  creations.set(bot, creation);
  return creation;
}

async function createThread(bot: BotRecord, attempt: Attempt): Promise<string> {
  const { session_id: threadId } = await createActiveThread(bot, undefined, attempt);
  emitBotFrame(bot);
  return threadId;
}

async function stopTurn(bot: BotRecord, threadId: string): Promise<void> {
  try {
    await interruptThread(bot, threadId);
  } catch (error) {
    throw new HttpError(`Could not stop this turn: ${failureText(error)}`, 502);
  }
}
