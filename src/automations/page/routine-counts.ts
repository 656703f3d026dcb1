import type { Routine, RoutineRun } from "@/lib/records/routine";
import { isActiveRun, isUnseenFailure } from "@/lib/routines/run-status";

export interface RoutineCounts {
  readonly active: number;
  readonly failed: number;
  readonly paused: number;
}

export function countRoutines(routines: readonly Routine[], runs: readonly RoutineRun[]): RoutineCounts {
  return {
    active: runs.filter(isActiveRun).length,
    failed: runs.filter(isUnseenFailure).length,
    paused: pausedRoutines(routines).length,
  };
}

/** The paused routines, without one-time routines whose time has passed: resuming those would do nothing. */
export function pausedRoutines(routines: readonly Routine[], now = Date.now()): readonly Routine[] {
  return routines.filter(({ enabled, schedule }) => !enabled && (schedule.type !== "once" || schedule.at > now));
}
