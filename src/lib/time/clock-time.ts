import { currentLanguage, translate } from "@/lib/language/translate";
import { startOfDay } from "@/lib/schedules/dates";
import { dateFormat, formatPastDate } from "./date-format";

const DAY_MS = 86_400_000;

/** Formats the hour and minute in the current language. */
export function formatClockTime(time: number): string {
  return dateFormat(currentLanguage(), "time").format(time);
}

/** Formats a time as "Mar 4, 2026, 9:05 AM". */
export function formatDateTime(time: number | Date): string {
  return dateFormat(currentLanguage(), "mediumDateTime").format(time);
}

export function formatFullTimestamp(time: number): string {
  return dateFormat(currentLanguage(), "full").format(time);
}

/** Formats a day as "Today", "Yesterday", or the date with its weekday. */
export function dayLabel(time: number, now = Date.now()): string {
  // Round the result, because daylight saving time changes the length of a day.
  const daysAgo = Math.round((startOfDay(now) - startOfDay(time)) / DAY_MS);
  if (daysAgo === 0) return translate("chat.day.today");
  if (daysAgo === 1) return translate("chat.day.yesterday");
  return formatPastDate(currentLanguage(), "day", time, now);
}
