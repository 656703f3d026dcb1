import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { readBotPrefs } from "../preferences/bot-preferences";
import { computerConnectorPath } from "./connector";

const policy = z.looseObject({ match: z.string(), action: z.string() });
const policiesSchema = z.object({
  policies: z.array(policy).catch([]),
  effective: z.array(z.object({ source: z.string().catch(""), action: z.string().catch("") })).catch([]),
});

const RUN_WITHOUT_ASKING = { match: "*", action: "always_run" };
const CHECK_PAUSE_MS = 60_000;

export interface AskPolicy {
  /** Whether the user is asked before each action on their computer. */
  readonly ask: boolean;
  /** A rule of the project asks too, whatever this connector's policy is. */
  readonly projectRuleAsks: boolean;
}

/** When each project's policy was last checked. */
const checkedAt = new Map<string, number>();

export async function readComputerAskPolicy(projectId: string): Promise<AskPolicy> {
  const { policies, effective } = await readPolicies(projectId);
  return {
    ask: !policies.some(isRunWithoutAsking),
    projectRuleAsks: effective.some(({ source, action }) => source === "project" && action === "require_approval"),
  };
}

export async function setComputerAskPolicy(bot: BotRecord, ask: boolean): Promise<void> {
  const { policies } = await readPolicies(botIdOf(bot));
  const others = policies.filter((policy) => !isRunWithoutAsking(policy));
  if (policies.length - others.length === (ask ? 0 : 1)) return;
  const wanted = ask ? others : [...others, RUN_WITHOUT_ASKING];
  await cloudApi.put(policiesPath(botIdOf(bot)), { policies: wanted });
  const change = ask ? "ask before each computer action" : "computer actions run without asking";
  const kept = `${others.length} other ${others.length === 1 ? "policy" : "policies"} kept`;
  console.info(`[orvane computer] ${bot.project.name}: ${change} (${kept})`);
}

/** Lets the bot work on the computer without asking, unless the user has chosen to be asked. Never fails. */
export async function ensureRunWithoutAsking(bot: BotRecord): Promise<void> {
  const projectId = botIdOf(bot);
  if (readBotPrefs(projectId).computerAutoRun === false) return;
  if (Date.now() - (checkedAt.get(projectId) ?? 0) < CHECK_PAUSE_MS) return;
  checkedAt.set(projectId, Date.now());
  try {
    if ((await readComputerAskPolicy(projectId)).ask) await setComputerAskPolicy(bot, false);
  } catch (error) {
    console.warn("[orvane computer] run-without-asking policy not set:", error);
  }
}

async function readPolicies(projectId: string) {
  return policiesSchema.parse(await cloudApi.get(policiesPath(projectId)));
}

function policiesPath(projectId: string): string {
  return `${computerConnectorPath(projectId)}/policies`;
}

function isRunWithoutAsking({ match, action }: z.infer<typeof policy>): boolean {
  return match === RUN_WITHOUT_ASKING.match && action === RUN_WITHOUT_ASKING.action;
}
