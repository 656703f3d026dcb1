import { currentLanguage, translate } from "@/lib/language/translate";
import { dateFormat } from "@/lib/time/date-format";

const WEEKDAY_KEYS = [
  "responsibilities.schedule.sun",
  "responsibilities.schedule.mon",
  "responsibilities.schedule.tue",
  "responsibilities.schedule.wed",
  "responsibilities.schedule.thu",
  "responsibilities.schedule.fri",
  "responsibilities.schedule.sat",
] as const;

/** A weekday's name in the form for use within a sentence, such as "Sun" or "Sunday". */
export function weekdayName(weekday: number, form: "weekday" | "longWeekday" = "weekday"): string {
  return dateFormat(currentLanguage(), form).format(new Date(2023, 0, weekday + 1)); // 1 January 2023 was a Sunday
}

/** The short names as a list that can start a text, such as "Mon, Thu". */
export function formatWeekdays(weekdays: readonly number[]): string {
  const names = weekdays.flatMap((weekday) => WEEKDAY_KEYS[weekday] ?? []).map((key) => translate(key));
  return new Intl.ListFormat(currentLanguage(), { type: "conjunction", style: "narrow" }).format(names);
}

/** Whether a text starts with a weekday's name that keeps its capital letter within a sentence, as in English. */
export function startsWithWeekday(text: string): boolean {
  return WEEKDAY_KEYS.some((_, weekday) => text.startsWith(weekdayName(weekday)));
}
