import { ignored } from "@shared/errors/ignored";
import { isDeepEqual } from "@shared/values/deep-equal";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import type { StreamFrame } from "@/lib/records/stream-frame";
import type { Webhook } from "@/lib/records/webhook";
import { isActiveRun } from "@/lib/routines/run-status";
import { emitFrame } from "../../events/page-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { ensureBotsLoaded } from "../bots/load-bots";
import { findBot, listBots } from "../bots/registry";
import { forEachConcurrently } from "../for-each-concurrently";
import { saveRunSeen } from "./routine-preferences";
import { readEndedRuns, storeEndedRuns } from "./run-history";
import { runOutputs } from "./run-outputs";
import { knownFinalStatus, recordRunEnd, updateRunStatus } from "./run-states";
import { isEndUnreported, lastRunOfTrigger, routineFromTrigger, webhookFromTrigger } from "./trigger-views";
import { listBotTriggers, type Trigger } from "./triggers";

/** The routines, runs and webhooks of all bots, as last fetched from the platform. */
export interface Automations {
  readonly routines: readonly Routine[];
  /** The last run of each routine, and earlier runs that this device has seen. */
  readonly runs: readonly RoutineRun[];
  readonly webhooks: readonly Webhook[];
}

type Listener = (bot: BotRecord, triggers: readonly Trigger[]) => void;

/** The last fetched triggers of each bot, by bot id. A failed fetch does not change them. */
const known = new Map<string, readonly Trigger[]>();
const listeners = new Set<Listener>();
/** The records that the UI has; undefined until the first fetch. */
let published: Automations | undefined;
let writes = 0;
/** A fetch of all triggers that has not sent its requests yet. Simultaneous callers share it. */
let upcoming: Promise<Automations> | undefined;

/** The delay before the triggers of bots that failed to load beside others are fetched again. */
const RETRY_AFTER_MS = 5000;

/** How many run outputs are fetched at once, unless more are requested. */
const OUTPUTS_MAX = 50;

/** The time between two checks of a run that the platform no longer reports. */
const UNREPORTED_CHECK_MS = 5000;
/** How many times to check a run whose routine has started the next one. */
const REPLACED_CHECKS_MAX = 3;

const NOTHING: Automations = { routines: [], runs: [], webhooks: [] };

