import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import type { RoutineRun } from "@/lib/records/routine";
import { readStored, writeStored } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";
import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfForbidden } from "../../platform/not-found";

/**
 * This page's knowledge about runs beyond the platform's trigger records. Only `startedHere` and `runThreads` survive a
 * reload.
 */

type EndStatus = "cancelled" | "completed" | "failed";

const STARTED_RUNS_KEY = "orvanebot.routineRunsStarted.v1";
const RUN_THREADS_KEY = "orvanebot.routineRunThreads.v1";
const STORED_RUNS_MAX = 500;
const threadsSchema = z.array(z.tuple([z.string(), z.string()]));

/** The thread ids of runs that the user started on this device, by run id. */
const startedHere = new Map(readStored(STARTED_RUNS_KEY, threadsSchema, []));
/** The thread ids of all runs that this device has seen, by run id. */
const runThreads = new Map(readStored(RUN_THREADS_KEY, threadsSchema, []));
const cancelled = new Set<string>();
const settled = new Map<string, EndStatus>();
/** When this page noticed that a run had ended. */
const endedAt = new Map<string, number>();

export function recordStartedRun(runId: string, threadId: string | undefined): void {
  startedHere.set(runId, threadId ?? "");
  storeThread(STARTED_RUNS_KEY, runId, threadId ?? "");
}

export function recordRunThread(runId: string, threadId: string): void {
  runThreads.set(runId, threadId);
  storeThread(RUN_THREADS_KEY, runId, threadId);
}

export function knownRunThread(runId: string): string | undefined {
  return runThreads.get(runId);
}

function storeThread(key: StoredKey, runId: string, threadId: string): void {
  const stored = new Map(readStored(key, threadsSchema, [])); // another window may have added runs
  stored.set(runId, threadId);
  writeStored(key, [...stored].slice(-STORED_RUNS_MAX));
}

export function recordCancelledRun(runId: string): void {
  cancelled.add(runId);
}

/**
 * The thread id of a run that was started on this device; empty if the platform did not report it. Undefined for other
 * runs.
 */
export function threadOfStartedRun(runId: string): string | undefined {
  return startedHere.get(runId);
}

/** A run's final status, if this page knows it before the platform reports it. */
export function knownFinalStatus(runId: string): EndStatus | undefined {
  return cancelled.has(runId) ? "cancelled" : settled.get(runId);
}

export function recordRunEnd(runId: string): void {
  if (!endedAt.has(runId)) endedAt.set(runId, Date.now());
}

export function runEndedAt(runId: string): number | undefined {
  return endedAt.get(runId);
}

const transcriptSchema = z.object({
  available: z.boolean(),
  reason: z.string().nullish().catch(null),
  messages: z
    .array(
      z.object({
        role: z.string().catch(""),
        created: z.string().nullish().catch(null),
        completed: z.unknown().optional(),
        error: z.unknown().optional(),
      }),
    )
    .catch([]),
});

/** How long a run whose thread only a colleague may read counts as running, because nothing shows when it ends. */
const PRIVATE_RUN_MS = 30 * 60_000;

/**
 * Checks a run's thread to determine whether the run has ended. The thread may contain answers from before the run and,
 * if `nextStartedAt` is given, those of the next run.
 */
export async function updateRunStatus(
  { id, botId, threadId, startedAt = 0 }: RoutineRun,
  nextStartedAt = Number.POSITIVE_INFINITY,
): Promise<void> {
  const limit = nextStartedAt < Number.POSITIVE_INFINITY ? 20 : 2;
  const path = `/projects/${botId}/sessions/${threadId}/transcript?limit=${limit}&chars=80`;
  const transcript = await cloudApi
    .get(path)
    .catch(undefinedIfForbidden)
    .catch(ignored("the run counts as running until the next check", {}));
  const isPrivate = transcript === undefined && Date.now() - startedAt > PRIVATE_RUN_MS;
  const status = isPrivate ? "completed" : runStatusFromSession(transcript, startedAt, nextStartedAt);
  if (status !== "running") settled.set(id, status);
}

function runStatusFromSession(transcript: unknown, startedAt: number, nextStartedAt: number): "running" | EndStatus {
  const { available, reason, messages = [] } = transcriptSchema.safeParse(transcript).data ?? {};
  if (available === false) {
    const state = /session is (\w+)/.exec(reason ?? "")?.[1];
    if (state === "failed") return "failed";
    return state === "stopped" || state === "completed" ? "completed" : "running";
  }
  const last = messages.findLast(({ created }) => !(Date.parse(created ?? "") >= nextStartedAt));
  if (last?.role !== "assistant" || !last.completed) return "running";
  if (Date.parse(last.created ?? "") < startedAt) return "running";
  return endStatusOf(last.error);
}

/** Returns how a run has ended, from the error of its last reply. */
export function endStatusOf(error: unknown): EndStatus {
  if (isRecord(error) && error.name === "MessageAbortedError") return "cancelled"; // Stop was pressed in the thread
  return error ? "failed" : "completed";
}
