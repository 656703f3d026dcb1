import { currentLanguage, translate } from "@/lib/language/translate";
import { dateFormat, formatPastDate, isSameDay, isSameYear } from "./date-format";

const DAY_MS = 86_400_000;

export type RecencyBucket = "today" | "week" | "earlier";

export function recencyBucket(time: number, now = Date.now()): RecencyBucket {
  if (time <= 0) return "earlier";
  if (isSameDay(time, now)) return "today";
  return now - time < 7 * DAY_MS ? "week" : "earlier";
}

/** Formats a past date as "Mar 4", or as "Mar 4, 2026" if it is almost a year old; empty for an invalid time. */
export function shortMonthDay(time: number | string, now = Date.now()): string {
  const date = new Date(time).getTime();
  return Number.isNaN(date) ? "" : formatPastDate(currentLanguage(), "date", date, now);
}

/** Formats a time as "Mar 4, 9:05 AM", adding the year unless it is the current one. */
export function shortDateTime(time: number, now = Date.now()): string {
  return dateFormat(currentLanguage(), isSameYear(time, now) ? "dateTime" : "dateTimeWithYear").format(time);
}

/** Formats a time as the time of day if it is today, otherwise as month and day. */
export function shortDateOrTime(time: number, now = Date.now()): string {
  return isSameDay(time, now) ? dateFormat(currentLanguage(), "time").format(time) : shortMonthDay(time, now);
}

/** Formats a past time as "5 min ago" or "yesterday"; from a week on, as month and day. */
export function formatAgo(time: number, now = Date.now()): string {
  const seconds = Math.round((now - time) / 1000);
  if (seconds < 45) return translate("remote.time.justNow");
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return agoLabel(minutes, "minute");
  const hours = Math.round(minutes / 60);
  if (hours < 24) return agoLabel(hours, "hour");
  const days = Math.round(hours / 24);
  return days < 7 ? agoLabel(days, "day") : shortMonthDay(time, now);
}

function agoLabel(amount: number, unit: "minute" | "hour" | "day"): string {
  const format = new Intl.RelativeTimeFormat(currentLanguage(), { style: "short", numeric: "auto" });
  // The app writes these abbreviations without a full stop, as `Intl` does for durations.
  return format.format(-amount, unit).replace(/\b(min|hr)\./, "$1");
}

/**
 * Formats a time as the time of day if it is today, as the weekday if it is within the last six days, and otherwise as
 * the date.
 */
export function shortTimeLabel(time: number, now = Date.now(), language = currentLanguage()): string {
  if (isSameDay(time, now)) return dateFormat(language, "time").format(time);
  if (now - time < 6 * DAY_MS) return dateFormat(language, "weekday").format(time);
  return formatPastDate(language, "date", time, now);
}
