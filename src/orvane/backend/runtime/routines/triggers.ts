import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { bareOrWrappedList } from "../../platform/lenient-fields";
import { undefinedIfNotFound } from "../../platform/not-found";
import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { ensureBotsLoaded } from "../bots/load-bots";
import { findBot } from "../bots/registry";
import { loadCronModule } from "./cron-runs";

/**
 * The platform stores a bot's routines and webhooks as triggers of its project. Here, the id of either is
 * "<project id>:<slug>".
 */

const text = z.string().nullish().catch(null);

const triggerSchema = z.object({
  slug: z.string().min(1),
  name: z.string().catch(""),
  /** The kind of trigger: "cron" for all routines, including those that run once. */
  type: z.string().catch(""),
  prompt_template: z.string().catch(""),
  enabled: z.boolean().catch(false),
  cron: text,
  run_at: text,
  timezone: text,
  /** "pinned" if all runs use the thread `session_id`; otherwise `session_id` is the thread of the last run. */
  session_mode: text,
  session_id: text,
  remember_last_run: z.boolean().catch(false),
  last_fired_at: text,
  last_attempt_at: text,
  last_status: text,
  last_error: text,
  webhook_url: text,
});

export type Trigger = Readonly<z.infer<typeof triggerSchema>>;

const listSchema = bareOrWrappedList("triggers", z.unknown());

export function triggerIdOf(bot: BotRecord, { slug }: Pick<Trigger, "slug">): string {
  return `${botIdOf(bot)}:${slug}`;
}

/** Resolves a trigger id to its bot and slug. Throws a 404 with `message` if the bot does not exist. */
export async function requireTriggerOwner(
  id: string,
  message: string,
): Promise<{ readonly bot: BotRecord; readonly slug: string }> {
  await ensureBotsLoaded();
  const separator = id.indexOf(":");
  const bot = separator > 0 ? findBot(id.slice(0, separator)) : undefined;
  if (!bot) throw new HttpError(message, 404);
  return { bot, slug: id.slice(separator + 1) };
}

export function newTriggerSlug(name: string): string {
  const words = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, 40);
  const random = Array.from(crypto.getRandomValues(new Uint8Array(4)), (byte) => (byte % 36).toString(36));
  return `${words || "routine"}-${random.join("")}`;
}

export async function listBotTriggers(bot: BotRecord): Promise<readonly Trigger[]> {
  const { name } = bot.project;
  try {
    const triggers = await readTriggers(await cloudApi.get(triggersPath(bot)));
    const found = triggers.map(({ slug, type }) => `${slug}:${type}`).join(", ");
    console.info(`[orvane routines] ${name}: ${triggers.length} triggers (${found || "-"})`);
    return triggers;
  } catch (error) {
    console.warn(`[orvane routines] ${name}: triggers failed — ${reasonOf(error)}`);
    throw error;
  }
}

export async function createBotTrigger(bot: BotRecord, body: NewTrigger): Promise<Trigger> {
  const { slug, type, cron, run_at, timezone, enabled } = body;
  const created = await findTrigger(bot, slug, await cloudApi.post(triggersPath(bot), body));
  if (!created) throw new HttpError("Orvane accepted the trigger but did not return it", 502);
  const schedule = cron ?? run_at ?? "webhook";
  const state = enabled ? "armed" : "paused";
  console.info(`[orvane routines] ${bot.project.name}: created ${slug} (${type}, ${schedule} ${timezone}, ${state})`);
  return created;
}

/** Updates a trigger. Returns undefined if it no longer exists. */
export async function patchBotTrigger(
  bot: BotRecord,
  slug: string,
  changes: TriggerFields,
): Promise<Trigger | undefined> {
  return findTrigger(bot, slug, await cloudApi.patch(triggerPath(bot, slug), changes));
}

export async function deleteBotTrigger(bot: BotRecord, slug: string): Promise<void> {
  await undefinedIfNotFound(cloudApi.delete(triggerPath(bot, slug)));
}

/** Starts a run and returns its thread id, if the platform reports it. */
export async function fireBotTrigger(bot: BotRecord, slug: string): Promise<string | undefined> {
  const response = await cloudApi.post(`${triggerPath(bot, slug)}/fire`);
  return z.object({ session_id: z.string().min(1) }).safeParse(response).data?.session_id;
}

/** The trigger fields that can be written. */
export interface TriggerFields {
  readonly name?: string;
  readonly prompt_template?: string;
  readonly enabled?: boolean;
  readonly session_mode?: "fresh" | "pinned";
  readonly session_id?: string | null;
  readonly cron?: string | null;
  readonly run_at?: string | null;
  readonly timezone?: string;
  readonly remember_last_run?: boolean;
}

export interface NewTrigger extends TriggerFields {
  readonly slug: string;
  readonly type: "cron" | "webhook";
  readonly agent: string;
}

/** Finds a trigger in the response to a write, which may lack the list of triggers. In that case, fetches the list. */
async function findTrigger(bot: BotRecord, slug: string, response: unknown): Promise<Trigger | undefined> {
  const isWanted = (trigger: Trigger) => trigger.slug === slug;
  return (await readTriggers(response)).find(isWanted) ?? (await listBotTriggers(bot)).find(isWanted);
}

async function readTriggers(response: unknown): Promise<readonly Trigger[]> {
  const listed = listSchema.safeParse(response).data ?? [];
  const triggers = listed.flatMap((trigger) => triggerSchema.safeParse(trigger).data ?? []);
  if (triggers.some(({ cron }) => cron)) await loadCronModule();
  return triggers;
}

function triggersPath(bot: BotRecord): string {
  return `/projects/${botIdOf(bot)}/triggers`;
}

function triggerPath(bot: BotRecord, slug: string): string {
  return `${triggersPath(bot)}/${encodeURIComponent(slug)}`;
}
