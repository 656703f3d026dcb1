import { normalizeCronExpression } from "@shared/schedules/cron-expression";
import { isSameTimeZone } from "@shared/schedules/zone-time";
import type { IntervalSchedule, Schedule } from "@/lib/records/routine";
import { atTimeOfDay, localTimeValue, startOfDay } from "@/lib/schedules/dates";
import { isStorableWindow, MAX_INTERVAL_MINUTES, storableInterval } from "@/lib/schedules/interval";
import { ALL_WEEKDAYS } from "@/lib/schedules/weekdays";
import { HttpError } from "../../router/responses";
import { nextCronRunAt } from "./cron-runs";
import type { Trigger, TriggerFields } from "./triggers";

const DEFAULT_CRON = "0 9 * * *";

export function deviceTimeZone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone || "UTC";
}

/** Converts a schedule to trigger fields. Throws a user-facing error if the platform cannot store it. */
export function scheduleToTrigger(schedule: Schedule): Required<Pick<TriggerFields, "cron" | "run_at" | "timezone">> {
  const timezone = deviceTimeZone();
  switch (schedule.type) {
    case "once":
      return { cron: null, run_at: new Date(schedule.at).toISOString(), timezone };
    case "daily":
      return { cron: dailyCron(schedule.time, schedule.weekdays), run_at: null, timezone };
    case "interval":
      return { cron: intervalCron(schedule), run_at: null, timezone };
    case "cron":
      return { cron: schedule.expression, run_at: null, timezone: schedule.timeZone || timezone };
  }
}

/** Converts an interval to a cron expression that runs at the requested interval or less often, never more often. */
function intervalCron({ everyMinutes, weekdays, window, anchorAt }: IntervalSchedule): string {
  const interval = storableInterval(everyMinutes);
  if (!interval) throw new HttpError("Choose an interval of at most 24 hours");
  if (window && !isStorableWindow(window)) throw new HttpError("Choose a time window that starts and ends on the hour");
  if (interval === MAX_INTERVAL_MINUTES) {
    const time = localTimeValue(anchorAt);
    const isInWindow = !window || (time >= window.start && time < window.end);
    return dailyCron(isInWindow ? time : window.start, weekdays);
  }
  const hours = window ? `${hourOf(window.start)}-${hourOf(window.end) - 1}` : "*";
  const days = daysField(weekdays);
  return interval < 60 ? `*/${interval} ${hours} * * ${days}` : `0 ${hours}/${interval / 60} * * ${days}`;
}

function dailyCron(time: string, weekdays: readonly number[] | null | undefined): string {
  const [hour, minute] = time.split(":").map((part) => Number(part) || 0);
  return `${minute ?? 0} ${hour ?? 0} * * ${daysField(weekdays)}`;
}

function daysField(weekdays: readonly number[] | null | undefined): string {
  return !weekdays?.length || weekdays.length === 7 ? "*" : weekdays.toSorted().join(",");
}

function hourOf(time: string): number {
  return Number(time.slice(0, 2));
}

/**
 * Converts a trigger back to the schedule that the user entered, as far as its cron expression allows. In a time zone
 * other than the device's it stays a cron schedule, because the other kinds use the device's time zone.
 */
export function triggerToSchedule({ run_at, cron, timezone }: Trigger, now = Date.now()): Schedule {
  const at = Date.parse(run_at ?? "");
  if (!Number.isNaN(at)) return { type: "once", at };
  const expression = normalizeCronExpression(cron || DEFAULT_CRON);
  const timeZone = timezone || "UTC";
  const simple = isSameTimeZone(timeZone, deviceTimeZone()) ? simpleSchedule(expression, now) : undefined;
  return simple ?? { type: "cron", expression, timeZone };
}

function simpleSchedule(expression: string, now: number): Schedule | undefined {
  const daily = /^(\d\d?) (\d\d?) \* \* (\*|\d(?:,\d)*)$/.exec(expression);
  if (daily) {
    const [, minute = "", hour = "", days = ""] = daily;
    const time = `${hour.padStart(2, "0")}:${minute.padStart(2, "0")}`;
    return { type: "daily", time, weekdays: weekdaysIn(days) ?? ALL_WEEKDAYS };
  }
  const stepped =
    /^(?:\*\/(?<minutes>\d\d?) (?<any>\*|\d\d?-\d\d?)|0 (?<range>\*|\d\d?-\d\d?)\/(?<hours>\d\d?)) \* \* (?<days>\*|\d(?:,\d)*)$/.exec(
      expression,
    )?.groups;
  if (!stepped) return undefined;
  const { minutes, hours, days = "*" } = stepped;
  const everyMinutes = minutes ? Number(minutes) : Number(hours) * 60;
  // Any other step restarts every hour or day, so the runs are not evenly spaced.
  if (storableInterval(everyMinutes) !== everyMinutes || (minutes && everyMinutes >= 60)) return undefined;
  const window = parseHoursWindow(stepped.any ?? stepped.range ?? "*");
  const weekdays = weekdaysIn(days);
  // The steps count from midnight or from the start of the window.
  const anchorAt = window ? atTimeOfDay(now, window.start) : startOfDay(now);
  return { type: "interval", everyMinutes, anchorAt, ...(weekdays && { weekdays }), ...(window && { window }) };
}

/** Parses the weekday field of a cron expression. Undefined means every day. */
function weekdaysIn(field: string): readonly number[] | undefined {
  if (field === "*") return undefined;
  return [...new Set(field.split(",").map((day) => Number(day) % 7))].sort();
}

function parseHoursWindow(hours: string): { readonly start: string; readonly end: string } | undefined {
  if (hours === "*") return undefined;
  const [first = 0, last = 0] = hours.split("-").map(Number);
  const wholeHour = (hour: number) => `${String(hour).padStart(2, "0")}:00`;
  return { start: wholeHour(first), end: wholeHour(last + 1) };
}

/** The time of the trigger's next run. Null if it is paused, has no future runs or has an invalid expression. */
export function nextTriggerRunAt({ enabled, run_at, cron, timezone }: Trigger, now = Date.now()): number | null {
  if (!enabled) return null;
  if (run_at) return Date.parse(run_at) > now ? Date.parse(run_at) : null;
  return cron ? nextCronRunAt(cron, timezone || "UTC", now) : null;
}
