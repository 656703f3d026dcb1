import type { Schedule } from "@/lib/records/routine";
import { localTimeValue, startOfDay } from "@/lib/schedules/dates";

const DAY_MS = 86_400_000;

/** The schedule after its occurrence at `from` was moved to `to`. A recurring schedule moves as a whole. */
export function moveSchedule(schedule: Schedule, from: number, to: number): Schedule {
  switch (schedule.type) {
    case "once":
      return { type: "once", at: to };
    case "interval":
      return { ...schedule, anchorAt: schedule.anchorAt + to - from };
    case "daily": {
      // Rounded, because daylight saving time changes the length of a day.
      const days = Math.round((startOfDay(to) - startOfDay(from)) / DAY_MS);
      const weekdays = schedule.weekdays.map((weekday) => (((weekday + days) % 7) + 7) % 7);
      return { type: "daily", time: localTimeValue(to), weekdays: weekdays.toSorted((one, other) => one - other) };
    }
    case "cron":
      throw new Error("Edit this routine's schedule to change its cron timing.");
  }
}
