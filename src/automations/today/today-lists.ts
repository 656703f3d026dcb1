import type { MessageKey } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import type { Task } from "@/lib/records/task";
import { isSameDay } from "@/lib/time/date-format";

const MAX_DONE = 8;
const MAX_RECENT = 10;

export function todayGreeting(now: number): MessageKey {
  const hour = new Date(now).getHours();
  if (hour < 5) return "today.greeting.late";
  if (hour < 12) return "today.greeting.morning";
  return hour < 18 ? "today.greeting.afternoon" : "today.greeting.evening";
}

export interface DueRoutine extends Routine {
  readonly nextRunAt: number;
}

/** The routines that are still due today, earliest first. */
export function dueLaterToday(routines: readonly Routine[], now: number): readonly DueRoutine[] {
  const isDue = (routine: Routine): routine is DueRoutine =>
    routine.enabled && routine.nextRunAt !== null && routine.nextRunAt > now && isSameDay(routine.nextRunAt, now);
  return routines.filter(isDue).toSorted((one, other) => one.nextRunAt - other.nextRunAt);
}

/** The newest runs that completed today. */
export function completedToday(runs: readonly RoutineRun[], now: number): readonly RoutineRun[] {
  return runs
    .filter((run) => run.status === "completed" && isSameDay(endTimeOf(run), now))
    .toSorted((one, other) => endTimeOf(other) - endTimeOf(one))
    .slice(0, MAX_DONE);
}

export function endTimeOf({ finishedAt, scheduledFor }: RoutineRun): number {
  return finishedAt ?? scheduledFor;
}

export interface RecentThread {
  readonly bot: Bot;
  readonly thread: Task;
  readonly at: number;
}

/** The threads that the user used last, across the given bots. */
export function recentThreads(bots: readonly Bot[]): readonly RecentThread[] {
  return bots
    .flatMap((bot) => bot.tasks.map((thread) => ({ bot, thread, at: thread.updatedAt || thread.createdAt })))
    .filter(({ thread }) => thread.ownership !== "automated" && !thread.archivedAt)
    .toSorted((one, other) => other.at - one.at)
    .slice(0, MAX_RECENT);
}
