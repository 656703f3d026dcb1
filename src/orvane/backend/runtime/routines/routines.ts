import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { createCallQueue } from "@/lib/loading/call-queue";
import type { Routine, RoutineRun, Schedule } from "@/lib/records/routine";
import type { Webhook } from "@/lib/records/webhook";
import { isActiveRun } from "@/lib/routines/run-status";
import { WORK_WEEKDAYS } from "@/lib/schedules/weekdays";
import { failureText } from "../../platform/failure-text";
import { optionalFlag, optionalText } from "../../platform/lenient-fields";
import { type Attempt, mayHaveTakenEffect } from "../../router/attempts";
import { HttpError } from "../../router/responses";
import { loadBotAgent } from "../bots/agent";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { ensureBotsLoaded } from "../bots/load-bots";
import { firstValidTime } from "../bots/platform-records";
import { findBot, isOpenToOthers, newestThreadId } from "../bots/registry";
import { reloadBotSessions } from "../bots/thread-sessions";
import type { KnownMessage } from "../threads/known-message";
import { getLiveRecord } from "../threads/live-threads";
import { visibleText } from "../threads/pending-messages";
import { interruptThread } from "../turns/stop-thread";
import { isTurnOpen } from "../turns/turn";
import { findRuns, publishChanges, publishRun, publishTriggerChange, refreshAutomations } from "./automations";
import { forgetRoutineDuration, saveRoutineDuration } from "./routine-preferences";
import { forgetEndedRuns } from "./run-history";
import { recordCancelledRun, recordStartedRun, threadOfStartedRun } from "./run-states";
import { deviceTimeZone, scheduleToTrigger } from "./trigger-schedule";
import { lastRunOfTrigger, routineFromTrigger, webhookFromTrigger } from "./trigger-views";
import {
  createBotTrigger,
  deleteBotTrigger,
  fireBotTrigger,
  listBotTriggers,
  newTriggerSlug,
  patchBotTrigger,
  requireTriggerOwner,
  type Trigger,
  type TriggerFields,
  triggerIdOf,
} from "./triggers";

const timeOfDay = z.string().regex(/^\d{1,2}:\d{2}$/);
const weekdays = z.array(z.number().int().min(0).max(6));

const scheduleSchema: z.ZodType<Schedule> = z.discriminatedUnion("type", [
  z.object({ type: z.literal("once"), at: z.number().min(0).max(8.64e15) }),
  z.object({ type: z.literal("daily"), time: timeOfDay, weekdays: weekdays.default([]) }),
  z.object({
    type: z.literal("interval"),
    everyMinutes: z.number().min(1),
    anchorAt: z.number(),
    weekdays: weekdays.nullish(),
    window: z.object({ start: timeOfDay, end: timeOfDay }).nullish(),
  }),
  z.object({ type: z.literal("cron"), expression: z.string(), timeZone: z.string() }),
]);

const changesSchema = z.object({
  name: optionalText,
  prompt: optionalText,
  promptBefore: optionalText,
  enabled: optionalFlag,
  rememberLastRun: optionalFlag,
});
const DEFAULT_SCHEDULE: Schedule = { type: "daily", time: "09:00", weekdays: WORK_WEEKDAYS };

type Body = Readonly<Record<string, unknown>>;

/** Runs the changes of each trigger one after another. */
const changes = createCallQueue<string>();

/**
 * Creates a routine. Unless the body specifies a results thread, the runs post to the bot's current thread, but not to
 * one in which others could ask for the results.
 */
