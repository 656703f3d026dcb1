import { HttpError } from "../router/responses";
import { registerDelete, registerPatch, registerPost } from "../router/router";
import { loadBotAgent } from "../runtime/bots/agent";
import { emitBotFrame } from "../runtime/bots/announce";
import { type BotRecord, botIdOf, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { createActiveThread, deleteThreadSession } from "../runtime/bots/thread-sessions";
import { noteBotUse } from "../runtime/bots/warm-sessions";
import { loadThreadHistory, needsReading } from "../runtime/history/thread-history";
import { readBotPrefs } from "../runtime/preferences/bot-preferences";
import { saveThreadPreference } from "../runtime/preferences/thread-preferences";
import { openLiveThread } from "../runtime/turns/live-stream";
import { answerChangedBot } from "./changed-bot";
import { changeThread } from "./thread-settings";

/** A bot's threads; `registerBotRoutes` calls this in its place. */
export function registerThreadRoutes(): void {
  registerPost("/api/bots/:id/tasks", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    noteBotUse(bot);
    const { projectId: folderId } = await body();
    await loadBotAgent(bot).catch(() => {});
    const { session_id: threadId } = await createActiveThread(bot);
    const folder = readBotPrefs(botIdOf(bot)).folders?.find(({ id }) => id === folderId);
    if (folder) saveThreadPreference(bot, "threadFolders", threadId, folder.id);
    return answerChangedBot(bot);
  });

  registerPost("/api/bots/:id/tasks/:threadId", async ({ params }) => {
    const bot = await loadBot(params.id);
    if (!findSession(bot, params.threadId)) throw new HttpError("No such thread", 404);
    bot.activeThreadId = params.threadId;
    await openThread(bot, params.threadId);
    return answerChangedBot(bot);
  });

  registerPatch("/api/bots/:id/tasks/:threadId", changeThread);

  registerDelete("/api/bots/:id/tasks/:threadId", async ({ params }) => {
    const bot = await loadBot(params.id);
    await deleteThreadSession(bot, params.threadId);
    if (bot.activeThreadId) await readThread(bot, bot.activeThreadId); // it may never have been open
    return answerChangedBot(bot);
  });
}

/** Brings the thread's rows up to date, and follows its agent from then on. Where reading fails, the bot says so. */
export async function openThread(bot: BotRecord, threadId: string): Promise<void> {
  await readThread(bot, threadId);
  openLiveThread(bot, threadId).catch(() => {}); // it goes on trying
}

/** The same for a thread that has merely come into sight: no computer is woken for that. */
export async function lookAtThread(bot: BotRecord, threadId: string): Promise<void> {
  if (await readThread(bot, threadId)) emitBotFrame(bot);
  if (findSession(bot, threadId)?.status === "running") openLiveThread(bot, threadId).catch(() => {});
}

/** Answers whether there was anything to read. */
async function readThread(bot: BotRecord, threadId: string): Promise<boolean> {
  if (!needsReading(bot, threadId)) return false;
  await loadThreadHistory(bot, threadId).catch(() => {});
  return true;
}
