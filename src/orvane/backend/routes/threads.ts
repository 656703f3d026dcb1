import { ignored } from "@shared/errors/ignored";
import { botDraftId } from "@/lib/drafts/draft";
import { draftRevision } from "@/lib/drafts/drafts";
import { moveDeletedDraft } from "@/lib/drafts/move-draft";
import { pause } from "@/orvane/sdk/abortable";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerPost } from "../router/router";
import { loadBotAgent } from "../runtime/bots/agent";
import { emitBotFrame } from "../runtime/bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { createActiveThread, deleteThreadSession } from "../runtime/bots/thread-sessions";
import { noteBotUse } from "../runtime/bots/warm-sessions";
import { readBotPrefs } from "../runtime/preferences/bot-preferences";
import { forgetThreadPreferences, saveThreadPreference } from "../runtime/preferences/thread-preferences";
import { serializeBot } from "../runtime/serialize/serialize-bot";
import { loadThreadIfStale, openThread } from "../runtime/threads/open-thread";
import { changedBotResponse } from "./changed-bot";

/**
 * How long a thread whose rows are cached waits for newer ones before it is shown. With many photos, the history can take
 * minutes to load on a slow connection. The newer rows then arrive as frames.
 */
const HISTORY_WAIT_MS = 1000;

/** Routes to create, open and delete threads. The URL paths call them "tasks". */
export function registerThreadRoutes(): void {
  registerPost("/api/bots/:id/tasks", async ({ params, body, attempt }) => {
    const bot = await loadBot(params.id);
    noteBotUse(bot);
    const { projectId: folderId } = await body();
    await loadBotAgent(bot).catch(ignored("without an agent name, the platform uses the bot's default agent"));
    const { session_id: threadId } = await createActiveThread(bot, undefined, attempt);
    const folder = readBotPrefs(botIdOf(bot)).folders?.find(({ id }) => id === folderId);
    if (folder) saveThreadPreference(bot, "threadFolders", threadId, folder.id);
    return threadResponse(bot, threadId);
  });

  registerPost("/api/bots/:id/tasks/:threadId", async ({ params }) => {
    const bot = await loadBot(params.id);
    if (!findSession(bot, params.threadId)) throw new HttpError("No such thread", 404);
    bot.activeThreadId = params.threadId;
    const opening = openThread(bot, params.threadId);
    await (bot.messages.has(params.threadId) ? Promise.race([opening, pause(HISTORY_WAIT_MS)]) : opening);
    return threadResponse(bot, params.threadId);
  });

  registerDelete("/api/bots/:id/tasks/:threadId", async ({ params }) => {
    const bot = await loadBot(params.id);
    const draftId = botDraftId(params.id, params.threadId);
    const revision = draftRevision(draftId);
    await deleteThreadSession(bot, params.threadId);
    forgetThreadPreferences(bot, params.threadId);
    if (bot.activeThreadId) await loadThreadIfStale(bot, bot.activeThreadId); // The newly active thread may not be loaded yet.
    // The user could type in the deleted thread until now. Move this text to the thread that opens instead.
    if (draftRevision(draftId) !== revision) moveDeletedDraft(draftId, botDraftId(params.id, bot.activeThreadId ?? ""));
    return changedBotResponse(bot);
  });
}

/**
 * Emits the bot and returns it with the requested thread as the current one, unless that thread was deleted meanwhile.
 * Messages that wait for a new thread are sent to the thread in the response. The response must therefore name the
 * requested thread, even if the user has opened another one since.
 */
function threadResponse(bot: BotRecord, threadId: string): Response {
  emitBotFrame(bot);
  const shown = findSession(bot, threadId) ? { ...bot, activeThreadId: threadId } : bot;
  return jsonResponse({ bot: serializeBot(shown) });
}
