import { translate } from "@/lib/language/translate";
import type { Schedule } from "@/lib/records/routine";
import { weekdayName } from "@/lib/schedules/weekday-names";
import { ALL_WEEKDAYS, isWorkWeek, WORK_WEEKDAYS } from "@/lib/schedules/weekdays";
import { type CronChoice, cronChoiceOf } from "./cron-form";

/** The repeat choices that calls offer as well as routines. */
type PlainRepeatChoice = "none" | "daily" | "weekdays" | "weekly" | "custom";

export type RepeatChoice = PlainRepeatChoice | "interval" | CronChoice;

export const ROUTINE_CHOICES: readonly RepeatChoice[] = [
  "none",
  "interval",
  "daily",
  "weekdays",
  "weekly",
  "custom",
  "monthly",
  "yearly",
  "cron",
];

export function repeatChoices(kind: "routine" | "call"): readonly RepeatChoice[] {
  return kind === "routine" ? ROUTINE_CHOICES : ROUTINE_CHOICES.filter(isPlainChoice);
}

export function repeatLabel(choice: RepeatChoice, at: number): string {
  switch (choice) {
    case "none":
      return translate("routines.repeat.none");
    case "interval":
      return translate("routines.repeat.interval");
    case "daily":
      return translate("routines.repeat.daily");
    case "weekdays":
      return translate("routines.repeat.weekdays");
    case "weekly":
      return translate("routines.repeat.weekly", { day: weekdayOf(at) });
    case "custom":
      return translate("routines.repeat.custom");
    case "monthly":
      return translate("routines.repeat.monthly");
    case "yearly":
      return translate("routines.repeat.yearly");
    case "cron":
      return translate("routines.repeat.cron");
  }
}

function weekdayOf(at: number): string {
  return Number.isNaN(at) ? "…" : weekdayName(new Date(at).getDay());
}

/** The repeat choice that matches a schedule. `at` is the time of the edited occurrence. */
export function repeatChoiceOf(schedule: Schedule, at: number): RepeatChoice {
  switch (schedule.type) {
    case "once":
      return "none";
    case "interval":
      return "interval";
    case "cron":
      return cronChoiceOf(schedule);
    case "daily": {
      const { weekdays } = schedule;
      if (weekdays.length === 7) return "daily";
      if (isWorkWeek(weekdays)) return "weekdays";
      return weekdays.length === 1 && weekdays[0] === new Date(at).getDay() ? "weekly" : "custom";
    }
  }
}

export function isPlainChoice(choice: RepeatChoice): choice is PlainRepeatChoice {
  return choice !== "interval" && choice !== "monthly" && choice !== "yearly" && choice !== "cron";
}

export function scheduleForRepeat(
  choice: PlainRepeatChoice,
  at: number,
  selected: { readonly time: string; readonly weekdays: readonly number[] },
): Extract<Schedule, { readonly type: "once" | "daily" }> {
  if (choice === "none") return { type: "once", at };
  const weekdays = {
    daily: ALL_WEEKDAYS,
    weekdays: WORK_WEEKDAYS,
    weekly: [new Date(at).getDay()],
    custom: selected.weekdays.toSorted(),
  }[choice];
  return { type: "daily", time: selected.time, weekdays };
}
