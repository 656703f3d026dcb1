import { cronRunsAfter, parseCronSchedule } from "@shared/schedules/cron";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const triggerSchema = z.object({
  projectId: z.string(),
  slug: z.string(),
  /** Only this user sees the threads of its runs. */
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
  /** Whether the only run has started or was missed. */
  isFinished: z.boolean(),
  /** The next run in milliseconds. Kept, so that a start need not evaluate every cron expression. */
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
  /** What the last finished run reported. */
  lastAnswer: z.string(),
});

/** A routine or a webhook of a bot. */
export type Trigger = z.infer<typeof triggerSchema>;

const runSchema = z.object({
  projectId: z.string(),
  slug: z.string(),
  source: z.enum(["schedule", "manual", "webhook"]),
  /** Replaces the trigger's prompt. */
  prompt: z.string().nullable(),
  sessionId: z.string(),
  messageId: z.string(),
});

/** A run that has not ended. The oldest one of a trigger is in progress; the others wait for it. */
export type PendingRun = z.infer<typeof runSchema>;

export function openTriggerRecords(records: OpenCollection) {
  return { triggers: records("triggers", triggerSchema), runs: records("trigger-runs", runSchema) };
}

/** Starts with the project's id, so that the record is erased with its owner. */
export function keyOf({ projectId, slug }: Pick<Trigger, "projectId" | "slug">): string {
  return `${projectId}/${slug}`;
}

/** The next run in milliseconds. An only run that is overdue keeps its time. */
export function nextRunOf(
  { isEnabled, isFinished, runAt, cron, timeZone }: Trigger,
  after = Date.now(),
): number | null {
  if (!isEnabled) return null;
  if (runAt) return isFinished ? null : Date.parse(runAt);
  if (!cron) return null;
  return cronRunsAfter(parseCronSchedule({ type: "cron", expression: cron, timeZone }), after, 1)[0] ?? null;
}
