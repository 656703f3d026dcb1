import type { CronSchedule } from "@shared/schedules/cron";
import { currentLanguage } from "@/lib/language/translate";
import type { IntervalSchedule, Schedule } from "@/lib/records/routine";
import { formatClockTime } from "@/lib/time/clock-time";
import { dateFormat, isSameYear } from "@/lib/time/date-format";
import { atTimeOfDay } from "./dates";
import { isWorkWeek, shortWeekdayNames, WEEKDAY_NAMES } from "./weekdays";

/** Schedule descriptions use English words, but format dates and times in the current language. */

const MONTH_NAMES = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
];
const ORDINALS: Readonly<Record<string, string>> = {
  "1": "first",
  "2": "second",
  "3": "third",
  "4": "fourth",
  "5": "fifth",
  L: "last",
};

/**
 * Describes a schedule in English, such as "Every weekday at 9:00 AM" or "Every 15 min · weekdays · 9:00 AM–5:00 PM".
 */
export function describeRoutineSchedule(schedule: Schedule): string {
  switch (schedule.type) {
    case "once":
      return describeTime(schedule.at);
    case "daily":
      return `${dailyDays(schedule.weekdays)} at ${timeOfDayLabel(schedule.time)}`;
    case "interval":
      return [intervalLabel(schedule.everyMinutes), ...intervalWindowParts(schedule)].join(" · ");
    case "cron":
      return describeCron(schedule);
  }
}

/** Formats a time as "Wednesday, March 5, 9:00 AM". The year is added unless it is the current one. */
function describeTime(time: number): string {
  const day = dateFormat(currentLanguage(), isSameYear(time, Date.now()) ? "longDay" : "longDayWithYear");
  return `${day.format(time)}, ${formatClockTime(time)}`;
}

/** Describes the restrictions of an interval schedule: its weekdays, hours and end. */
function intervalWindowParts({ weekdays, window, endsAt }: IntervalSchedule): readonly string[] {
  const parts: string[] = [];
  if (weekdays && weekdays.length < 7) parts.push(isWorkWeek(weekdays) ? "weekdays" : shortWeekdayNames(weekdays));
  if (window) parts.push(`${timeOfDayLabel(window.start)}–${timeOfDayLabel(window.end)}`);
  if (endsAt) parts.push(`until ${dateFormat(currentLanguage(), "dateWithYear").format(endsAt)}`);
  return parts;
}

/**
 * Describes a cron schedule, such as "Monthly on day 1 at 09:00 · Europe/Paris". Shows unusual expressions as they are.
 */
function describeCron({ expression, timeZone }: CronSchedule): string {
  return `${commonCronForm(expression) ?? `Cron ${expression}`} · ${timeZone}`;
}

function commonCronForm(expression: string): string | undefined {
  const [minute = "", hour = "", day = "", month = "", weekday = ""] = expression.trim().split(/\s+/);
  if (!isNumber(minute) || !isNumber(hour)) return;
  const at = `at ${hour.padStart(2, "0")}:${minute.padStart(2, "0")}`;

  if (weekday === "*" && month === "*") {
    if (day === "*") return `Every day ${at}`;
    if (day === "L") return `Monthly on the last day ${at}`;
    return isNumber(day) ? `Monthly on day ${Number(day)} ${at}` : undefined;
  }
  if (weekday === "*") {
    const monthName = isNumber(month) ? MONTH_NAMES[Number(month) - 1] : undefined;
    return monthName && isNumber(day) ? `Yearly on ${monthName} ${Number(day)} ${at}` : undefined;
  }
  if (month !== "*" || day !== "*") return;
  if (/^(1-5|mon-fri)$/i.test(weekday)) return `Every weekday ${at}`;
  const [, dayNumber, ordinal] = /^([0-7])(?:#([1-5L]))?$/i.exec(weekday) ?? [];
  if (!dayNumber) return;
  const dayName = WEEKDAY_NAMES[Number(dayNumber) % 7];
  return ordinal ? `Monthly on the ${ORDINALS[ordinal.toUpperCase()]} ${dayName} ${at}` : `Weekly on ${dayName} ${at}`;
}

/** Formats a date as "Wednesday, March 5". */
export function longDateLabel(time: number): string {
  return dateFormat(currentLanguage(), "longDay").format(time);
}

export function durationLabel(minutes: number): string {
  const hours = Math.floor(minutes / 60);
  if (hours === 0) return `${minutes} min`;
  return minutes % 60 === 0 ? `${hours} hr` : `${hours} hr ${minutes % 60} min`;
}

export function intervalLabel(everyMinutes: number): string {
  return everyMinutes === 60 ? "Every hour" : `Every ${durationLabel(everyMinutes)}`;
}

/** Formats a time zone's offset in minutes east of UTC as "GMT+5:30". */
export function gmtOffsetLabel(offset: number): string {
  const minutes = Math.abs(offset);
  const remainder = minutes % 60 === 0 ? "" : `:${String(minutes % 60).padStart(2, "0")}`;
  return `GMT${offset < 0 ? "-" : "+"}${Math.floor(minutes / 60)}${remainder}`;
}

function dailyDays(weekdays: readonly number[]): string {
  if (weekdays.length === 7) return "Every day";
  if (isWorkWeek(weekdays)) return "Every weekday";
  return weekdays.length === 1 ? `Weekly on ${shortWeekdayNames(weekdays)}` : shortWeekdayNames(weekdays);
}

/** Formats "HH:MM" in the current language. It uses a day without a clock change, which could shift the time. */
export function timeOfDayLabel(timeOfDay: string): string {
  return formatClockTime(atTimeOfDay(new Date(2001, 0, 1).getTime(), timeOfDay));
}

function isNumber(field: string): boolean {
  return /^\d+$/.test(field);
}
