import { readBotPrefs, saveBotPrefs } from "../preferences/bot-preferences";
import { type AgentConfig, withAgentConfig } from "./agent";
import { emitBotFrame } from "./bot-events";
import { type BotRecord, botIdOf } from "./bot-record";

/**
 * Fetches the bot's agent configuration again and publishes changes that were made elsewhere: on the web, or by the bot
 * itself.
 */
export function refreshBotAgent(bot: BotRecord): Promise<AgentConfig> {
  return withAgentConfig(bot, (config) => {
    const { agent: before } = bot;
    const { description } = config.agent;
    bot.agent = config.agent;
    // The description in the preferences takes precedence, so update it to the agent's new one.
    if (before && before.description !== description && readBotPrefs(botIdOf(bot)).description !== undefined) {
      saveBotPrefs(botIdOf(bot), { description });
    }
    if (JSON.stringify(before) !== JSON.stringify(config.agent)) emitBotFrame(bot);
    return config;
  });
}
