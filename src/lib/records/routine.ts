/** When a routine runs. Weekdays count from 0, Sunday; times of day are "HH:MM"; moments are milliseconds. */
export type Schedule =
  | { readonly type: "once"; readonly at: number }
  | { readonly type: "daily"; readonly time: string; readonly weekdays: readonly number[] }
  | IntervalSchedule
  | { readonly type: "cron"; readonly expression: string; readonly timeZone: string };

export interface IntervalSchedule {
  readonly type: "interval";
  readonly everyMinutes: number;
  readonly anchorAt: number;
  /** Without it, every day. */
  readonly weekdays?: readonly number[] | null;
  /** Without it, all day. */
  readonly window?: { readonly start: string; readonly end: string } | null;
  readonly endsAt?: number | null;
}

/** Where a run works: on this computer, or on the bot's own in the cloud. */
export type RunPlace = "nibb" | "cloud";

interface RoutineWork {
  /** The instructions each run starts with, or what a group is to achieve. */
  readonly prompt: string;
  readonly target: "bot" | "room-goal";
  /** The bot that owns each run; it leads the group of a group goal. */
  readonly botId: string;
  readonly groupId?: string;
  readonly runOn: RunPlace;
  readonly timeoutMinutes?: number;
  /** The thread that collects the results of every run. */
  readonly resultsThreadId?: string;
  readonly sourceThreadId?: string;
  readonly attachments?: readonly RoutineAttachment[];
}

export interface Routine extends RoutineWork {
  readonly id: string;
  readonly name: string;
  /** False while paused. */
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

/** The first three mean that the run is not over; "waiting" waits for the person. */
export type RunStatus = "queued" | "running" | "waiting" | "completed" | "failed" | "missed" | "cancelled";

export interface RoutineRun extends RoutineWork {
  readonly id: string;
  readonly routineId: string;
  readonly routineName: string;
  readonly status: RunStatus;
  /** How a group goal ended; it names the run instead of `status`. */
  readonly goalStatus?: "completed" | "needs-input" | "blocked" | "limit-reached" | "paused" | "stopped" | "failed";
  readonly manual: boolean;
  readonly triggerSource?: "schedule" | "manual" | "webhook";
  readonly webhookId?: string;
  readonly scheduledFor: number;
  readonly createdAt: number;
  readonly startedAt?: number;
  readonly finishedAt?: number;
  /** Set while a due run waits for a busy bot. */
  readonly deferredAt?: number;
  readonly threadId?: string;
  /** The thread that the run works in, where it is not `threadId`. */
  readonly executionThreadId?: string;
  readonly durationMinutes?: number;
  readonly summary?: string;
  readonly output?: string;
  readonly error?: string;
  /** What the run needs from the person. */
  readonly attention?: string;
  /** When the person saw that it failed or was missed. */
  readonly seenAt?: number;
}

export interface RoutineAttachment {
  readonly id: string;
  readonly kind: "image" | "file";
  readonly name: string;
  readonly path: string;
  readonly size: number;
}
