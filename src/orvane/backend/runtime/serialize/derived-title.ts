import type { BotRecord } from "../bots/bot-record";
import { getDefaultModel } from "../bots/default-model";
import { threadModel } from "../preferences/thread-preferences";
import { visibleAgentName } from "../wording/agent-names";
import { modelDisplayName } from "../wording/model-names";

/** What every new bot says of itself. */
const STARTER_DESCRIPTION = /^generic orvane general knowledge/i;

/** The job title of a bot that was given none: the first sentence of its description, else its agent and model. */
export function derivedTitle(bot: BotRecord): string {
  const { agent, activeThreadId } = bot;
  const description = agent?.description.trim() ?? "";
  if (description && !STARTER_DESCRIPTION.test(description)) {
    return (description.split(/[.\r\n]/)[0] ?? "").slice(0, 60);
  }
  const model = activeThreadId ? threadModel(bot, activeThreadId) : (agent?.model ?? getDefaultModel());
  const modelName = modelDisplayName(model)?.trim();
  const agentName = visibleAgentName(agent?.name);
  if (agentName) return modelName ? `${agentName} · ${modelName}` : `${agentName} agent`;
  return modelName || "Orvane agent";
}
