import { type CronSchedule, cronRunsAfter, parseCronSchedule } from "@shared/schedules/cron";
import { addDays, startOfDay } from "@/lib/schedules/dates";

/** The maximum number of occurrences shown per routine and day. */
const CALENDAR_CRON_RUNS_PER_DAY = 12;

/** The maximum size of the cache: enough for hundreds of routines in a few neighbouring ranges. */
const MAX_LISTINGS = 2000;

/**
 * Listing cron times is by far the slowest part of expanding a range, and a range is expanded again whenever a run
 * changes. A listing depends only on its arguments, so it is cached.
 */
const listings = new Map<string, readonly number[]>();

/** Returns the schedule's times from `from` until before `to`, at most 12 a day. Empty for an invalid expression. */
export function cronRunsInRange(schedule: CronSchedule, from: number, to: number): readonly number[] {
  const key = [schedule.expression, schedule.timeZone, from, to].join(" ");
  const known = listings.get(key);
  if (known) return known;
  const listed = listRuns(schedule, from, to);
  if (listings.size >= MAX_LISTINGS) listings.clear();
  listings.set(key, listed);
  return listed;
}

function listRuns(schedule: CronSchedule, from: number, to: number): readonly number[] {
  const times: number[] = [];
  try {
    const parsed = parseCronSchedule(schedule);
    let day = startOfDay(from);
    while (day < to) {
      const runs = cronRunsAfter(parsed, Math.max(day, from) - 1, CALENDAR_CRON_RUNS_PER_DAY);
      const [first] = runs;
      if (first === undefined || first >= to) break;
      const nextDay = addDays(startOfDay(first), 1);
      times.push(...runs.filter((at) => at < Math.min(to, nextDay)));
      day = nextDay;
    }
  } catch {
    // Ignored: the routine's details show what is wrong with its schedule.
  }
  return times;
}
