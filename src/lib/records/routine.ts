import type { CronSchedule } from "@shared/schedules/cron";

/** When a routine runs. Weekday 0 is Sunday; times of day are "HH:MM"; timestamps are in milliseconds. */
export type Schedule = { readonly type: "once"; readonly at: number } | DailySchedule | IntervalSchedule | CronSchedule;

export interface DailySchedule {
  readonly type: "daily";
  readonly time: string;
  readonly weekdays: readonly number[];
}

export interface IntervalSchedule {
  readonly type: "interval";
  readonly everyMinutes: number;
  readonly anchorAt: number;
  /** The weekdays on which the routine runs; every day by default. */
  readonly weekdays?: readonly number[] | null;
  /** The time of day within which the routine runs; all day by default. */
  readonly window?: { readonly start: string; readonly end: string } | null;
  readonly endsAt?: number | null;
}

/** Where a run executes: on this computer ("nibb") or on the bot's cloud computer. */
export type RunPlace = "nibb" | "cloud";

interface RoutineWork {
  /** The instructions for each run, or the group's goal. */
  readonly prompt: string;
  readonly target: "bot" | "room-goal";
  /** The bot that owns each run. For a group goal, it leads the group. */
  readonly botId: string;
  readonly groupId?: string;
  readonly runOn: RunPlace;
  readonly timeoutMinutes?: number;
  /** The id of the thread that collects the results of every run. */
  readonly resultsThreadId?: string;
  readonly sourceThreadId?: string;
  readonly attachments?: readonly RoutineAttachment[];
}

export interface Routine extends RoutineWork {
  readonly id: string;
  readonly name: string;
  /** Whether the routine runs on schedule; false while it is paused. */
  readonly enabled: boolean;
  readonly schedule: Schedule;
  readonly durationMinutes: number;
  readonly rememberLastRun: boolean;
  readonly nextRunAt: number | null;
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly failureStreak?: number;
  readonly skippedRuns?: number;
  readonly lastSkippedAt?: number;
}

/** The status of a run. The first three are unfinished; "waiting" means waiting for the user. */
export type RunStatus = "queued" | "running" | "waiting" | "completed" | "failed" | "missed" | "cancelled";

export interface RoutineRun extends RoutineWork {
  readonly id: string;
  readonly routineId: string;
  readonly routineName: string;
  readonly status: RunStatus;
  /** How a group goal ended. It is displayed instead of `status`. */
  readonly goalStatus?: "completed" | "needs-input" | "blocked" | "limit-reached" | "paused" | "stopped" | "failed";
  readonly manual: boolean;
  readonly triggerSource?: "schedule" | "manual" | "webhook";
  readonly webhookId?: string;
  readonly scheduledFor: number;
  readonly createdAt: number;
  readonly startedAt?: number;
  readonly finishedAt?: number;
  /** When the run was deferred because its bot was busy. Only set while it waits. */
  readonly deferredAt?: number;
  readonly threadId?: string;
  /** The id of the thread in which the run executes, if it differs from `threadId`. */
  readonly executionThreadId?: string;
  readonly durationMinutes?: number;
  readonly summary?: string;
  readonly output?: string;
  /** Whether the output can't be read, because the run's thread is another member's or was deleted. */
  readonly isOutputUnavailable?: boolean;
  readonly error?: string;
  /** A text that says what the run needs from the user. */
  readonly attention?: string;
  /** When the user saw that the run had failed or was missed. */
  readonly seenAt?: number;
}

export interface RoutineAttachment {
  readonly id: string;
  readonly kind: "image" | "file";
  readonly name: string;
  readonly path: string;
  readonly size: number;
}
