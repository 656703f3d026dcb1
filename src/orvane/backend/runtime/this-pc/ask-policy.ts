import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfNotFound } from "../../platform/not-found";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { userApprovalRules } from "../preferences/thread-preferences";
import { computerConnectorPath } from "./connector";

const policy = z.looseObject({ match: z.string(), action: z.string() });
type Policy = z.infer<typeof policy>;

const policiesSchema = z.object({
  policies: z.array(policy).catch([]),
  effective: z.array(z.object({ source: z.string().catch(""), action: z.string().catch("") })).catch([]),
});

const RUN_WITHOUT_ASKING_POLICY = { match: "*", action: "always_run" };
/**
 * The policy that stores the user's choice to be asked. Without it, another device or member would assume that nothing
 * was chosen.
 */
const ASK = { match: "*", action: "require_approval" };
const CHECK_PAUSE_MS = 60_000;

export interface AskPolicy {
  /** Whether the user is asked before each action on their computer. */
  readonly ask: boolean;
  /** Whether a policy of the project requires approval regardless of this connector's policies. */
  readonly projectRuleAsks: boolean;
}

/** When each project's policies were last checked, by project id. */
const checkedAt = new Map<string, number>();

/**
 * Whether the user is asked from the next turn on. `ensureAskPolicy` stores the policy only before that turn, so a
 * missing policy, or a missing connector, does not mean that the platform will ask.
 */
export async function readComputerAskPolicy(bot: BotRecord): Promise<AskPolicy> {
  const stored = await undefinedIfNotFound(readPolicies(botIdOf(bot)));
  const { policies, effective } = stored ?? policiesSchema.parse({});
  return {
    ask: policies.some(matchesPolicy(ASK)) || needsComputerRequests(bot),
    projectRuleAsks: effective.some(({ source, action }) => source === "project" && action === "require_approval"),
  };
}

export async function setComputerAskPolicy(bot: BotRecord, ask: boolean): Promise<void> {
  checkedAt.delete(botIdOf(bot)); // if this fails, the next message tries again
  const { policies } = await readPolicies(botIdOf(bot));
  await writeAskPolicy(bot, policies, ask);
}

async function writeAskPolicy(bot: BotRecord, policies: readonly Policy[], ask: boolean): Promise<void> {
  const wanted = ask ? ASK : RUN_WITHOUT_ASKING_POLICY;
  const others = policies.filter(
    (policy) => !matchesPolicy(ASK)(policy) && !matchesPolicy(RUN_WITHOUT_ASKING_POLICY)(policy),
  );
  if (policies.length === others.length + 1 && policies.some(matchesPolicy(wanted))) return;
  await cloudApi.put(policiesPath(botIdOf(bot)), { policies: [...others, wanted] });
  const change = ask ? "ask before each computer action" : "computer actions run without asking";
  const kept = `${others.length} other ${others.length === 1 ? "policy" : "policies"} kept`;
  console.info(`[orvane computer] ${bot.project.name}: ${change} (${kept})`);
}

/** Whether the platform must request approval for actions on the user's computer, because a rule asks or blocks. */
export function needsComputerRequests(bot: BotRecord): boolean {
  const { computer: rule } = userApprovalRules(bot);
  return rule === "ask" || rule === "block";
}

/**
 * Makes the platform ask before each action on the user's computer if the user's rules need that. Otherwise lets the
 * bot act without asking, unless another device or member has chosen to be asked. Never rejects.
 */
export async function ensureAskPolicy(bot: BotRecord): Promise<void> {
  const projectId = botIdOf(bot);
  if (Date.now() - (checkedAt.get(projectId) ?? 0) < CHECK_PAUSE_MS) return;
  checkedAt.set(projectId, Date.now());
  try {
    const { policies } = await readPolicies(projectId);
    const ask = needsComputerRequests(bot);
    if (ask || !policies.some(matchesPolicy(ASK))) await writeAskPolicy(bot, policies, ask);
  } catch (error) {
    checkedAt.delete(projectId); // the next message tries again
    console.warn("[orvane computer] asking policy not set:", error);
  }
}

async function readPolicies(projectId: string) {
  return policiesSchema.parse(await cloudApi.get(policiesPath(projectId)));
}

function policiesPath(projectId: string): string {
  return `${computerConnectorPath(projectId)}/policies`;
}

function matchesPolicy(wanted: typeof ASK) {
  return ({ match, action }: Policy) => match === wanted.match && action === wanted.action;
}
