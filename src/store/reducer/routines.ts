import type { RoutineRun, RunStatus } from "@/lib/records/routine";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { type Changes, putRecord } from "./changes";

const ROUTINE_RUNS_KEEP = 2000;
const ACTIVE_RUN_STATUSES: readonly RunStatus[] = ["queued", "running", "waiting"];

export const routineChanges = {
  routinesHydrated: (state, { routines, runs }) => ({
    ...state,
    routines: reuseRecords(state.routines, routines),
    routineRuns: reuseRecords(state.routineRuns, trimRoutineRuns(runs)),
    routinesLoadState: "ready",
  }),
  routinesLoadFailed: (state) => ({ ...state, routinesLoadState: "error" }),
  routinePatched: (state, { routine }) => ({ ...state, routines: putRecord(state.routines, routine) }),
  routineDeleted: (state, { routineId }) => ({
    ...state,
    routines: state.routines.filter(({ id }) => id !== routineId),
    routineRuns: withRunsSeen(state.routineRuns, (run) => run.routineId === routineId),
  }),
  routineRunPatched: (state, { run }) => ({
    ...state,
    routineRuns: trimRoutineRuns(putRecord(state.routineRuns, run)),
  }),
} satisfies Changes;

/**
 * Marks the runs of deleted routines as seen. They stay in the logs, but nothing is left for the user to do about a
 * failure, and the backend no longer reports that the user has seen it.
 */
export function withRunsSeen(
  runs: readonly RoutineRun[],
  isDeleted: (run: RoutineRun) => boolean,
): readonly RoutineRun[] {
  return runs.map((run) => (isDeleted(run) && !run.seenAt ? { ...run, seenAt: run.scheduledFor } : run));
}

/** Keeps the identity of unchanged records, so that the calendar lists run times only for changed ones. */
function reuseRecords<Item extends { readonly id: string }>(
  before: readonly Item[],
  items: readonly Item[],
): readonly Item[] {
  const known = new Map(before.map((item) => [item.id, item]));
  return reuseUnchanged(
    before,
    items.map((item) => reuseUnchanged(known.get(item.id), item)),
  );
}

/** Sorts newest first and drops the oldest runs beyond the limit, but never an active one. */
function trimRoutineRuns(runs: readonly RoutineRun[]): readonly RoutineRun[] {
  const latestFirst = runs.toSorted((one, other) => other.scheduledFor - one.scheduledFor);
  const isActive = ({ status }: RoutineRun) => ACTIVE_RUN_STATUSES.includes(status);
  let room = ROUTINE_RUNS_KEEP - latestFirst.filter(isActive).length;
  return latestFirst.filter((run) => isActive(run) || room-- > 0);
}
