import type { Routine } from "@/lib/records/routine";

/** Enabled routines first, then by next run, then by name. */
export function sortRoutines(routines: readonly Routine[]): readonly Routine[] {
  const nextRun = ({ nextRunAt }: Routine) => nextRunAt ?? Number.MAX_VALUE;
  return routines.toSorted(
    (one, other) =>
      Number(other.enabled) - Number(one.enabled) ||
      nextRun(one) - nextRun(other) ||
      one.name.localeCompare(other.name),
  );
}
