import { translate } from "@/lib/language/translate";
import type { Schedule } from "@/lib/records/routine";
import { timeOfDayLabel } from "@/lib/schedules/describe";
import { formatWeekdays } from "@/lib/schedules/weekday-names";
import { isWorkWeek } from "@/lib/schedules/weekdays";
import { shortDateTime } from "@/lib/time/recency";

/** A short label, such as "Weekdays at 9:00 AM". Use `describeRoutineSchedule` for a complete description. */
export function scheduleLabel(schedule: Schedule): string {
  switch (schedule.type) {
    case "once":
      return translate("responsibilities.schedule.once", { when: shortDateTime(schedule.at) });
    case "daily":
      return translate("responsibilities.schedule.at", {
        days: daysLabel(schedule.weekdays),
        time: timeOfDayLabel(schedule.time),
      });
    case "interval":
      return intervalLabel(schedule.everyMinutes);
    case "cron":
      return translate("responsibilities.schedule.custom");
  }
}

function daysLabel(weekdays: readonly number[]): string {
  if (weekdays.length === 7) return translate("responsibilities.schedule.everyDay");
  if (isWorkWeek(weekdays.toSorted())) return translate("responsibilities.schedule.weekdays");
  return formatWeekdays(weekdays);
}

function intervalLabel(everyMinutes: number): string {
  if (everyMinutes % 60 !== 0) return translate("responsibilities.schedule.everyMinutes", { count: everyMinutes });
  const hours = everyMinutes / 60;
  if (hours === 1) return translate("responsibilities.schedule.everyHour");
  return translate("responsibilities.schedule.everyHours", { count: hours });
}
