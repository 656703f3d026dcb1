import type { RecipeRoutine } from "@shared/recipes/recipe";
import type { Schedule } from "@/lib/records/routine";
import { MAX_INTERVAL_MINUTES, storableInterval } from "@/lib/schedules/interval";
import { ALL_WEEKDAYS } from "@/lib/schedules/weekdays";
import { deviceTimeZone } from "../routines/trigger-schedule";

/**
 * Converts a recipe's schedule to one that the platform can store. The platform supports only whole hours, so a time
 * window shrinks to the whole hours within it. A window across midnight becomes a cron expression. For "Mondays from
 * 22:00 to 02:00", that runs on Monday before 02:00 and after 22:00, but not on Tuesday morning.
 */
export function recipeSchedule({ schedule }: Pick<RecipeRoutine, "schedule">, now = Date.now()): Schedule {
  const { weekdays } = schedule;
  const dailySchedule = (time: string): Schedule => ({ type: "daily", time, weekdays: weekdays ?? ALL_WEEKDAYS });
  if (schedule.type === "daily") return dailySchedule(schedule.time);

  const { window, ...interval } = schedule;
  if (!window || window.start === window.end) return { ...interval, anchorAt: now };
  const first = Math.ceil(hoursOf(window.start));
  const end = Math.floor(hoursOf(window.end)) + (window.end < window.start ? 24 : 0);
  if (first >= end) return dailySchedule(window.start);
  const day = first === 24 ? 24 : 0;
  if (end - day <= 24) {
    return { ...interval, anchorAt: now, window: { start: wholeHour(first - day), end: wholeHour(end - day) } };
  }

  const minutes = storableInterval(interval.everyMinutes) ?? MAX_INTERVAL_MINUTES;
  const step = Math.max(1, minutes / 60);
  const hours = Array.from({ length: Math.ceil((end - first) / step) }, (_, index) => (first + index * step) % 24);
  const expression = `${minutes < 60 ? `*/${minutes}` : 0} ${hours.join(",")} * * ${weekdays?.join(",") ?? "*"}`;
  return { type: "cron", expression, timeZone: deviceTimeZone() };
}

function hoursOf(time: string): number {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  return hours + minutes / 60;
}

function wholeHour(hour: number): string {
  return `${String(hour).padStart(2, "0")}:00`;
}
