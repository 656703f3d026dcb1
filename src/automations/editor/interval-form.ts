import { formatNumber } from "@/lib/language/format-number";
import { continueSentence, translate } from "@/lib/language/translate";
import type { IntervalSchedule, Schedule } from "@/lib/records/routine";
import { durationLabel, intervalLabel } from "@/lib/schedules/describe";
import { intervalAnchor, isStorableWindow, MAX_INTERVAL_MINUTES, storableInterval } from "@/lib/schedules/interval";
import { ALL_WEEKDAYS, isWorkWeek, WORK_WEEKDAYS } from "@/lib/schedules/weekdays";

export type DaysMode = "every-day" | "weekdays" | "custom";

export interface IntervalForm {
  /** 0 while the custom field is empty. */
  readonly everyMinutes: number;
  readonly daysMode: DaysMode;
  readonly customDays: readonly number[];
  readonly hasWindow: boolean;
  readonly start: string;
  readonly end: string;
}

export const INTERVAL_PRESETS: readonly number[] = [5, 10, 15, 30, 60];
export const MIN_INTERVAL_MINUTES = 5;

export function intervalFormOf(schedule: Schedule): IntervalForm {
  const interval = schedule.type === "interval" ? schedule : undefined;
  return {
    everyMinutes: interval?.everyMinutes ?? 15,
    daysMode: daysModeOf(interval),
    customDays: interval?.weekdays?.length ? interval.weekdays : ALL_WEEKDAYS,
    hasWindow: Boolean(interval?.window),
    start: interval?.window?.start ?? "09:00",
    end: interval?.window?.end ?? "17:00",
  };
}

/** The error messages of the fields. Valid fields have none. */
export function intervalErrors(form: IntervalForm): {
  readonly step?: string;
  readonly days?: string;
  readonly window?: string;
} {
  const { everyMinutes, daysMode, customDays, hasWindow, start, end } = form;
  const isStep =
    Number.isInteger(everyMinutes) && everyMinutes >= MIN_INTERVAL_MINUTES && everyMinutes <= MAX_INTERVAL_MINUTES;
  return {
    step: isStep
      ? undefined
      : translate("schedule.minutesError", {
          min: MIN_INTERVAL_MINUTES,
          max: formatNumber(MAX_INTERVAL_MINUTES),
        }),
    days: daysMode === "custom" && customDays.length === 0 ? translate("schedule.daysError") : undefined,
    window: hasWindow ? windowError(start, end, everyMinutes || MIN_INTERVAL_MINUTES) : undefined,
  };
}

/** Explains how an interval that a schedule cannot store will be adjusted. Empty if it is saved unchanged. */
export function intervalNote({ everyMinutes }: IntervalForm): string {
  const stored = storableInterval(everyMinutes);
  if (stored === undefined || stored === everyMinutes) return "";
  return translate("schedule.adjusted", {
    wanted: durationLabel(everyMinutes),
    actual: continueSentence(intervalLabel(stored)),
  });
}

export function intervalScheduleOf(form: IntervalForm, now: number, previous: Schedule): IntervalSchedule {
  const { everyMinutes, daysMode, customDays, hasWindow, start, end } = form;
  const weekdays = { "every-day": undefined, weekdays: WORK_WEEKDAYS, custom: customDays.toSorted() }[daysMode];
  return {
    type: "interval",
    everyMinutes,
    anchorAt: intervalAnchor(now, everyMinutes, previous.type === "interval" ? previous : undefined),
    // Omit empty fields, as the stored schedule does. Otherwise, an unchanged schedule would count as changed.
    ...(weekdays && { weekdays }),
    ...(hasWindow && { window: { start, end } }),
  };
}

function daysModeOf(schedule: IntervalSchedule | undefined): DaysMode {
  if (!schedule?.weekdays || schedule.weekdays.length >= 7) return "every-day";
  return isWorkWeek(schedule.weekdays) ? "weekdays" : "custom";
}

function windowError(start: string, end: string, minimum: number): string | undefined {
  if (!(minutesOf(end) - minutesOf(start) >= minimum)) {
    return translate("schedule.windowError", { count: minimum });
  }
  return isStorableWindow({ start, end }) ? undefined : translate("schedule.wholeHoursError");
}

/** Returns NaN for an empty field. */
function minutesOf(time: string): number {
  const [hour, minute] = time.split(":").map(Number);
  return (hour ?? NaN) * 60 + (minute ?? NaN);
}
