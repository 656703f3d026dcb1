import { currentLanguage } from "@/lib/language/translate";
import { dateFormat, isSameDay } from "./date-format";

const DAY_MS = 86_400_000;

export type RecencyBucket = "today" | "week" | "earlier";

export function recencyBucket(time: number, now = Date.now()): RecencyBucket {
  if (time <= 0) return "earlier";
  if (isSameDay(time, now)) return "today";
  return now - time < 7 * DAY_MS ? "week" : "earlier";
}

/** The time of day for today, the weekday within the last six days, otherwise the date. */
export function shortTimeLabel(time: number, now = Date.now(), language = currentLanguage()): string {
  if (isSameDay(time, now)) return dateFormat(language, "time").format(time);
  return dateFormat(language, now - time < 6 * DAY_MS ? "weekday" : "date").format(time);
}
