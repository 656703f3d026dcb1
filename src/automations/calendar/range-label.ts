import { currentLanguage } from "@/lib/language/translate";
import { addDays } from "@/lib/schedules/dates";

/** The heading of a range of days, such as "March 3 – 9, 2025". */
export function rangeLabel(start: number, days: number, language = currentLanguage()): string {
  const format = (time: number, options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(language, options).format(time);
  if (days === 1) return format(start, { month: "long", day: "numeric", year: "numeric" });
  const end = addDays(start, days - 1);
  if (language !== "en") {
    const options = { month: "short", day: "numeric", year: "numeric" } as const;
    return new Intl.DateTimeFormat(language, options).formatRange(start, end);
  }
  const [startDate, endDate] = [new Date(start), new Date(end)];
  if (startDate.getMonth() === endDate.getMonth()) {
    const month = format(start, { month: "long" });
    return `${month} ${startDate.getDate()} – ${endDate.getDate()}, ${endDate.getFullYear()}`;
  }
  const from = format(start, { month: "short", day: "numeric" });
  return `${from} – ${format(end, { month: "short", day: "numeric", year: "numeric" })}`;
}