/** Subscribes to every successful fetch of a bot's triggers. */
export function onTriggersListed(listener: Listener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Fetches the triggers of the given bots, by default of all, and emits the changes. Throws if every fetch fails. */
export function refreshAutomations(bots?: readonly BotRecord[]): Promise<Automations> {
  if (bots) return refreshTriggersOfBots(bots);
  upcoming ??= ensureBotsLoaded()
    .finally(() => {
      upcoming = undefined;
    })
    .then(() => refreshTriggersOfBots(listBots()));
  return upcoming;
}

async function refreshTriggersOfBots(bots: readonly BotRecord[]): Promise<Automations> {
  const results = await Promise.allSettled(bots.map(refreshTriggersOfBot));
  const [failure] = results.flatMap((result) => (result.status === "rejected" ? [result.reason] : []));
  if (failure && results.every(({ status }) => status === "rejected")) throw failure;
  const failed = bots.filter((_, index) => results[index]?.status === "rejected");
  // Until this succeeds, the UI may lack their routines.
  if (failed.length > 0)
    setTimeout(() => refreshAutomations(failed).catch(ignored("the next refresh of all tries again")), RETRY_AFTER_MS);
  return publishAutomations();
}

/** Whether the bot has routines. False until its triggers have been fetched. */
export function hasRoutines(bot: BotRecord): boolean {
  return known.get(botIdOf(bot))?.some(({ type }) => type === "cron") ?? false;
}

export function markRunSeen(runId: string): void {
  saveRunSeen(runId);
  publishChanges();
}

/** The common base URL of the webhooks; empty if there are none. */
export function webhookBaseUrl(webhooks: readonly Webhook[]): string {
  const address = webhooks.find(({ endpointId }) => endpointId.includes("/"))?.endpointId ?? "";
  return address.slice(0, Math.max(0, address.lastIndexOf("/")));
}

/** Applies a change of a bot's trigger and emits it. A running fetch is repeated, because it may lack the change. */
export function publishTriggerChange(bot: BotRecord, slug: string, written: Trigger | undefined): void {
  writes += 1;
  const triggers = known.get(botIdOf(bot)) ?? [];
  const index = triggers.findIndex((trigger) => trigger.slug === slug);
  if (!written)
    setKnownTriggers(
      bot,
      triggers.filter((trigger) => trigger.slug !== slug),
    );
  else setKnownTriggers(bot, index < 0 ? [...triggers, written] : triggers.with(index, written));
  if (published) publishAutomations();
  else emitChanges(NOTHING, collectAutomations(NOTHING));
}

/** Emits a new or changed run without fetching the triggers again. */
export function publishRun(run: RoutineRun): void {
  emitFrame({ kind: "routine.run", run });
  if (published) published = { ...published, runs: [...published.runs.filter(({ id }) => id !== run.id), run] };
}

/** Returns the runs with these ids, or all runs. */
export function findRuns(ids?: readonly string[]): readonly RoutineRun[] {
  return published?.runs.filter(({ id }) => !ids || ids.includes(id)) ?? [];
}

/** Fetches the missing outputs of the newest of these runs and emits them. */
export async function publishOutputs(runs: readonly RoutineRun[], maximum = OUTPUTS_MAX): Promise<void> {
  const lacking = runs.filter(({ id, status, threadId }) => status === "completed" && threadId && !runOutputs.has(id));
  if (lacking.length === 0) return;
  const { readRunOutput } = await import("./read-run-output");
  const newest = lacking.toSorted((one, other) => other.createdAt - one.createdAt).slice(0, maximum);
  await forEachConcurrently(newest, async (run) => {
    const output = await readRunOutput(run, findRuns());
    const [current] = findRuns([run.id]); // its routine may have been deleted meanwhile
    if (current && Object.keys(output).length > 0) publishRun({ ...current, ...output });
  });
}

/** Emits the records again. Call it after a change to this device's data about runs. */
export function publishChanges(): void {
  // Before the first fetch, the UI has no records to update.
  if (published) publishAutomations();
}

async function refreshTriggersOfBot(bot: BotRecord): Promise<void> {
  const writesBefore = writes;
  const triggers = await listBotTriggers(bot);
  if (writes !== writesBefore) return refreshTriggersOfBot(bot);
  const runs = triggers.filter(({ last_status }) => isEndUnreported(last_status));
  await Promise.all(runs.flatMap((trigger) => updateLastRunStatus(bot, trigger)));
  setKnownTriggers(bot, triggers);
}

function updateLastRunStatus(bot: BotRecord, trigger: Trigger): Promise<void> | [] {
  const run = lastRunOfTrigger(bot, trigger);
  return run && isActiveRun(run) && run.threadId ? updateRunStatus(run) : [];
}

function setKnownTriggers(bot: BotRecord, triggers: readonly Trigger[]): void {
  known.set(botIdOf(bot), triggers);
  for (const listener of [...listeners]) listener(bot, triggers);
}

function publishAutomations(): Automations {
  const before = published;
  const current = collectAutomations(before ?? NOTHING);
  published = current;
  if (before) emitChanges(before, current);
  return current;
}

/** Emits a frame for each record that differs from the UI's version. */
function emitChanges(before: Automations, current: Automations): void {
  for (const routine of changedItems(current.routines, before.routines)) emitFrame({ kind: "routine", routine });
  const runs = changedItems(current.runs, before.runs);
  for (const run of runs) emitFrame({ kind: "routine.run", run });
  void publishOutputs(runs);
  for (const webhook of changedItems(current.webhooks, before.webhooks)) emitFrame({ kind: "webhook", webhook });
  emitDeletions(before.routines, current.routines, (routineId) => ({ kind: "routine.deleted", routineId }));
  const reported = new Set(current.runs.map(({ id }) => id));
  for (const run of before.runs) if (isActiveRun(run) && !reported.has(run.id)) void followUnreportedRun(run);
  emitDeletions(before.webhooks, current.webhooks, (webhookId) => ({ kind: "webhook.deleted", webhookId }));
}

/** Waits for the end of a run that the platform no longer reports: its routine was deleted, or has started the next. */
async function followUnreportedRun(run: RoutineRun, checks = 1): Promise<void> {
  const { id, botId, routineId, threadId, scheduledFor } = run;
  const isDeleted = !published?.routines.some((routine) => routine.id === routineId);
  const next = findRuns().find((other) => other.routineId === routineId && other.scheduledFor > scheduledFor);
  if (!next && !isDeleted) return;
  if (threadId) await updateRunStatus(run, next?.threadId === threadId ? next.scheduledFor : undefined);
  const status = findBot(botId) ? knownFinalStatus(id) : "cancelled";
  if (!status) {
    // If the next run has started, stop after some checks. A run that still shows no end is in a thread that the user
    // may not read.
    if (isDeleted || checks < REPLACED_CHECKS_MAX) {
      setTimeout(() => void followUnreportedRun(run, checks + 1), UNREPORTED_CHECK_MS);
    }
    return;
  }
  const ended = { ...run, status, finishedAt: Date.now() };
  if (!isDeleted) storeEndedRuns([ended]);
  publishRun(ended);
  await publishOutputs([ended]);
}

function collectAutomations(before: Automations): Automations {
  const triggers = listBots().flatMap((bot) => (known.get(botIdOf(bot)) ?? []).map((trigger) => ({ bot, trigger })));
  const crons = triggers.filter(({ trigger }) => trigger.type === "cron");
  const routines = crons.map(({ bot, trigger }) => routineFromTrigger(bot, trigger));
  const webhooks = triggers.filter(({ trigger }) => trigger.type === "webhook");
  const running = new Set(before.runs.filter(isActiveRun).map(({ id }) => id));
  const last = crons.flatMap(({ bot, trigger }) => {
    const run = lastRunOfTrigger(bot, trigger);
    if (!run || isActiveRun(run) || !running.has(run.id)) return run ?? [];
    recordRunEnd(run.id);
    return lastRunOfTrigger(bot, trigger) ?? [];
  });
  // The user may have edited the routine's prompt since the run.
  const withPromptFrom = (known: readonly RoutineRun[]) => (run: RoutineRun) => {
    return { ...run, prompt: known.find(({ id }) => id === run.id)?.prompt ?? run.prompt };
  };
  const current = last.map(withPromptFrom(before.runs));
  storeEndedRuns(current);
  const ended = readEndedRuns(routines);
  const newest = current.map(withPromptFrom(ended));
  const earlier = ended.filter(({ id }) => !newest.some((run) => run.id === id));
  return {
    routines,
    runs: [...newest, ...earlier],
    webhooks: webhooks.map(({ bot, trigger }) => webhookFromTrigger(bot, trigger)),
  };
}

function changedItems<Item extends { readonly id: string }>(items: readonly Item[], before: readonly Item[]): Item[] {
  const known = new Map(before.map((item) => [item.id, item]));
  return items.filter((item) => !isDeepEqual(known.get(item.id), item));
}

function emitDeletions(
  before: readonly { readonly id: string }[],
  current: readonly { readonly id: string }[],
  frameFor: (id: string) => StreamFrame,
): void {
  const ids = new Set(current.map(({ id }) => id));
  for (const { id } of before) if (!ids.has(id)) emitFrame(frameFor(id));
}
