import { ignored } from "@shared/errors/ignored";
import { HttpError } from "../router/responses";
import { registerDelete, registerPost } from "../router/router";
import { loadBotAgent } from "../runtime/bots/agent";
import { botIdOf, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { createActiveThread, deleteThreadSession } from "../runtime/bots/thread-sessions";
import { noteBotUse } from "../runtime/bots/warm-sessions";
import { readBotPrefs } from "../runtime/preferences/bot-preferences";
import { forgetThreadPreferences, saveThreadPreference } from "../runtime/preferences/thread-preferences";
import { loadThreadIfStale, openThread } from "../runtime/threads/open-thread";
import { changedBotResponse } from "./changed-bot";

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
    return changedBotResponse(bot);
  });

  registerPost("/api/bots/:id/tasks/:threadId", async ({ params }) => {
    const bot = await loadBot(params.id);
    if (!findSession(bot, params.threadId)) throw new HttpError("No such thread", 404);
    bot.activeThreadId = params.threadId;
    await openThread(bot, params.threadId);
    return changedBotResponse(bot);
  });

  registerDelete("/api/bots/:id/tasks/:threadId", async ({ params }) => {
    const bot = await loadBot(params.id);
    await deleteThreadSession(bot, params.threadId);
    forgetThreadPreferences(bot, params.threadId);
    if (bot.activeThreadId) await loadThreadIfStale(bot, bot.activeThreadId); // The newly active thread may not be loaded yet.
    return changedBotResponse(bot);
  });
}
