import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";
import { emitBotFrame } from "../bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { provisionBot } from "../bots/projects";
import { requireBot } from "../bots/registry";
import { listThreadSession, reloadBotSessions } from "../bots/thread-sessions";
import { templateSetupPrompt } from "./template-setup-prompt";

const SETUP_TIMEOUT = { timeoutMs: 120_000 };
const INSTALL_TIMEOUT = { timeoutMs: 90_000 };

const startedSession = z.object({ session_id: z.string().min(1) });

export interface Installation {
  readonly itemId: string;
  readonly title: string;
  readonly isProjectTemplate: boolean;
  /** An existing bot's id, or the name of a bot to create. */
  readonly target: { readonly botId: string } | { readonly newBotName: string };
}

/** Starts the thread in which a bot installs an item, and makes it the bot's active one. */
export async function installItem({
  itemId,
  title,
  isProjectTemplate,
  target,
}: Installation): Promise<{ botId: string; threadId: string }> {
  const isNewBot = "newBotName" in target;
  const bot = isNewBot
    ? await provisionBot({ name: target.newBotName, ...(isProjectTemplate && { sourceItemId: itemId }) })
    : requireBot(target.botId);
  if (isNewBot) emitBotFrame(bot);

  const isSetup = isNewBot && isProjectTemplate;
  const name = isSetup ? `Set up ${title.replaceAll("-", " ")}` : `Add ${title}`;
  const metadata = { kind: isSetup ? "template-setup" : "marketplace-install", item_id: itemId };
  const path = `/projects/${botIdOf(bot)}`;
  const response = isSetup
    ? await cloudApi.post(
        `${path}/sessions`,
        { name, initial_prompt: templateSetupPrompt(title), metadata },
        SETUP_TIMEOUT,
      )
    : await cloudApi.post(`${path}/marketplace/install-session`, { id: itemId }, INSTALL_TIMEOUT);
  const threadId = startedSession.safeParse(response).data?.session_id;
  if (!threadId) throw new HttpError("Orvane did not start the install session", 502);
  await showInstallThread(bot, threadId, name, metadata);
  return { botId: botIdOf(bot), threadId };
}

async function showInstallThread(
  bot: BotRecord,
  threadId: string,
  name: string,
  metadata: Record<string, unknown>,
): Promise<void> {
  await reloadBotSessions(bot).catch(() => {});
  if (!findSession(bot, threadId)) {
    const now = new Date().toISOString();
    // Stands for the thread until the platform lists it.
    listThreadSession(bot, {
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
