import { isStarterDescription } from "../bots/agent";
import type { BotRecord } from "../bots/bot-record";
import { getDefaultModel } from "../bots/default-model";
import { visibleAgentName } from "../display-text/agent-names";
import { modelDisplayName } from "../display-text/model-names";
import { threadModel } from "../preferences/thread-preferences";

/** The default job title of a bot: the first sentence of its description, else its agent and model names. */
export function derivedTitle(bot: BotRecord): string {
  const { agent, activeThreadId } = bot;
  const described = describedTitle(bot);
  if (described !== undefined) return described;
  const model = activeThreadId ? threadModel(bot, activeThreadId) : (agent?.model ?? getDefaultModel());
  const modelName = modelDisplayName(model)?.trim();
  const agentName = visibleAgentName(agent?.name);
  if (agentName) return modelName ? `${agentName} · ${modelName}` : `${agentName} agent`;
  return modelName || "Orvane agent";
}

/** The first sentence of a bot's description. Undefined if the bot has none of its own. */
export function describedTitle({ agent }: BotRecord): string | undefined {
  const description = agent?.description.trim();
  if (!description || isStarterDescription(description)) return undefined;
  return description.split(/[.\r\n]/)[0]?.slice(0, 60);
}
