import { currentLanguage, translate } from "@/lib/language/translate";

const FORMATS = {
  clock: { hour: "numeric", minute: "2-digit" },
  exact: { dateStyle: "full", timeStyle: "short" },
  day: { weekday: "long", month: "long", day: "numeric" },
  dayWithYear: { weekday: "long", month: "long", day: "numeric", year: "numeric" },
} satisfies Readonly<Record<string, Intl.DateTimeFormatOptions>>;

/** Creating a formatter is slow compared to using it. */
const formatters = new Map<string, Intl.DateTimeFormat>();

export function formatRoomDate(time: string | number, format: keyof typeof FORMATS): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return "";
  const key = `${currentLanguage()} ${format}`;
  const formatter = formatters.get(key) ?? new Intl.DateTimeFormat(currentLanguage(), FORMATS[format]);
  formatters.set(key, formatter);
  return formatter.format(date);
}

/** "Today", "Yesterday" or the date of a local midnight. */
export function roomDayLabel(start: number): string {
  const midnight = new Date();
  midnight.setHours(0, 0, 0, 0);
  if (start === midnight.getTime()) return translate("rooms.today");
  const year = midnight.getFullYear();
  midnight.setDate(midnight.getDate() - 1);
  if (start === midnight.getTime()) return translate("rooms.yesterday");
  return formatRoomDate(start, new Date(start).getFullYear() === year ? "day" : "dayWithYear");
}
