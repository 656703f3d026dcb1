import { cronRunsAfter, parseCronSchedule } from "@shared/schedules/cron";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const triggerSchema = z.object({
  projectId: z.string(),
  slug: z.string(),
  /** The owner. Only this user can see the threads of the trigger's runs. */
  ownerId: z.string(),
  createdBy: z.enum(["user", "agent"]),
  name: z.string(),
  type: z.enum(["cron", "webhook"]),
  agentName: z.string(),
  isEnabled: z.boolean(),
  prompt: z.string(),
  /** The thread that all runs post to. Null gives each run a new thread. */
  pinnedSessionId: z.string().nullable(),
  /** A routine has either a cron expression or the ISO time of its only run. */
  cron: z.string().nullable(),
  runAt: z.string().nullable(),
  timeZone: z.string(),
  /** Whether a one-time routine has run or missed its time. */
  isFinished: z.boolean(),
  /**
   * The time of the next run in milliseconds. Stored so that the platform need not evaluate every cron expression at
   * start.
   */
  nextRunAt: z.number().nullable().default(null),
  remembersLastRun: z.boolean(),
  /** The secret part of a webhook's address. */
  encryptedKey: z.string().nullable(),
  lastRun: z
    .object({
      startedAt: z.string(),
      status: z.enum(["running", "completed", "failed", "cancelled"]),
      error: z.string().nullable(),
      sessionId: z.string(),
      messageId: z.string(),
    })
    .nullable(),
  /** The result that the last finished run reported. */
  lastAnswer: z.string(),
});

/** A routine or a webhook of a bot. */
export type Trigger = z.infer<typeof triggerSchema>;

const runSchema = z.object({
  projectId: z.string(),
  slug: z.string(),
  source: z.enum(["schedule", "manual", "webhook"]),
  /** The prompt of this run, which overrides the trigger's. */
  prompt: z.string().nullable(),
  sessionId: z.string(),
  messageId: z.string(),
  /** The ISO time at which the run began. Null while it is queued. */
  startedAt: z.string().nullable().default(null),
});

/** An unfinished run. The oldest one of each trigger is in progress; the others are queued. */
export type PendingRun = z.infer<typeof runSchema>;

export function openTriggerRecords(records: OpenCollection) {
  return { triggers: records("triggers", triggerSchema), runs: records("trigger-runs", runSchema) };
}

/** Returns the record's id. It starts with the project's id, so that the record is erased with the project's owner. */
export function keyOf({ projectId, slug }: Pick<Trigger, "projectId" | "slug">): string {
  return `${projectId}/${slug}`;
}

/** Returns the time of the next run in milliseconds. An overdue one-time run keeps its time. */
export function nextRunOf(
  { isEnabled, isFinished, runAt, cron, timeZone }: Trigger,
  after = Date.now(),
): number | null {
  if (!isEnabled) return null;
  if (runAt) return isFinished ? null : Date.parse(runAt);
  if (!cron) return null;
  return cronRunsAfter(parseCronSchedule({ type: "cron", expression: cron, timeZone }), after, 1)[0] ?? null;
}
