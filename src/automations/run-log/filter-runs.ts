import type { Bot } from "@/lib/records/bot";
import type { RoutineRun, RunStatus } from "@/lib/records/routine";
import { runTimeOf } from "@/lib/routines/run-status";
import { foldText } from "@/lib/text/fold-text";

export interface RunFilter {
  readonly routineId?: string | undefined;
  readonly status: RunStatus | "all";
  /** Matches the routine, the bot and the run's texts. */
  readonly search: string;
}

/** The matching runs, newest first. */
export function filterRuns(
  runs: readonly RoutineRun[],
  bots: readonly Bot[],
  { routineId, status, search }: RunFilter,
): readonly RoutineRun[] {
  const wanted = foldText(search.trim());
  const botNames = new Map(bots.map(({ id, name }) => [id, name]));
  const matchesFilter = (run: RoutineRun) => {
    if (routineId && run.routineId !== routineId) return false;
    if (status !== "all" && run.status !== status) return false;
    const { routineName, botId, output = "", error = "", attention = "" } = run;
    const text = [routineName, botNames.get(botId) ?? "", output, error, attention].join(" ");
    return foldText(text).includes(wanted);
  };
  return runs.filter(matchesFilter).toSorted((one, other) => runTimeOf(other) - runTimeOf(one));
}