export async function createRoutine(body: Body, attempt: Attempt): Promise<Routine> {
  const bot = await requireChosenBot(body, "Pick a bot for this routine");
  const active = bot.activeThreadId ? findSession(bot, bot.activeThreadId) : undefined;
  const current = active && isOpenToOthers(active) ? newestThreadId(bot) : bot.activeThreadId;
  const results = "resultsThreadId" in body ? body.resultsThreadId : current;
  const trigger = await createTrigger(attempt, bot, "cron", body, {
    ...scheduleToTrigger("schedule" in body ? readSchedule(body.schedule) : DEFAULT_SCHEDULE),
    ...resultsThreadFields(results),
    ...(body.rememberLastRun === true && { remember_last_run: true }),
  });
  saveRoutineDuration(triggerIdOf(bot, trigger), body.durationMinutes);
  return publishRoutine(bot, trigger);
}

export function changeRoutine(id: string, body: Body): Promise<Routine> {
  return changes.run(id, () => changeRoutineNow(id, body));
}

async function changeRoutineNow(id: string, body: Body): Promise<Routine> {
  const { bot, slug } = await requireTriggerOwner(id, "No such routine");
  const { rememberLastRun } = changesSchema.parse(body);
  await requireSamePrompt(bot, slug, body);
  const fields = {
    ...changedTriggerFields(body),
    ...("schedule" in body && scheduleToTrigger(readSchedule(body.schedule))),
    ...("resultsThreadId" in body && resultsThreadFields(body.resultsThreadId)),
    ...(rememberLastRun !== undefined && { remember_last_run: rememberLastRun }),
  };
  saveRoutineDuration(id, body.durationMinutes);
  const trigger =
    Object.keys(fields).length > 0 ? await patchBotTrigger(bot, slug, fields) : await findTrigger(bot, slug);
  if (!trigger) throw new HttpError("Routine vanished", 404);
  return publishRoutine(bot, trigger);
}

export async function deleteRoutine(id: string): Promise<void> {
  const { bot, slug } = await requireTriggerOwner(id, "No such routine");
  await deleteBotTrigger(bot, slug);
  forgetRoutineDuration(id);
  forgetEndedRuns(id);
  publishTriggerChange(bot, slug, undefined);
}

const starting = new Set<string>();

/** Starts a run now. Throws a 409 if one is in progress, because a second run would only wait for it. */
export async function runRoutine(id: string): Promise<RoutineRun> {
  if (starting.has(id)) throw new HttpError("This routine is already starting", 409);
  starting.add(id);
  return startRun(id).finally(() => starting.delete(id));
}

async function startRun(id: string): Promise<RoutineRun> {
  const { bot, slug } = await requireTriggerOwner(id, "No such routine");
  const before = await findTrigger(bot, slug);
  if (!before) throw new HttpError("No such routine", 404);
  const last = lastRunOfTrigger(bot, before);
  if (last && isActiveRun(last)) {
    publishTriggerChange(bot, slug, before); // another window may have started a run
    const isWaiting = last.status === "waiting";
    const advice = isWaiting
      ? "waiting for your answer. Open its thread, or stop it."
      : "still running. Stop it or wait until it has finished.";
    throw new HttpError(`This routine is ${advice}`, 409);
  }
  const threadId = await fireBotTrigger(bot, slug).catch(async (error) => {
    // If the run may have started, do not report a failure: the user would start it again.
    if (!mayHaveTakenEffect(error)) throw error;
    const current = await findTrigger(bot, slug).catch(ignored("the first failure is reported", before));
    if (!current || current.last_fired_at === before.last_fired_at) throw error;
    return undefined;
  });
  const trigger = (await findTrigger(bot, slug)) ?? before;
  const at = firstValidTime(trigger.last_fired_at ?? undefined) ?? Date.now();
  const runId = `${id}:${at}`;
  recordStartedRun(runId, threadId);
  const shownThreadId = threadId ?? trigger.session_id;
  const run: RoutineRun = {
    id: runId,
    routineId: id,
    routineName: trigger.name || "Routine",
    prompt: trigger.prompt_template,
    target: "bot",
    botId: botIdOf(bot),
    runOn: "cloud",
    scheduledFor: at,
    status: "running",
    manual: true,
    triggerSource: "manual",
    ...(shownThreadId && { threadId: shownThreadId }),
    startedAt: at,
    createdAt: at,
  };
  publishRun(run);
  publishTriggerChange(bot, slug, trigger);
  return run;
}

