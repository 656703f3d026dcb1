import { currentLanguage } from "@/lib/language/translate";

const DAY_MS = 86_400_000;

const FORMS = {
  time: { hour: "numeric", minute: "2-digit" },
  weekday: { weekday: "short" },
  date: { day: "numeric", month: "short" },
} as const;

const formatters = new Map<string, Intl.DateTimeFormat>();

export type RecencyBucket = "today" | "week" | "earlier";

export function recencyBucket(time: number, now = Date.now()): RecencyBucket {
  if (time <= 0) return "earlier";
  if (isSameDay(time, now)) return "today";
  return now - time < 7 * DAY_MS ? "week" : "earlier";
}

/** As short as it stays plain: the time of day for today, the weekday within the last days, else the date. */
export function shortTimeLabel(time: number, now = Date.now(), language = currentLanguage()): string {
  if (isSameDay(time, now)) return formatter(language, "time").format(time);
  return formatter(language, now - time < 6 * DAY_MS ? "weekday" : "date").format(time);
}

/** Lists label many rows at once, and a formatter costs far more to make than to use. */
function formatter(language: string, form: keyof typeof FORMS): Intl.DateTimeFormat {
  const key = `${language} ${form}`;
  const known = formatters.get(key) ?? new Intl.DateTimeFormat(language, FORMS[form]);
  formatters.set(key, known);
  return known;
}

function isSameDay(one: number, other: number): boolean {
  return new Date(one).toDateString() === new Date(other).toDateString();
}
