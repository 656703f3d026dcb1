import { undefinedIfNotFound } from "../../platform/not-found";
import { HttpError } from "../../router/responses";
import type { BotRecord } from "../bots/bot-record";
import { ensureBotsLoaded, loadBot } from "../bots/load-bots";

export const NO_SUCH_BOT = "That bot is no longer here — pick another project";

/**
 * Returns the bots that a request is about: the one with this id, all bots if there is no id, or none if the bot does
 * not exist.
 */
export async function requestedBots(botId: string | null): Promise<readonly BotRecord[]> {
  if (!botId) return ensureBotsLoaded();
  const bot = await undefinedIfNotFound(loadBot(botId));
  return bot ? [bot] : [];
}

export async function requireRequestedBot(botId: unknown): Promise<BotRecord> {
  const [bot] = typeof botId === "string" && botId ? await requestedBots(botId) : [];
  if (!bot) throw new HttpError(NO_SUCH_BOT, 404);
  return bot;
}
