import { startOfDay } from "@/lib/schedules/dates";

/** The height of one hour, in pixels. */
export const CALENDAR_HOUR_PX = 64;

/** The smallest height of a block or selection, in pixels. */
export const MIN_BLOCK_PX = 16;

export type DayCount = 1 | 3 | 7;

/** The smallest width of a day's column, in pixels. In a narrower window, the calendar scrolls sideways. */
export const MIN_COLUMN_PX: Readonly<Record<DayCount, number>> = { 1: 340, 3: 180, 7: 88 };

/** The vertical position of a time within its day's column, in pixels. It depends on the local time of day. */
export function offsetInDay(time: number): number {
  const date = new Date(time);
  return heightOf(date.getHours() * 60 + date.getMinutes());
}

export function heightOf(minutes: number): number {
  return (minutes / 60) * CALENDAR_HOUR_PX;
}

export function isToday(day: number, now = Date.now()): boolean {
  return startOfDay(now) === day;
}
