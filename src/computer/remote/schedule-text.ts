import { currentLanguage, translate } from "@/lib/language/translate";
import type { Routine, Schedule } from "@/lib/records/routine";
import { atTimeOfDay } from "@/lib/schedules/dates";
import { describeRoutineSchedule, intervalLabel, unitLabel } from "@/lib/schedules/describe";
import { formatWeekdays } from "@/lib/schedules/weekday-names";
import { isWorkWeek } from "@/lib/schedules/weekdays";
import { formatClockTime } from "@/lib/time/clock-time";
import { isSameDay } from "@/lib/time/date-format";
import { shortDateTime } from "@/lib/time/recency";

/** Returns text such as "Weekdays · 9:30 AM" or "Every 2 hr · starting Mar 4, 9:00 AM". */
export function describeScheduleShort({ schedule }: Pick<Routine, "schedule">): string {
  switch (schedule.type) {
    case "cron":
      return describeRoutineSchedule(schedule);
    case "once":
      return shortDateTime(schedule.at);
    case "interval":
      return `${intervalText(schedule.everyMinutes)} · ${translate("schedule.starting", { date: shortDateTime(schedule.anchorAt) })}`;
    case "daily":
      return `${daysText(schedule)} · ${formatClockTime(atTimeOfDay(Date.now(), schedule.time))}`;
  }
}

/** Returns text such as "Today, 9:30 AM"; "Paused" for a routine that will not run. */
export function nextRunText(time: number | null): string {
  if (time === null) return translate("routines.pausedSchedule");
  return isSameDay(time, Date.now()) ? `${translate("chat.day.today")}, ${formatClockTime(time)}` : shortDateTime(time);
}

function intervalText(minutes: number): string {
  // In other languages, "every 1 hour" is ungrammatical, so use the text for "every hour".
  if (minutes === 60 && currentLanguage() !== "en") return intervalLabel(minutes);
  const duration = minutes % 60 === 0 ? unitLabel(minutes / 60, "hour") : unitLabel(minutes, "minute");
  return translate("schedule.every", { duration });
}

function daysText({ weekdays }: Extract<Schedule, { type: "daily" }>): string {
  if (weekdays.length === 7) return translate("responsibilities.schedule.everyDay");
  return isWorkWeek(weekdays) ? translate("responsibilities.schedule.weekdays") : formatWeekdays(weekdays);
}
