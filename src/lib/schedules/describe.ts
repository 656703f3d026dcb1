import type { CronSchedule } from "@shared/schedules/cron";
import { continueSentence, currentLanguage, type MessageKey, translate } from "@/lib/language/translate";
import type { IntervalSchedule, Schedule } from "@/lib/records/routine";
import { formatClockTime } from "@/lib/time/clock-time";
import { dateFormat, isSameYear } from "@/lib/time/date-format";
import { atTimeOfDay } from "./dates";
import { formatWeekdays, weekdayName } from "./weekday-names";
import { isWorkWeek } from "./weekdays";

/** Which weekday of a month a cron expression such as "1#2" names. */
const POSITION_KEYS: Readonly<Record<string, MessageKey>> = {
  "1": "schedule.position.1",
  "2": "schedule.position.2",
  "3": "schedule.position.3",
  "4": "schedule.position.4",
  "5": "schedule.position.5",
  L: "schedule.position.L",
};

/** Describes a schedule, such as "Every weekday at 9:00 AM" or "Every 15 min · weekdays · 9:00 AM–5:00 PM". */
export function describeRoutineSchedule(schedule: Schedule): string {
  switch (schedule.type) {
    case "once":
      return describeTime(schedule.at);
    case "daily":
      return withTime(dailyDays(schedule.weekdays), timeOfDayLabel(schedule.time));
    case "interval":
      return [intervalLabel(schedule.everyMinutes), ...intervalWindowParts(schedule)].join(" · ");
    case "cron":
      return describeCron(schedule);
  }
}

function withTime(days: string, time: string): string {
  return translate("responsibilities.schedule.at", { days, time });
}

/** Formats a time as "Wednesday, March 5, 9:00 AM". The year is added unless it is the current one. */
function describeTime(time: number): string {
  const day = dateFormat(currentLanguage(), isSameYear(time, Date.now()) ? "longDay" : "longDayWithYear");
  return `${day.format(time)}, ${formatClockTime(time)}`;
}

/** Describes the restrictions of an interval schedule: its weekdays, hours and end. */
function intervalWindowParts({ weekdays, window, endsAt }: IntervalSchedule): readonly string[] {
  const parts: string[] = [];
  if (weekdays && weekdays.length < 7) {
    const days = isWorkWeek(weekdays) && translate("responsibilities.schedule.weekdays");
    parts.push(days ? continueSentence(days) : formatWeekdays(weekdays));
  }
  if (window) parts.push(`${timeOfDayLabel(window.start)}–${timeOfDayLabel(window.end)}`);
  if (endsAt) {
    parts.push(translate("schedule.until", { date: dateFormat(currentLanguage(), "dateWithYear").format(endsAt) }));
  }
  return parts;
}

/**
 * Describes a cron schedule, such as "Monthly on day 1 at 09:00 · Europe/Paris". Shows unusual expressions as they are.
 */
function describeCron({ expression, timeZone }: CronSchedule): string {
  const [minute = "", hour = "", ...date] = expression.trim().split(/\s+/);
  const days = isNumber(minute) && isNumber(hour) ? cronDays(date) : undefined;
  const text = days ? withTime(days, `${hour.padStart(2, "0")}:${minute.padStart(2, "0")}`) : `Cron ${expression}`;
  return `${text} · ${timeZone}`;
}

/** Describes the common forms of an expression's last three fields. */
function cronDays([day = "", month = "", weekday = ""]: readonly string[]): string | undefined {
  if (weekday === "*" && month === "*") {
    if (day === "*") return translate("responsibilities.schedule.everyDay");
    if (day === "L") return translate("schedule.monthlyOnLastDay");
    return isNumber(day) ? translate("schedule.monthlyOnDay", { day: Number(day) }) : undefined;
  }
  if (weekday === "*") {
    if (!isNumber(month) || !isNumber(day)) return;
    const date = new Date(2000, Number(month) - 1, Number(day)); // a leap year
    return translate("schedule.yearly", { date: dateFormat(currentLanguage(), "dayOfYear").format(date) });
  }
  if (month !== "*" || day !== "*") return;
  if (/^(1-5|mon-fri)$/i.test(weekday)) return translate("schedule.everyWeekday");
  if (/^[0-6](,[0-6])+$/.test(weekday)) return dailyDays(weekday.split(",").map(Number));
  const [, dayNumber, position] = /^([0-7])(?:#([1-5L]))?$/i.exec(weekday) ?? [];
  if (!dayNumber) return;
  const name = weekdayName(Number(dayNumber) % 7, "longWeekday");
  const key = position && POSITION_KEYS[position.toUpperCase()];
  if (!key) return translate("routines.repeat.weekly", { day: name });
  return translate("schedule.monthlyOnWeekday", { position: translate(key), day: name });
}

/** Formats a date as "Wednesday, March 5". */
export function longDateLabel(time: number): string {
  return dateFormat(currentLanguage(), "longDay").format(time);
}

/** Formats a duration, such as "45 min" or "1 hr 30 min". */
export function durationLabel(minutes: number): string {
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  const parts = [
    ...(hours > 0 ? [unitLabel(hours, "hour")] : []),
    ...(rest || !hours ? [unitLabel(rest, "minute")] : []),
  ];
  return new Intl.ListFormat(currentLanguage(), { type: "unit", style: "narrow" }).format(parts);
}

/** Formats a number of hours or minutes, such as "2 hr". */
export function unitLabel(value: number, unit: "hour" | "minute"): string {
  return new Intl.NumberFormat(currentLanguage(), { style: "unit", unit, unitDisplay: "short" }).format(value);
}

export function intervalLabel(everyMinutes: number): string {
  if (everyMinutes === 60) return translate("responsibilities.schedule.everyHour");
  return translate("schedule.every", { duration: durationLabel(everyMinutes) });
}

/** Formats a time zone's offset in minutes east of UTC as "GMT+5:30". */
export function gmtOffsetLabel(offset: number): string {
  const minutes = Math.abs(offset);
  const remainder = minutes % 60 === 0 ? "" : `:${String(minutes % 60).padStart(2, "0")}`;
  return `GMT${offset < 0 ? "-" : "+"}${Math.floor(minutes / 60)}${remainder}`;
}

function dailyDays(weekdays: readonly number[]): string {
  if (weekdays.length === 7) return translate("responsibilities.schedule.everyDay");
  if (isWorkWeek(weekdays)) return translate("schedule.everyWeekday");
  const [only] = weekdays;
  if (only === undefined || weekdays.length > 1) return formatWeekdays(weekdays);
  return translate("routines.repeat.weekly", { day: weekdayName(only) });
}

/** Formats "HH:MM" in the current language. It uses a day without a clock change, which could shift the time. */
export function timeOfDayLabel(timeOfDay: string): string {
  return formatClockTime(atTimeOfDay(new Date(2001, 0, 1).getTime(), timeOfDay));
}

function isNumber(field: string): boolean {
  return /^\d+$/.test(field);
}
