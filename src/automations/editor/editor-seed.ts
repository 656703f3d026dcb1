import type { Routine } from "@/lib/records/routine";
import { atTimeOfDay, nextWholeHour } from "@/lib/schedules/dates";
import type { CalendarCall } from "../calendar/calendar-item";

/** The initial values of the routine editor. */
export interface RoutineEditorSeed {
  readonly kind: "routine" | "call";
  /** The start of the new event, or of the occurrence that is edited. */
  readonly at: number;
  readonly durationMinutes: number;
  readonly botIds: readonly string[];
  readonly name?: string;
  readonly description?: string;
  /** Null creates a new thread for each run. If missing, results go to the bot's default thread. */
  readonly resultsThreadId?: string | null;
  /** The routine to edit. */
  readonly routine?: Routine;
  /** The call to edit. */
  readonly call?: CalendarCall;
}

/** The id under which the unsaved value of a field is kept. All new events share one id per field. */
export function eventInputId(
  field: "title" | "instructions" | "choices" | "bots",
  { routine, call }: Pick<RoutineEditorSeed, "routine" | "call"> = {},
): string {
  return `${field} of ${routine?.id ?? call?.id ?? "a new event"}`;
}

/** The occurrence to edit for a routine that was not opened from the calendar. */
export function occurrenceToEdit({ schedule, nextRunAt }: Routine): number {
  switch (schedule.type) {
    case "once":
      return schedule.at;
    case "interval":
      return schedule.anchorAt;
    case "daily":
      return atTimeOfDay(Date.now(), schedule.time);
    case "cron":
      return nextRunAt ?? nextWholeHour();
  }
}

export function seedForRoutine(routine: Routine, at = occurrenceToEdit(routine)): RoutineEditorSeed {
  return { kind: "routine", at, durationMinutes: routine.durationMinutes, botIds: [routine.botId], routine };
}
