import type { Routine, RoutineRun, RunStatus } from "@/lib/records/routine";
import type { Webhook } from "@/lib/records/webhook";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { firstValidTime } from "../bots/platform-records";
import { routineDuration, runSeenAt } from "./routine-preferences";
import { knownRunOutput } from "./run-outputs";
import { knownFinalStatus, knownRunThread, recordRunThread, runEndedAt, threadOfStartedRun } from "./run-states";
import { nextTriggerRunAt, triggerToSchedule } from "./trigger-schedule";
import { type Trigger, triggerIdOf } from "./triggers";

/** Converts the platform's triggers to the records that the UI shows. */

/** How long after its due time a run may start and still count as scheduled. */
const START_DELAY_MAX_MS = 30_000;

/** When this page first saw each trigger. It replaces the creation time, which the platform does not report. */
const firstSeenAt = new Map<string, number>();

export function routineFromTrigger(bot: BotRecord, trigger: Trigger): Routine {
  const id = triggerIdOf(bot, trigger);
  const changedAt = changeTimeOf(id, trigger);
  return {
    id,
    name: trigger.name,
    prompt: trigger.prompt_template,
    target: "bot",
    botId: botIdOf(bot),
    runOn: "cloud",
    enabled: trigger.enabled,
    schedule: triggerToSchedule(trigger),
    durationMinutes: routineDuration(id),
    ...(trigger.session_mode === "pinned" && trigger.session_id && { resultsThreadId: trigger.session_id }),
    rememberLastRun: trigger.remember_last_run,
    nextRunAt: nextTriggerRunAt(trigger),
    createdAt: changedAt,
    updatedAt: changedAt,
  };
}

/** Converts the trigger's latest run to a `RoutineRun`. Undefined if the trigger has never run. */
export function lastRunOfTrigger(bot: BotRecord, trigger: Trigger): RoutineRun | undefined {
  const { last_fired_at, last_attempt_at, last_error, name, prompt_template: prompt } = trigger;
  if (!last_fired_at && !last_attempt_at) return undefined;
  const routineId = triggerIdOf(bot, trigger);
  const at =
    firstValidTime(last_fired_at ?? undefined, last_attempt_at ?? undefined) ?? changeTimeOf(routineId, trigger);
  const id = `${routineId}:${at}`;
  const started = threadOfStartedRun(id);
  const threadId = started || threadOfRun(id, trigger);
  const source = started === undefined ? sourceOfRun(bot, trigger, at) : "manual";
  const known = lastRunStatusOf(id, trigger);
  const status = known === "running" && threadId && bot.waiting.has(threadId) ? "waiting" : known;
  const seenAt = runSeenAt(id);
  return {
    id,
    routineId,
    routineName: name,
    prompt,
    target: "bot",
    botId: botIdOf(bot),
    runOn: "cloud",
    scheduledFor: at,
    startedAt: at,
    createdAt: at,
    status,
    manual: source === "manual",
    ...(source && { triggerSource: source }),
    ...(threadId && { threadId }),
    ...(known !== "running" && { finishedAt: runEndedAt(id) ?? at }),
    ...knownRunOutput(id),
    ...(last_error && status === "failed" && { error: last_error }),
    ...(seenAt && { seenAt }),
  };
}

/**
 * The thread of the last run. If all runs use the same thread, the trigger names that of the next run, which the user
 * may have changed since, so the recorded one takes precedence.
 */
function threadOfRun(runId: string, { type, session_mode, session_id }: Trigger): string | undefined {
  const known = knownRunThread(runId);
  const threadId = session_mode === "pinned" ? known || session_id : session_id || known;
  if (type === "cron" && threadId && threadId !== known) recordRunThread(runId, threadId);
  return threadId ?? undefined;
}

/**
 * What started the last run. Only a run with its own thread records it. Any other run counts as scheduled if it started
 * on time; if not, the result is undefined, because a member may have started it by hand on any device.
 */
function sourceOfRun(bot: BotRecord, trigger: Trigger, startedAt: number): RoutineRun["triggerSource"] {
  if (trigger.type === "webhook") return "webhook";
  const thread = trigger.session_mode === "pinned" ? undefined : findSession(bot, trigger.session_id ?? "");
  const source = thread?.metadata?.trigger_source;
  if (source) return source === "manual" ? "manual" : "schedule";
  const dueAt = nextTriggerRunAt({ ...trigger, enabled: true }, startedAt - START_DELAY_MAX_MS);
  return dueAt !== null && dueAt <= startedAt ? "schedule" : undefined;
}

/**
 * A run's status. One that the platform reports as "fired" or "queued" counts as running until its thread shows that it
 * has ended.
 */
function lastRunStatusOf(runId: string, { last_status, last_error, session_id }: Trigger): RunStatus {
  const known = knownFinalStatus(runId);
  if (known === "cancelled" || last_status === "cancelled") return "cancelled";
  if (last_status === "failed" || last_error) return "failed";
  if (known) return known;
  if (last_status === "running") return "running";
  return isEndUnreported(last_status) && session_id ? "running" : "completed";
}

/** Whether the platform has only reported the start of the last run, but not its end. */
export function isEndUnreported(status: string | null | undefined): boolean {
  return status === "fired" || status === "queued";
}

export function webhookFromTrigger(bot: BotRecord, trigger: Trigger): Webhook {
  const id = triggerIdOf(bot, trigger);
  const changedAt = changeTimeOf(id, trigger);
  const firedAt = firstValidTime(trigger.last_fired_at ?? undefined);
  return {
    id,
    endpointId: trigger.webhook_url || trigger.slug,
    name: trigger.name,
    prompt: trigger.prompt_template,
    enabled: trigger.enabled,
    botId: botIdOf(bot),
    runOn: "cloud",
    createdAt: changedAt,
    updatedAt: changedAt,
    ...(firedAt && { lastReceivedAt: firedAt, verifiedAt: firedAt }),
    deliveryCount: firedAt ? 1 : 0,
  };
}

function changeTimeOf(id: string, { last_attempt_at }: Trigger): number {
  const seenAt = firstSeenAt.get(id) ?? Date.now();
  firstSeenAt.set(id, seenAt);
  return firstValidTime(last_attempt_at ?? undefined) ?? seenAt;
}
