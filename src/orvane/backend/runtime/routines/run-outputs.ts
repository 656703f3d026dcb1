import type { RoutineRun } from "@/lib/records/routine";

export type RunOutput = Pick<RoutineRun, "output" | "isOutputUnavailable">;

/** The answers of completed runs, by run id. `readRunOutput` adds them. */
export const runOutputs = new Map<string, RunOutput>();

/** A run's answer; empty until `readRunOutput` has found it. */
export function knownRunOutput(runId: string): RunOutput {
  return runOutputs.get(runId) ?? {};
}
