import type { Routine, Schedule } from "@/lib/records/routine";
import { atTimeOfDay } from "@/lib/schedules/dates";
import { describeRoutineSchedule } from "@/lib/schedules/describe";
import { listWeekdays } from "@/lib/schedules/weekday-names";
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
      return `Every ${intervalText(schedule.everyMinutes)} · starting ${shortDateTime(schedule.anchorAt)}`;
    case "daily":
      return `${daysText(schedule)} · ${formatClockTime(atTimeOfDay(Date.now(), schedule.time))}`;
  }
}

/** Returns text such as "Today, 9:30 AM"; "Paused" for a routine that will not run. */
export function nextRunText(time: number | null): string {
  if (time === null) return "Paused";
  return isSameDay(time, Date.now()) ? `Today, ${formatClockTime(time)}` : shortDateTime(time);
}

function intervalText(minutes: number): string {
  return minutes % 60 === 0 ? `${minutes / 60} hr` : `${minutes} min`;
}

function daysText({ weekdays }: Extract<Schedule, { type: "daily" }>): string {
  if (weekdays.length === 7) return "Every day";
  return isWorkWeek(weekdays) ? "Weekdays" : listWeekdays(weekdays);
}
