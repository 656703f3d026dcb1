import type { IntervalSchedule } from "@/lib/records/routine";
import { wholeMinutesAfter } from "./dates";

/**
 * The intervals, in minutes, that a cron expression can repeat evenly. Any other interval would start over at each hour
 * or at midnight.
 */
const STORABLE_INTERVALS = [1, 2, 3, 4, 5, 6, 10, 12, 15, 20, 30, 60, 120, 180, 240, 360, 480, 720, 1440] as const;

/** The longest interval between two runs, in minutes. */
export const MAX_INTERVAL_MINUTES = 1440;

/**
 * The interval at which a routine really runs: the next longer one that can be stored, so that it never runs more often
 * than requested. Undefined if it exceeds the maximum.
 */
export function storableInterval(everyMinutes: number): number | undefined {
  return STORABLE_INTERVALS.find((minutes) => minutes >= everyMinutes);
}

/** Whether the platform can store a time window: both ends must be on the hour and in order. */
export function isStorableWindow({ start, end }: { readonly start: string; readonly end: string }): boolean {
  const [startHour, endHour] = [start, end].map((time) => (/^\d{2}:00$/.test(time) ? Number(time.slice(0, 2)) : NaN));
  return startHour !== undefined && endHour !== undefined && startHour < endHour && endHour <= 24;
}

/**
 * The start time from which an interval is counted. An edited schedule keeps its start time unless its interval has
 * changed.
 */
export function intervalAnchor(now: number, everyMinutes: number, previous?: IntervalSchedule): number {
  return previous?.everyMinutes === everyMinutes ? previous.anchorAt : wholeMinutesAfter(now, everyMinutes);
}
