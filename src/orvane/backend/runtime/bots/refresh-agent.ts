import { readBotPrefs } from "../preferences/bot-preferences";
import { type AgentConfig, cacheAgent, withAgentConfig } from "./agent";
import { emitBotFrame } from "./bot-events";
import { type BotRecord, botIdOf } from "./bot-record";

/**
 * Fetches the bot's agent configuration again and publishes changes that were made elsewhere: on the web, or by the bot
 * itself.
 */
export function refreshBotAgent(bot: BotRecord): Promise<AgentConfig> {
  return withAgentConfig(bot, (config) => {
    const state = () => JSON.stringify([bot.agent, readBotPrefs(botIdOf(bot)).description]);
    const before = state();
    cacheAgent(bot, config.agent);
    if (state() !== before) emitBotFrame(bot);
    return config;
  });
}
