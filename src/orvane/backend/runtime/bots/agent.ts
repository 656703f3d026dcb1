import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { createCallQueue } from "@/lib/loading/call-queue";
import { cloudApi } from "../../platform/cloud-api";
import { optionalFlag } from "../../platform/lenient-fields";
import { HttpError } from "../../router/responses";
import { readBotPrefs, saveBotPrefs } from "../preferences/bot-preferences";
import { type BotAgent, type BotRecord, botIdOf } from "./bot-record";

const text = z.string().catch("");

const detailSchema = z.object({
  config: z
    .object({
      open_code_default_agent: text,
      agents: z.array(z.object({ name: text, enabled: optionalFlag })).catch([]),
    })
    .catch({ open_code_default_agent: "", agents: [] }),
  metadata: z.object({ default_agent: text }).catch({ default_agent: "" }),
});

/** Parses a grant. Any value other than "all" or a list, such as "none", grants nothing. */
const grant = z.union([z.literal("all"), z.array(z.coerce.string())]);

const configSchema = z.object({
  block: z.object({
    opencode: z.object({ description: text, prompt: text, model: z.string().min(1).nullable().catch(null) }),
    connectors: grant.catch([]),
    secrets: grant.catch([]),
    skills: z.preprocess((skills) => skills ?? "all", grant.catch([])),
  }),
});

/** The resources of one kind that an agent may use: all of them, or those with the listed names. */
export type Grant = "all" | readonly string[];

export interface AgentConfig {
  readonly agent: BotAgent;
  readonly connectors: Grant;
  readonly secrets: Grant;
  readonly skills: Grant;
}

/** Thrown when configuring a project that declares no agent. */
export class NoAgentError extends HttpError {
  constructor() {
    super("this project declares no agent to configure", 409);
  }
}

const NO_AGENT: AgentConfig = {
  agent: { name: "", description: "", prompt: "", model: null },
  connectors: [],
  secrets: [],
  skills: "all",
};

const configCalls = createCallQueue<BotRecord>();

/** Loads the bot's agent and caches it. Failures are not cached, so the next call retries. */
export async function loadBotAgent(bot: BotRecord): Promise<BotAgent> {
  if (bot.agent) return bot.agent;
  const { agent } = await readAgentConfig(botIdOf(bot));
  return bot.agent ?? cacheAgent(bot, agent); // a change may have been saved meanwhile
}

/**
 * Caches a freshly read agent. The description in the preferences takes precedence over the agent's, so it is updated
 * if somebody else has changed the agent's.
 */
export function cacheAgent(bot: BotRecord, agent: BotAgent): BotAgent {
  const { description } = agent;
  const { description: preferred } = readBotPrefs(botIdOf(bot));
  const isWritten = description !== "" && !isStarterDescription(description);
  const isChanged = bot.agent !== null && bot.agent.description !== description;
  if (preferred !== undefined && preferred !== description && (isWritten || isChanged)) {
    saveBotPrefs(botIdOf(bot), { description });
  }
  bot.agent = agent;
  return agent;
}

/** Whether this is the template description that every new bot starts with. */
export function isStarterDescription(description: string): boolean {
  return /^generic orvane general knowledge/i.test(description);
}

export type AgentChanges = Partial<Pick<BotAgent, "prompt" | "description" | "model">>;

/** The prompt that this page last wrote for each bot, and later ones that may have been saved without a response. */
const writtenPrompts = new WeakMap<BotRecord, readonly string[]>();

/**
 * Updates the given agent fields. Refetches the config first, so the other fields keep the platform's current values.
 * With `promptBefore`, the prompt that the change is based on, it throws a 409 if another window or member has changed
 * the prompt since.
 */
export function updateAgentConfig(bot: BotRecord, changes: AgentChanges, promptBefore?: string): Promise<void> {
  return withAgentConfig(bot, async ({ agent }) => {
    bot.agent = agent;
    if (!agent.name) throw new NoAgentError();
    const written = writtenPrompts.get(bot) ?? [];
    const expected = [promptBefore, changes.prompt, ...written];
    if (promptBefore !== undefined && !expected.some((prompt) => prompt?.trim() === agent.prompt.trim())) {
      throw new HttpError("somebody has changed them since you began. Nothing was overwritten.", 409);
    }
    const next = { ...agent, ...changes };
    const { name, prompt, description, model } = next;
    if (changes.prompt !== undefined) writtenPrompts.set(bot, [...written, changes.prompt]);
    await cloudApi.put(configPath(botIdOf(bot), name), { opencode: { prompt, description, ...(model && { model }) } });
    bot.agent = next;
    if (changes.prompt !== undefined) writtenPrompts.set(bot, [changes.prompt]);
  });
}

/**
 * Runs `use` with a fresh config. Calls for the same bot run one at a time, even across windows, so that each call gets
 * what the previous one has written.
 */
export function withAgentConfig<Result>(
  bot: BotRecord,
  use: (config: AgentConfig) => Result | Promise<Result>,
): Promise<Result> {
  return configCalls.run(bot, () => withAgentLock(bot, async () => use(await readAgentConfig(botIdOf(bot)))));
}

/**
 * How long a call waits for the calls of other windows. It then runs regardless, because the browser may have suspended
 * the window that holds the lock.
 */
const LOCK_TIMEOUT_MS = 10_000;

async function withAgentLock<Result>(bot: BotRecord, run: () => Promise<Result>): Promise<Result> {
  let result: Promise<Result> | undefined;
  const runOnce = () => (result ??= run());
  await globalThis.navigator?.locks
    ?.request(`orvanebot.agent.${botIdOf(bot)}`, { signal: AbortSignal.timeout(LOCK_TIMEOUT_MS) }, runOnce)
    .catch(ignored("the result has the error, or the wait has timed out"));
  return runOnce();
}

/** Saves the skills that an agent may use. Call it inside `withAgentConfig`. */
export async function writeSkillGrant(bot: BotRecord, agentName: string, skills: Grant): Promise<void> {
  await cloudApi.put(configPath(botIdOf(bot), agentName), { skills });
}

async function readAgentConfig(projectId: string): Promise<AgentConfig> {
  const name = declaredAgentName(await cloudApi.get(`/projects/${projectId}/detail`));
  if (!name) return NO_AGENT;
  const config = configSchema.safeParse(await cloudApi.get(configPath(projectId, name))).data;
  if (!config) throw new HttpError("Orvane answered without the agent's configuration", 502);
  const { opencode, ...grants } = config.block;
  return { agent: { name, ...opencode }, ...grants };
}

/** The name of the project's default agent; empty if it declares none, or several without a default. */
function declaredAgentName(detail: unknown): string {
  const { config, metadata } = detailSchema.parse(detail);
  const chosen = config.open_code_default_agent.trim() || metadata.default_agent.trim();
  if (chosen) return chosen;
  const [only, ...others] = config.agents.filter(({ name, enabled }) => name.trim() !== "" && enabled !== false);
  return only && others.length === 0 ? only.name.trim() : "";
}

function configPath(projectId: string, agentName: string): string {
  return `/projects/${projectId}/agents/${encodeURIComponent(agentName)}/config`;
}