/** Cancels a run. `body.run` is the run as the UI shows it; it is returned and emitted with the status "cancelled". */
export async function cancelRun(runId: string, body: Body): Promise<RoutineRun | null> {
  await ensureBotsLoaded();
  const bot = findBot(runId.split(":", 1)[0] ?? "");
  const threadId = threadOfStartedRun(runId) || (typeof body.threadId === "string" && body.threadId);
  if (!bot || !threadId) throw new HttpError("This run has no session to stop yet", 409);
  if (!findSession(bot, threadId)) await reloadBotSessions(bot);
  if (!findSession(bot, threadId)) {
    throw new HttpError("This runs as the person who wrote its instructions, so only they can stop it", 403);
  }
  await rejectWaitingRun(bot, runId, threadId);
  await interruptThread(bot, threadId).catch((error) => {
    throw new HttpError(`Could not stop this run: ${failureText(error)}`, 502);
  });
  recordCancelledRun(runId);
  publishChanges();
  const sent = runSchema.safeParse(body.run).data;
  if (!sent) return null;
  const run: RoutineRun = { ...sent, status: "cancelled", finishedAt: Date.now() };
  publishRun(run);
  return run;
}

/**
 * Throws a 409 if the run is waiting for an earlier run or for the user's own turn in the same thread. A stop would end
 * that one, and so start this one.
 */
async function rejectWaitingRun(bot: BotRecord, runId: string, threadId: string): Promise<void> {
  const findCause = () => {
    const active = findRuns().filter((run) => run.threadId === threadId && isActiveRun(run));
    const run = active.find(({ id }) => id === runId);
    if (!run) return undefined;
    const { startedAt = 0, prompt, routineName } = run;
    const live = getLiveRecord(threadId);
    const prompts = live?.conversation.messages.filter(({ info }) => info.role === "user") ?? [];
    const isOwn = (message: KnownMessage) => visibleText(message) === (prompt.trim() || routineName);
    // A platform may not report the end of the earlier run.
    if (prompts.some((message) => message.info.time.created >= startedAt && isOwn(message))) return undefined;
    const earlier = active.find((other) => (other.startedAt ?? 0) < startedAt);
    if (earlier) return `for “${earlier.routineName}” in the same thread`;
    // Skip what the user has sent from this page since the run's start. Any other later message may be the run's own
    // prompt, as it was before an edit.
    const newest = prompts.findLast(
      ({ info, shownNumber }) => info.time.created < startedAt || shownNumber === undefined,
    );
    const isUsersTurn = newest && newest.info.time.created < startedAt && !isOwn(newest) && live && isTurnOpen(live);
    return isUsersTurn ? "until the bot has finished your task in the same thread" : undefined;
  };
  if (findCause()) await refreshAutomations([bot]).catch(ignored("the runs are known well enough"));
  const cause = findCause();
  if (cause) throw new HttpError(`This run waits ${cause}. You can stop it once it has begun.`, 409);
}

const runSchema = z.custom<RoutineRun>(
  (value) => z.looseObject({ id: z.string(), routineId: z.string(), botId: z.string() }).safeParse(value).success,
);

export async function createWebhook(
  body: Body,
  attempt: Attempt,
): Promise<{ readonly webhook: Webhook; readonly url: string | null }> {
  const bot = await requireChosenBot(body, "Pick a bot for this webhook");
  const settings = { session_mode: "fresh", timezone: deviceTimeZone() } as const;
  const trigger = await createTrigger(attempt, bot, "webhook", body, settings);
  return { webhook: publishWebhook(bot, trigger), url: trigger.webhook_url ?? null };
}

