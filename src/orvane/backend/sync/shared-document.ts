import { z } from "zod";

/**
 * What a person's devices share of one store, as the platform keeps it. Each entry carries the time of its last change,
 * and each deleted one that of its deletion, so that any two copies can be made one, whichever was written last.
 */
export interface SharedDocument {
  readonly entries: TimedEntries;
  readonly deleted: Times;
}

/** Times are milliseconds since 1970; 0 for what a device had before it first took part. */
export interface TimedEntry {
  readonly value: unknown;
  readonly updatedAt: number;
}

export type TimedEntries = Readonly<Record<string, TimedEntry>>;
export type Times = Readonly<Record<string, number>>;

export const timesSchema: z.ZodType<Times> = z.record(z.string(), z.number());
export const timedEntriesSchema: z.ZodType<TimedEntries> = z.record(
  z.string(),
  z.object({ value: z.unknown(), updatedAt: z.number() }),
);

/** The platform's copy, whose entries stand under a name of their store's. Fails when it is of another shape. */
export function readDocument(stored: unknown, collection: string): SharedDocument {
  const parts = z.record(z.string(), z.unknown()).parse(stored ?? {});
  return {
    entries: timedEntriesSchema.parse(parts[collection] ?? {}),
    deleted: timesSchema.parse(parts.deleted ?? {}),
  };
}

export function writeDocument({ entries, deleted }: SharedDocument, collection: string): object {
  return { [collection]: entries, deleted };
}
