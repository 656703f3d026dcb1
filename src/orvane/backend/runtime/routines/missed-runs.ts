import { isRecord } from "@shared/values/is-record";
import type { RoutineRun } from "@/lib/records/routine";
import { lastOpenTime } from "../bots/boot-cache";
import type { BotRecord } from "../bots/bot-record";
import { firstValidTime } from "../bots/platform-records";
import { forEachConcurrently } from "../for-each-concurrently";
import { publishChanges } from "./automations";
import { type Messages, promptOf, readRunMessages, saveRunOutput } from "./read-run-output";
import { readEndedRuns, storeEndedRuns } from "./run-history";
import { endStatusOf } from "./run-states";
import { nextTriggerRunAt } from "./trigger-schedule";
import { lastRunOfTrigger, routineFromTrigger } from "./trigger-views";
import type { Trigger } from "./triggers";

/** The maximum number of threads to read per routine: two weeks of a daily one. */
const THREADS_MAX = 14;
const MESSAGES_MAX = 200;
/** How far the clocks of this device, the platform and a thread's computer may differ. */
const CLOCK_DIFFERENCE_MAX_MS = 30_000;

/**
 * Completes the history with runs that this device has missed because the app was closed or the machine slept. A
 * trigger contains only the latest run, so the others are read from their threads. Without them, the inbox would not
 * show that one has failed. `shown` are the runs that the UI already lists.
 */
export async function restoreMissedRuns(bot: BotRecord, trigger: Trigger, shown: readonly RoutineRun[]): Promise<void> {
  const last = trigger.type === "cron" ? lastRunOfTrigger(bot, trigger) : undefined;
  if (!last?.threadId) return;
  // Without the last attempt, `createdAt` is when this page first saw the routine. If it has run since, only later runs
  // can be missing.
  const routine = routineFromTrigger(bot, { ...trigger, last_attempt_at: null });
  const starts = [...shown, ...readEndedRuns([routine])]
    .filter(({ routineId, scheduledFor }) => routineId === routine.id && scheduledFor < last.scheduledFor)
    .map(({ scheduledFor }) => scheduledFor);
  const known = [routine.createdAt, ...starts].filter((time) => time < last.scheduledFor);
  const knownUntil = known.length > 0 ? Math.max(...known) : lastOpenTime();
  const dueAt = knownUntil === undefined ? null : nextTriggerRunAt({ ...trigger, enabled: true }, knownUntil);
  const to = last.scheduledFor - CLOCK_DIFFERENCE_MAX_MS;
  if (dueAt === null || dueAt >= to) return; // no run was due before the last one
  const from = dueAt - CLOCK_DIFFERENCE_MAX_MS;

  const isMissed = (time = 0) => time >= from && time < to;
  const isPinned = trigger.session_mode === "pinned";
  const ownThreadIds = bot.sessions
    .filter(
      ({ metadata, created_at }) => metadata?.trigger_slug === trigger.slug && isMissed(firstValidTime(created_at)),
    )
    .map(({ session_id }) => session_id);
  const threadIds = isPinned ? [last.threadId] : ownThreadIds.slice(0, THREADS_MAX);
  await forEachConcurrently(threadIds, async (threadId) => {
    const messages = (await readRunMessages({ ...last, threadId }, MESSAGES_MAX)) ?? [];
    const prompts = messages.filter(({ role }) => role === "user");
    // Find the prompt of the last known run by its time. It can be much newer than the run's start, if the bot was busy
    // in this thread. Its text may differ from the routine's, which the user can have edited since.
    const knownPrompt =
      isPinned && starts.length > 0
        ? prompts.find(({ created }) => Date.parse(created) >= Math.max(...starts) - CLOCK_DIFFERENCE_MAX_MS)
        : undefined;
    const missed = prompts.filter((prompt) => prompt !== knownPrompt && isMissed(Date.parse(prompt.created)));
    const ofRuns = isPinned ? missed.filter(({ text }) => text.trim() === promptOf(last)) : missed.slice(0, 1);
    const ended = ofRuns.flatMap((prompt) => endedRun({ ...last, threadId }, prompt, messages) ?? []);
    // Save the answers too, or the thread would be read again for each run.
    for (const run of ended) saveRunOutput(run, messages);
    storeEndedRuns(ended);
  });
  publishChanges();
}

/** Returns the run that began with this message, based on the routine's last run. Undefined if it has not ended. */
function endedRun(last: RoutineRun, prompt: Messages[number], messages: Messages): RoutineRun | undefined {
  const later = messages.slice(messages.indexOf(prompt) + 1);
  const next = later.findIndex(({ role }) => role === "user");
  const reply = later.slice(0, next < 0 ? undefined : next).findLast(({ completed }) => completed);
  if (!reply) return undefined;
  const { routineId, routineName, threadId = "", target, botId, runOn } = last;
  const text = prompt.text.trim() === promptOf(last) ? last.prompt : prompt.text;
  const at = Date.parse(prompt.created);
  const status = endStatusOf(reply.error);
  const error = isRecord(reply.error) && typeof reply.error.message === "string" ? reply.error.message : "";
  return {
    ...{ id: `${routineId}:${at}`, routineId, routineName, threadId, prompt: text, target, botId, runOn, status },
    ...{ manual: false, scheduledFor: at, startedAt: at, createdAt: at, finishedAt: at },
    ...(status === "failed" && error && { error }),
  };
}
