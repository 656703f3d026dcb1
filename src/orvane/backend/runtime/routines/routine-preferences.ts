import { z } from "zod";
import { DEFAULT_EVENT_MINUTES } from "@/lib/schedules/dates";
import { readStored, writeStored } from "@/lib/storage/stored";
import { createStoredValue } from "@/lib/storage/stored-value";

/** The storage key for routine durations. The platform has no field for them. */
const ROUTINE_PREFS_KEY = "orvanebot.routines.v1";
const SEEN_RUNS_KEY = "orvanebot.routineRunsSeen.v1";
const SEEN_RUNS_MAX = 500;

const durationsSchema = z.record(z.string(), z.object({ durationMinutes: z.number().optional().catch(undefined) }));
const seenSchema = z.array(z.tuple([z.string(), z.number()]).readonly()).readonly();
const seenRuns = createStoredValue(SEEN_RUNS_KEY, (value) => seenSchema.safeParse(value).data, []);

export function routineDuration(routineId: string): number {
  return readStored(ROUTINE_PREFS_KEY, durationsSchema, {})[routineId]?.durationMinutes ?? DEFAULT_EVENT_MINUTES;
}

/** Stores a routine's duration in minutes. Ignores invalid values and those below 1. */
export function saveRoutineDuration(routineId: string, minutes: unknown): void {
  if (typeof minutes !== "number" || !Number.isFinite(minutes) || minutes < 1) return;
  const stored = readStored(ROUTINE_PREFS_KEY, durationsSchema, {});
  writeStored(ROUTINE_PREFS_KEY, { ...stored, [routineId]: { durationMinutes: Math.round(minutes) } });
}

export function forgetRoutineDuration(routineId: string): void {
  const { [routineId]: _, ...others } = readStored(ROUTINE_PREFS_KEY, durationsSchema, {});
  writeStored(ROUTINE_PREFS_KEY, others);
}

/** When the user saw that the run had failed; undefined if they have not. */
export function runSeenAt(runId: string): number | undefined {
  return seenRuns.read().find(([id]) => id === runId)?.[1];
}

export function saveRunSeen(runId: string, seenAt = Date.now()): void {
  const others = seenRuns.read().filter(([id]) => id !== runId);
  seenRuns.set([...others, [runId, seenAt] as const].slice(-SEEN_RUNS_MAX));
}
