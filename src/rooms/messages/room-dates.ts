import { currentLanguage, translate } from "@/lib/language/translate";
import { type DateForm, dateFormat } from "@/lib/time/date-format";

/** Formats a time in the current language. Returns an empty string for an invalid time. */
export function formatRoomDate(time: string | number, form: DateForm): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? "" : dateFormat(currentLanguage(), form).format(date);
}

/** Returns "Today", "Yesterday" or the date. `start` is the local midnight at which the day starts. */
export function roomDayLabel(start: number): string {
  const midnight = new Date();
  midnight.setHours(0, 0, 0, 0);
  if (start === midnight.getTime()) return translate("rooms.today");
  const year = midnight.getFullYear();
  midnight.setDate(midnight.getDate() - 1);
  if (start === midnight.getTime()) return translate("rooms.yesterday");
  return formatRoomDate(start, new Date(start).getFullYear() === year ? "longDay" : "longDayWithYear");
}

const UNITS = [
  ["day", 86_400],
  ["hour", 3600],
  ["minute", 60],
] as const;

/** Formats a past time relative to `now`, such as "5 minutes ago". The platform's clock may be ahead of this one. */
export function roomRelativeTime(time: string | number | Date, now: number, locale: string): string {
  const seconds = Math.min(0, Math.round((new Date(time).getTime() - now) / 1000));
  const [unit, size] = UNITS.find(([, size]) => size <= Math.abs(seconds)) ?? ["second", Number.POSITIVE_INFINITY];
  return new Intl.RelativeTimeFormat(locale, { numeric: "auto" }).format(Math.round(seconds / size) || 0, unit);
}
