import { instantOf } from "@shared/schedules/zone-time";
import type { Routine, RoutineRun, Schedule } from "@/lib/records/routine";
import { addDays, atTimeOfDay, localDateValue, localTimeValue, startOfDay } from "@/lib/schedules/dates";
import type { CalendarCall, CallItem, RoutineItem } from "./calendar-item";
import { cronRunsInRange } from "./cron-occurrences";

/** The maximum number of finished runs shown per routine and date range. */
const CALENDAR_RUNS_PER_ROUTINE = 12;

/** The length of every routine's block. */
const ROUTINE_BLOCK_MINUTES = 30;

/**
 * A run and a scheduled occurrence whose times differ by less than this are the same event. The calendar then shows
 * only the run.
 */
const SAME_OCCURRENCE_MS = 60_000;

const ACTIVE_STATUSES: ReadonlySet<RoutineRun["status"]> = new Set(["queued", "running", "waiting"]);

/** The runs and upcoming occurrences of the routines in a range, sorted by time. `to` is exclusive. */
export function expandCalendarItems(
  routines: readonly Routine[],
  runs: readonly RoutineRun[],
  from: number,
  to: number,
  now = Date.now(),
): RoutineItem[] {
  const routinesById = new Map(routines.map((routine) => [routine.id, routine]));
  const runTimes = runTimesByRoutine(runs);
  const runItems = shownRuns(runs, from, to).map((run) =>
    routineItem(`run-${run.id}`, run.scheduledFor, routinesById.get(run.routineId) ?? null, run),
  );
  const upcoming = routines
    .filter(({ enabled }) => enabled)
    .flatMap((routine) => {
      const ranAt = runTimes.get(routine.id) ?? [];
      return occurrencesOf(routine, from, to, now)
        .filter((at) => at >= from && at < to && !ranAt.some((ran) => Math.abs(ran - at) < SAME_OCCURRENCE_MS))
        .map((at) => routineItem(`next-${routine.id}-${at}`, at, routine, null));
    });
  return [...runItems, ...upcoming].toSorted((one, other) => one.at - other.at);
}

/** The occurrences of the calls in a range, sorted by time. `to` is exclusive. */
export function callOccurrencesInRange(calls: readonly CalendarCall[], from: number, to: number): CallItem[] {
  return calls
    .flatMap((call) => {
      const { id, schedule, durationMinutes, createdAt } = call;
      const times = schedule.type === "once" ? [schedule.at] : dailyTimes(schedule, from, to, createdAt);
      return times
        .filter((at) => at >= from && at < to)
        .map((at): CallItem => ({ kind: "call", id: `call-${id}-${at}`, at, durationMinutes, call }));
    })
    .toSorted((one, other) => one.at - other.at);
}

function routineItem(id: string, at: number, routine: Routine | null, run: RoutineRun | null): RoutineItem {
  return { kind: "routine", id, at, durationMinutes: ROUTINE_BLOCK_MINUTES, routine, run };
}

/** All active runs in the range, and the newest of each routine's finished ones. */
function shownRuns(runs: readonly RoutineRun[], from: number, to: number): readonly RoutineRun[] {
  const finished = new Map<string, number>();
  return runs
    .filter(({ scheduledFor }) => scheduledFor >= from && scheduledFor < to)
    .toSorted((one, other) => other.scheduledFor - one.scheduledFor)
    .filter(({ status, routineId }) => {
      if (ACTIVE_STATUSES.has(status)) return true;
      const count = (finished.get(routineId) ?? 0) + 1;
      finished.set(routineId, count);
      return count <= CALENDAR_RUNS_PER_ROUTINE;
    });
}

function runTimesByRoutine(runs: readonly RoutineRun[]): ReadonlyMap<string, readonly number[]> {
  const times = new Map<string, number[]>();
  for (const { routineId, scheduledFor } of runs) {
    const known = times.get(routineId);
    if (known) known.push(scheduledFor);
    else times.set(routineId, [scheduledFor]);
  }
  return times;
}

/**
 * The start times of a routine's upcoming occurrences. May include times outside the range. For an interval, only the
 * next run is returned.
 */
function occurrencesOf(
  { schedule, nextRunAt, createdAt }: Routine,
  from: number,
  to: number,
  now: number,
): readonly number[] {
  switch (schedule.type) {
    case "once":
      return [schedule.at];
    case "interval":
      return nextRunAt === null ? [] : [nextRunAt];
    case "daily": {
      // Omit past occurrences without a run: the routine was paused, or its last run was still waiting for the user.
      // Keep one that was due just now, because its run may be about to start.
      const earliest = now - ROUTINE_BLOCK_MINUTES * 60_000;
      return dailyTimes(schedule, from, to, Math.max(createdAt, earliest));
    }
    case "cron":
      return nextRunAt === null ? [] : cronRunsInRange(schedule, Math.max(from, createdAt, nextRunAt), to);
  }
}

function dailyTimes(
  { time, weekdays }: Extract<Schedule, { readonly type: "daily" }>,
  from: number,
  to: number,
  createdAt: number,
): readonly number[] {
  const times: number[] = [];
  for (let day = startOfDay(from); day < to; day = addDays(day, 1)) {
    const at = runTimeOn(day, time);
    if (weekdays.includes(new Date(day).getDay()) && at >= createdAt) times.push(at);
  }
  return times;
}

/** When a daily schedule runs on a day. If a clock change skips its time, it runs right after the change. */
function runTimeOn(day: number, time: string): number {
  const at = atTimeOfDay(day, time);
  if (localTimeValue(at) === time) return at;
  return instantOf(Intl.DateTimeFormat().resolvedOptions().timeZone, Date.parse(`${localDateValue(day)}T${time}Z`));
}
