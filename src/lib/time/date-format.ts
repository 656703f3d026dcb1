const FORMS = {
  time: { hour: "numeric", minute: "2-digit" },
  weekday: { weekday: "short" },
  longWeekday: { weekday: "long" },
  dayOfYear: { day: "numeric", month: "long" },
  date: { day: "numeric", month: "short" },
  day: { weekday: "short", day: "numeric", month: "short" },
  dayWithYear: { weekday: "short", day: "numeric", month: "short", year: "numeric" },
  dateTime: { day: "numeric", month: "short", hour: "numeric", minute: "2-digit" },
  dateTimeWithYear: { day: "numeric", month: "short", year: "numeric", hour: "numeric", minute: "2-digit" },
  dateWithYear: { day: "numeric", month: "short", year: "numeric" },
  longDay: { weekday: "long", day: "numeric", month: "long" },
  longDayWithYear: { weekday: "long", day: "numeric", month: "long", year: "numeric" },
  mediumDateTime: { dateStyle: "medium", timeStyle: "short" },
  full: { dateStyle: "full", timeStyle: "short" },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

export type DateForm = keyof typeof FORMS;

/** Older dates include the year. This is less than a year, so that last January is not mistaken for this January. */
const YEAR_SHOWN_AFTER_MS = 300 * 86_400_000;

const formats = new Map<string, Intl.DateTimeFormat>();

/** Returns a cached formatter: lists format many rows, and creating a formatter costs far more than using one. */
export function dateFormat(language: string, form: DateForm): Intl.DateTimeFormat {
  const key = `${language} ${form}`;
  const known = formats.get(key) ?? new Intl.DateTimeFormat(language, FORMS[form]);
  formats.set(key, known);
  return known;
}

/** Formats a past date such as "Mar 4". Adds the year if the date is older than `YEAR_SHOWN_AFTER_MS`. */
export function formatPastDate(language: string, form: "date" | "day", time: number, now: number): string {
  return dateFormat(language, now - time < YEAR_SHOWN_AFTER_MS ? form : `${form}WithYear`).format(time);
}

/** Clears the cached formatters. Call this when the time zone changes, because each keeps the one it was created in. */
export function forgetDateFormats(): void {
  formats.clear();
}

export function isSameYear(one: number, other: number): boolean {
  return new Date(one).getFullYear() === new Date(other).getFullYear();
}

export function isSameDay(one: number, other: number): boolean {
  return new Date(one).setHours(0, 0, 0, 0) === new Date(other).setHours(0, 0, 0, 0);
}
