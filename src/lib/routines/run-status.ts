import { translate } from "@/lib/language/translate";
import type { Routine, RoutineRun, RunStatus } from "@/lib/records/routine";
import { shortDateTime } from "@/lib/time/recency";

/** The colour of a run's status text. */
export type RunTone = "secondary" | "accent" | "warning" | "danger" | "success";

const ACTIVE_STATUSES: readonly RunStatus[] = ["queued", "running", "waiting"];
export const RUN_TEXT_MAX = 280;

export function isActiveRun({ status }: Pick<RoutineRun, "status">): boolean {
  return ACTIVE_STATUSES.includes(status);
}

/** Whether the run failed or was missed, and the user has not seen that yet. */
export function isUnseenFailure({ status, seenAt }: RoutineRun): boolean {
  return (status === "failed" || status === "missed") && !seenAt;
}

export function runStatusTone({ status, goalStatus }: Pick<RoutineRun, "status" | "goalStatus">): RunTone {
  const needsUser = goalStatus === "needs-input" || goalStatus === "limit-reached" || goalStatus === "paused";
  if (status === "waiting" || needsUser) return "warning";
  if (status === "failed" || status === "missed") return "danger";
  if (goalStatus === "failed" || goalStatus === "blocked") return "danger";
  if (status === "running") return "accent";
  return status === "completed" && (!goalStatus || goalStatus === "completed") ? "success" : "secondary";
}

export function runStatusLabel({ status, goalStatus }: Pick<RoutineRun, "status" | "goalStatus">): string {
  return goalStatus ? translate(`routines.goal.${goalStatus}`) : translate(`routines.status.${status}`);
}

/** The time by which lists sort a run. */
export function runTimeOf({ createdAt, startedAt, scheduledFor }: RoutineRun): number {
  return createdAt || startedAt || scheduledFor;
}

export function latestRunOf(routineId: string, runs: readonly RoutineRun[]): RoutineRun | undefined {
  let latest: RoutineRun | undefined;
  for (const run of runs) {
    if (run.routineId === routineId && (!latest || runTimeOf(run) > runTimeOf(latest))) latest = run;
  }
  return latest;
}

export function scheduleStateLabel({ schedule, nextRunAt, enabled }: Routine): string {
  const isFinished = schedule.type === "once" && nextRunAt === null && schedule.at <= Date.now();
  if (isFinished) return translate("routines.finishedSchedule");
  return translate(enabled ? "routines.activeSchedule" : "routines.pausedSchedule");
}

export function nextRunLabel(routine: Routine): string {
  if (!routine.enabled) return scheduleStateLabel(routine);
  if (routine.nextRunAt === null) return translate("routines.noNextRun");
  return translate("routines.nextRun", { time: shortDateTime(routine.nextRunAt) });
}

/** A run's text on a single line, shortened for lists and cards. */
export function runText(text: string): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > RUN_TEXT_MAX ? `${line.slice(0, RUN_TEXT_MAX - 1).trimEnd()}…` : line;
}
