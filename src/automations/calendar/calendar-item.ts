import type { Routine, RoutineAttachment, RoutineRun, Schedule } from "@/lib/records/routine";

/** One block of the calendar: a run or an upcoming occurrence of a routine, or an occurrence of a call. */
export type CalendarItem = RoutineItem | CallItem;

export interface RoutineItem extends Block {
  readonly kind: "routine";
  /** Null for a run whose routine was deleted. */
  readonly routine: Routine | null;
  /** Null for an upcoming occurrence. */
  readonly run: RoutineRun | null;
}

export interface CallItem extends Block {
  readonly kind: "call";
  readonly call: CalendarCall;
}

interface Block {
  /** Unique among the blocks that are shown together. */
  readonly id: string;
  readonly at: number;
  readonly durationMinutes: number;
}

/** A scheduled call with several bots. */
export interface CalendarCall {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly botIds: readonly string[];
  readonly schedule: Extract<Schedule, { readonly type: "once" | "daily" }>;
  readonly durationMinutes: number;
  readonly attachments: readonly RoutineAttachment[];
  readonly createdAt: number;
}
