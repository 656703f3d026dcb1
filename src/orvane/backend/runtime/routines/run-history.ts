import { isDeepEqual } from "@shared/values/deep-equal";
import { z } from "zod";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import { readStored, writeStored } from "@/lib/storage/stored";
import { runSeenAt } from "./routine-preferences";
import { knownRunOutput } from "./run-outputs";

/**
 * The storage key for the ended runs that this device knows. The platform's triggers contain only the latest run, so
 * without this history, a failure would disappear with the next run. The runs' answers are not stored, but read from
 * their threads.
 */
const HISTORY_KEY = "orvanebot.routineRuns.v1";
const RUNS_PER_ROUTINE = 30;
const ERROR_LENGTH_MAX = 500;
const PROMPT_LENGTH_MAX = 500;

const endedRunSchema = z.object({
  id: z.string(),
  routineName: z.string(),
  /** The routine's prompt at the time of the run. Missing in runs that older versions have stored. */
  prompt: z.string().optional(),
  status: z.enum(["completed", "failed", "cancelled"]),
  manual: z.boolean(),
  triggerSource: z.enum(["schedule", "manual", "webhook"]).optional(),
  at: z.number(),
  finishedAt: z.number().optional(),
  threadId: z.string().optional(),
  error: z.string().optional(),
});

/** Validates the stored history: ended runs by routine id, newest first. */
const historySchema = z.record(z.string(), z.array(endedRunSchema).readonly());

type EndedRun = z.infer<typeof endedRunSchema>;

/** Adds the ended runs in this list to the history. A run that it already contains keeps its prompt. */
export function storeEndedRuns(runs: readonly RoutineRun[]): void {
  const stored = readStored(HISTORY_KEY, historySchema, {});
  const history = { ...stored };
  for (const run of runs) {
    const known = history[run.routineId]?.find(({ id }) => id === run.id);
    const { data } = endedRunSchema.safeParse({
      ...run,
      prompt: known?.prompt ?? run.prompt.slice(0, PROMPT_LENGTH_MAX),
      at: run.scheduledFor,
      error: run.error?.slice(0, ERROR_LENGTH_MAX),
    });
    if (!data) continue;
    const others = (history[run.routineId] ?? []).filter(({ id }) => id !== run.id);
    history[run.routineId] = [data, ...others].toSorted((one, other) => other.at - one.at).slice(0, RUNS_PER_ROUTINE);
  }
  if (!isDeepEqual(history, stored)) writeStored(HISTORY_KEY, history);
}

/** Removes a deleted routine's history, because a later routine could get the same id. */
export function forgetEndedRuns(routineId: string): void {
  const { [routineId]: _, ...others } = readStored(HISTORY_KEY, historySchema, {});
  writeStored(HISTORY_KEY, others);
}

/** Returns the stored runs of these routines. */
export function readEndedRuns(routines: readonly Routine[]): readonly RoutineRun[] {
  const history = readStored(HISTORY_KEY, historySchema, {});
  return routines.flatMap((routine) => (history[routine.id] ?? []).map((run) => toRoutineRun(routine, run)));
}

function toRoutineRun(routine: Routine, { at, ...run }: EndedRun): RoutineRun {
  const { id: routineId, target, botId, runOn } = routine;
  const seenAt = runSeenAt(run.id);
  return {
    ...{ routineId, target, botId, runOn, scheduledFor: at, startedAt: at, createdAt: at },
    ...run,
    prompt: promptOfRun(routine, run),
    ...knownRunOutput(run.id),
    ...(seenAt && { seenAt }),
  };
}

function promptOfRun({ prompt }: Routine, { prompt: stored = prompt }: Pick<EndedRun, "prompt">): string {
  if (stored.length < PROMPT_LENGTH_MAX) return stored;
  return prompt.startsWith(stored) ? prompt : `${stored}…`;
}
