import { z } from "zod";

/**
 * One store's synced document, as held by the platform. Entries carry their last change time and deletions their
 * deletion time, so that any two copies can be merged regardless of write order.
 */
export interface SharedDocument {
  readonly entries: TimedEntries;
  readonly deleted: Times;
}

/** `updatedAt` is in milliseconds since the epoch; 0 for an entry that predates the device's first sync. */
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

/** Parses the platform's document, whose entries are under the `collection` key. Throws if it is malformed. */
export function parseDocument(stored: unknown, collection: string): SharedDocument {
  const parts = z.record(z.string(), z.unknown()).parse(stored ?? {});
  return {
    entries: timedEntriesSchema.parse(parts[collection] ?? {}),
    deleted: timesSchema.parse(parts.deleted ?? {}),
  };
}

export function serializeDocument({ entries, deleted }: SharedDocument, collection: string): object {
  return { [collection]: entries, deleted };
}
