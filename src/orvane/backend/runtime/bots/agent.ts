import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";
import { type BotAgent, type BotRecord, botIdOf } from "./bot-record";

const text = z.string().catch("");

const detailSchema = z.object({
  config: z
    .object({
      open_code_default_agent: text,
      agents: z.array(z.object({ name: text, enabled: z.boolean().optional().catch(undefined) })).catch([]),
    })
    .catch({ open_code_default_agent: "", agents: [] }),
  metadata: z.object({ default_agent: text }).catch({ default_agent: "" }),
});

const configSchema = z.object({
  block: z.object({
    opencode: z.object({ description: text, prompt: text, model: z.string().min(1).nullable().catch(null) }),
  }),
});

/** Thrown when configuring a project that declares no agent. */
export class NoAgentError extends HttpError {
  constructor() {
    super("this project declares no agent to configure", 409);
  }
}

const NO_AGENT: BotAgent = { name: "", description: "", prompt: "", model: null };

/** The latest config write of each bot. Writes are chained so that each one sees the result of the previous. */
const writes = new WeakMap<BotRecord, Promise<unknown>>();

/** Loads the bot's agent and caches it. Failures are not cached, so the next call retries. */
export async function loadBotAgent(bot: BotRecord): Promise<BotAgent> {
  bot.agent ??= await readAgent(botIdOf(bot));
  return bot.agent;
}

export type AgentChanges = Partial<Pick<BotAgent, "prompt" | "description" | "model">>;

/**
 * Updates the given agent fields. Refetches the config first, so the other fields keep the platform's current values.
 */
export function updateAgentConfig(bot: BotRecord, changes: AgentChanges): Promise<void> {
  const write = async () => {
    const agent = await readAgent(botIdOf(bot));
    bot.agent = agent;
    if (!agent.name) throw new NoAgentError();
    const next = { ...agent, ...changes };
    const { name, prompt, description, model } = next;
    await cloudApi.put(configPath(botIdOf(bot), name), { opencode: { prompt, description, ...(model && { model }) } });
    bot.agent = next;
  };
  const previous = writes.get(bot) ?? Promise.resolve();
  const written = previous.then(write, write);
  writes.set(bot, written);
  return written;
}

async function readAgent(projectId: string): Promise<BotAgent> {
  const name = declaredAgentName(await cloudApi.get(`/projects/${projectId}/detail`));
  if (!name) return NO_AGENT;
  const config = configSchema.safeParse(await cloudApi.get(configPath(projectId, name))).data;
  if (!config) throw new HttpError("Orvane answered without the agent's configuration", 502);
  return { name, ...config.block.opencode };
}

/** The name of the project's default agent; empty if it declares none, or several without a default. */
export function declaredAgentName(detail: unknown): string {
  const { config, metadata } = detailSchema.parse(detail);
  const chosen = config.open_code_default_agent.trim() || metadata.default_agent.trim();
  if (chosen) return chosen;
  const [only, ...others] = config.agents.filter(({ name, enabled }) => name.trim() !== "" && enabled !== false);
  return only && others.length === 0 ? only.name.trim() : "";
}

function configPath(projectId: string, agentName: string): string {
  return `/projects/${projectId}/agents/${encodeURIComponent(agentName)}/config`;
}