export function changeWebhook(id: string, body: Body): Promise<Webhook> {
  return changes.run(id, async () => {
    const { bot, slug } = await requireTriggerOwner(id, "No such webhook");
    await requireSamePrompt(bot, slug, body);
    const trigger = await patchBotTrigger(bot, slug, changedTriggerFields(body));
    if (!trigger) throw new HttpError("Webhook vanished", 404);
    return publishWebhook(bot, trigger);
  });
}

export async function deleteWebhook(id: string): Promise<void> {
  const { bot, slug } = await requireTriggerOwner(id, "No such webhook");
  await deleteBotTrigger(bot, slug);
  publishTriggerChange(bot, slug, undefined);
}

async function createTrigger(
  attempt: Attempt,
  bot: BotRecord,
  type: "cron" | "webhook",
  body: Body,
  settings: TriggerFields,
): Promise<Trigger> {
  const { name: wanted, prompt = "", enabled = true } = changesSchema.parse(body);
  const name = wanted?.trim() || (type === "cron" ? "Routine" : "Webhook");
  const agent = (await loadBotAgent(bot)).name || "default";
  const slug = await attempt.once("slug", async () => newTriggerSlug(name));
  const fields = { name, enabled, prompt_template: prompt, ...settings };
  return attempt.create(
    `trigger of ${botIdOf(bot)}`,
    () => createBotTrigger(bot, { slug, type, agent, ...fields }),
    // The user may have changed the form since the first try.
    async () => (await findTrigger(bot, slug)) && patchBotTrigger(bot, slug, fields),
  );
}

function publishRoutine(bot: BotRecord, trigger: Trigger): Routine {
  publishTriggerChange(bot, trigger.slug, trigger);
  return routineFromTrigger(bot, trigger);
}

function publishWebhook(bot: BotRecord, trigger: Trigger): Webhook {
  publishTriggerChange(bot, trigger.slug, trigger);
  return webhookFromTrigger(bot, trigger);
}

async function findTrigger(bot: BotRecord, slug: string): Promise<Trigger | undefined> {
  return (await listBotTriggers(bot)).find((trigger) => trigger.slug === slug);
}

/**
 * Throws a 409 if a new prompt is based on `promptBefore`, and another window or member, or the bot itself, has changed
 * the prompt since.
 */
async function requireSamePrompt(bot: BotRecord, slug: string, body: Body): Promise<void> {
  const { prompt, promptBefore } = changesSchema.parse(body);
  if (prompt === undefined || promptBefore === undefined) return;
  const current = await findTrigger(bot, slug);
  if (!current || [promptBefore, prompt].some((expected) => expected.trim() === current.prompt_template.trim())) return;
  publishTriggerChange(bot, slug, current); // lets the user read the other prompt
  throw new HttpError(
    "Somebody has changed the instructions since you began. Nothing was overwritten. Save again to replace theirs.",
    409,
  );
}

async function requireChosenBot({ botId }: Body, message: string): Promise<BotRecord> {
  await ensureBotsLoaded();
  const bot = typeof botId === "string" ? findBot(botId) : undefined;
  if (!bot) throw new HttpError(message);
  return bot;
}

function readSchedule(value: unknown): Schedule {
  const schedule = scheduleSchema.safeParse(value).data;
  if (!schedule) throw new HttpError("Choose a valid schedule");
  return schedule;
}

function changedTriggerFields(body: Body): TriggerFields {
  const { name, prompt, enabled } = changesSchema.parse(body);
  return {
    ...(name !== undefined && { name }),
    ...(prompt !== undefined && { prompt_template: prompt }),
    ...(enabled !== undefined && { enabled }),
  };
}

/**
 * The trigger fields for a results thread. Null gives each run its own thread; any value other than null or a thread id
 * changes nothing.
 */
function resultsThreadFields(threadId: unknown): TriggerFields {
  if (threadId === null) return { session_mode: "fresh", session_id: null };
  return typeof threadId === "string" && threadId ? { session_mode: "pinned", session_id: threadId } : {};
}
