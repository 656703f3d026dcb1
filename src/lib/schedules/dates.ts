/**
 * Dates and times in the device's time zone. Timestamps are in milliseconds, times of day are "HH:MM". Days are
 * calendar days: a day with a clock change counts as one day.
 */

const MINUTE_MS = 60_000;
const MINUTES_PER_DAY = 1440;

/** The step of time fields and of dragging in the calendar, in minutes. */
export const SNAP_MINUTES = 5;
/** A routine's default duration, and the height of its blocks in the calendar. */
export const DEFAULT_EVENT_MINUTES = 30;

export function startOfDay(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0);
}

/** Adds calendar days to a timestamp, preserving the time of day. */
export function addDays(time: number, days: number): number {
  const date = new Date(time);
  return date.setDate(date.getDate() + days);
}

/** The start of Monday in the week of `time`. */
export function startOfWeek(time: number): number {
  const daysSinceMonday = (new Date(time).getDay() + 6) % 7;
  return addDays(startOfDay(time), -daysSinceMonday);
}

/** The timestamp of a time of day on the same day as `time`. */
export function atTimeOfDay(time: number, timeOfDay: string): number {
  const [hour = 0, minute = 0] = timeOfDay.split(":").map(Number);
  return new Date(time).setHours(hour, minute, 0, 0);
}

/** Formats a date as "YYYY-MM-DD", for a date field. */
export function localDateValue(time: number): string {
  const date = new Date(time);
  const year = String(date.getFullYear()).padStart(4, "0");
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** Formats a time as "HH:MM", for a time field. */
export function localTimeValue(time: number): string {
  const date = new Date(time);
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/**
 * Parses the values of a date field and a time field. Returns `previous` if both are unchanged, because the fields
 * cannot represent its seconds. NaN if a field is empty.
 */
export function dateTimeFromInputs(date: string, timeOfDay: string, previous?: number): number {
  if (previous !== undefined && date === localDateValue(previous) && timeOfDay === localTimeValue(previous)) {
    return previous;
  }
  return new Date(`${date}T${timeOfDay}`).getTime();
}

/** Adds minutes to a timestamp and rounds up to a whole minute. */
export function wholeMinutesAfter(time: number, minutes: number): number {
  return Math.ceil((time + minutes * MINUTE_MS) / MINUTE_MS) * MINUTE_MS;
}

/** Rounds a minute of the day to the nearest step that still starts on the same day. */
export function snapMinuteOfDay(minute: number, step = SNAP_MINUTES): number {
  return Math.min(Math.max(Math.round(minute / step) * step, 0), MINUTES_PER_DAY - step);
}

/** Converts a vertical pointer position in a day's calendar column to a timestamp. */
export function timeAtOffset(day: number, pointerY: number, gridTop: number, pixelsPerHour: number): number {
  const minute = snapMinuteOfDay(((pointerY - gridTop) / pixelsPerHour) * 60);
  return new Date(day).setHours(0, minute, 0, 0);
}

export function nextWholeHour(now = Date.now()): number {
  const date = new Date(now);
  return date.setHours(date.getHours() + 1, 0, 0, 0);
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}
