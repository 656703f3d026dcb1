import type { RoutineRun } from "@/lib/records/routine";
import { isActiveRun } from "@/lib/routines/run-status";

/**
 * The maximum difference between the two reported start times of a run. The time in the event stream can be earlier
 * than the one in the response to the request that started the run.
 */
const RUN_MATCH_WINDOW_MS = 60_000;

export function isStoppableRun(run: RoutineRun): boolean {
  return Boolean(run.threadId && run.botId) && isActiveRun(run);
}

/**
 * Returns the store's record of a run that was just started. The record may have another id than the run in the
 * response.
 */
export function resolveStartedRun(started: RoutineRun, runs: readonly RoutineRun[]): RoutineRun {
  const known = runs.find(({ id }) => id === started.id);
  if (known) return known;
  const earliest = startTimeOf(started) - RUN_MATCH_WINDOW_MS;
  const [latest] = runs
    .filter((run) => run.routineId === started.routineId && startTimeOf(run) >= earliest)
    .toSorted((one, other) => startTimeOf(other) - startTimeOf(one));
  return latest ? { ...latest, threadId: latest.threadId ?? started.threadId } : started;
}

function startTimeOf({ startedAt, createdAt }: RoutineRun): number {
  return startedAt ?? createdAt;
}
