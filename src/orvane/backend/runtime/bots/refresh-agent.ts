import { forEachConcurrently } from "../for-each-concurrently";
import { readBotPrefs } from "../preferences/bot-preferences";
import { type AgentConfig, cacheAgent, withAgentConfig } from "./agent";
import { emitBotFrame } from "./bot-events";
import { type BotRecord, botIdOf } from "./bot-record";
import type { CloudProject } from "./platform-records";
import { findBot } from "./registry";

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

/**
 * Refreshes the agents of the bots whose projects have changed since they were last listed, for example because the
 * default model was changed on another device. Call it before the records get the new projects.
 */
export function refreshChangedAgents(listed: readonly CloudProject[]): void {
  const changed = listed.flatMap((project) => {
    const bot = findBot(project.project_id);
    return bot?.agent && bot.project.updated_at !== project.updated_at ? bot : [];
  });
  void forEachConcurrently(changed, refreshBotAgent);
}
