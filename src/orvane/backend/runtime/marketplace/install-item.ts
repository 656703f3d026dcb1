import { ignored } from "@shared/errors/ignored";
import { cloudApi } from "../../platform/cloud-api";
import type { Attempt } from "../../router/attempts";
import { HttpError } from "../../router/responses";
import { emitBotFrame } from "../bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { type CloudSession, readSession } from "../bots/platform-records";
import { provisionBot } from "../bots/projects";
import { requireBot } from "../bots/registry";
import {
  addThreadSession,
  attemptMetadata,
  createSessionOnce,
  listBotSessions,
  reloadBotSessions,
} from "../bots/thread-sessions";
import { templateSetupPrompt } from "./template-setup-prompt";

const SETUP_TIMEOUT = { timeoutMs: 120_000 };
const INSTALL_TIMEOUT = { timeoutMs: 90_000 };

export interface Installation {
  readonly itemId: string;
  readonly title: string;
  readonly isProjectTemplate: boolean;
  /** The bot to install the item on: an existing one by id, or a new one by name. */
  readonly target: { readonly botId: string } | { readonly newBotName: string };
}

/**
 * Starts the thread in which a bot installs an item, and makes it the bot's active thread. A repeated attempt starts
 * only one thread.
 */
export async function installItem(
  { itemId, title, isProjectTemplate, target }: Installation,
  attempt: Attempt,
): Promise<{ botId: string; threadId: string }> {
  const isNewBot = "newBotName" in target;
  const bot = isNewBot
    ? await provisionBot({ name: target.newBotName, ...(isProjectTemplate && { sourceItemId: itemId }) }, attempt)
    : requireBot(target.botId);
  if (isNewBot) emitBotFrame(bot);

  const isSetup = isNewBot && isProjectTemplate;
  const name = isSetup ? `Set up ${title.replaceAll("-", " ")}` : `Add ${title}`;
  const metadata = { kind: isSetup ? "template-setup" : "marketplace-install", item_id: itemId };
  const path = `/projects/${botIdOf(bot)}`;
  const setUp = {
    name,
    initial_prompt: templateSetupPrompt(title),
    metadata: { ...metadata, ...attemptMetadata(attempt) },
  };
  const { session_id: threadId } = isSetup
    ? await createSessionOnce(bot, attempt, async () =>
        requireSession(await cloudApi.post(`${path}/sessions`, setUp, SETUP_TIMEOUT)),
      )
    : await startInstallOnce(bot, itemId, attempt);
  await showInstallThread(bot, threadId, name, metadata);
  return { botId: botIdOf(bot), threadId };
}

/**
 * Starts the installation on the platform, which creates the session itself. If the response is lost, the session is
 * the one that this page did not know before.
 */
async function startInstallOnce(bot: BotRecord, itemId: string, attempt: Attempt): Promise<CloudSession> {
  const path = `/projects/${botIdOf(bot)}/marketplace/install-session`;
  const step = `install on ${botIdOf(bot)}`; // the user may choose another bot after a failure
  const known = await attempt.once(`before the ${step}`, async () => new Set(bot.sessions.map(idOf)));
  return attempt.create(
    step,
    async () => requireSession(await cloudApi.post(path, { id: itemId }, INSTALL_TIMEOUT)),
    async () => {
      const sessions = await listBotSessions(botIdOf(bot));
      return sessions.find((session) => !known.has(idOf(session)) && session.metadata?.item_id === itemId);
    },
  );
}

function idOf({ session_id }: CloudSession): string {
  return session_id;
}

function requireSession(response: unknown): CloudSession {
  const session = readSession(response);
  if (!session) throw new HttpError("Orvane did not start the install session", 502);
  return session;
}

async function showInstallThread(
  bot: BotRecord,
  threadId: string,
  name: string,
  metadata: Record<string, unknown>,
): Promise<void> {
  await reloadBotSessions(bot).catch(ignored("the thread is listed below until the next load"));
  if (!findSession(bot, threadId)) {
    const now = new Date().toISOString();
    // A placeholder for the thread until the platform lists it.
    addThreadSession(bot, {
      session_id: threadId,
      name,
      status: "queued",
      created_at: now,
      updated_at: now,
      metadata,
    });
  }
  bot.activeThreadId = threadId;
  emitBotFrame(bot);
}
