import { z } from "zod";
import { readStored, readStoredText, writeStored } from "@/lib/storage/stored";
import { type TimedEntries, type Times, timedEntriesSchema, timesSchema } from "./shared-document";
import type { Stamps } from "./stamps";

const SYNC_STATE_KEY = "orvanebot.sync.v1";

/** This device's sync metadata for one store. */
export interface StoreState {
  /** The document version last read from or written to the platform; 0 for none. */
  readonly version: number;
  readonly stamps: Stamps;
  readonly deleted: Times;
  /** Entries written by newer app versions. This version passes them through unchanged. */
  readonly unknown?: TimedEntries;
}

const stateSchema: z.ZodType<Readonly<Record<string, StoreState>>> = z.record(
  z.string(),
  z.object({
    version: z.number().catch(0),
    stamps: z.record(
      z.string(),
      z.object({
        hash: z.string(),
        updatedAt: z.number(),
        base: z.string().optional().catch(undefined),
        touched: z.array(z.string()).optional().catch(undefined),
      }),
    ),
    deleted: timesSchema.catch({}),
    unknown: timedEntriesSchema.optional().catch(undefined),
  }),
);

/** In-memory fallback after a failed write to storage; lasts until the page reloads. */
let unsaved: z.infer<typeof stateSchema> | undefined;

/** The last parsed state, cached because it is large and each change reads it several times. */
let parsed: { readonly text: string | undefined; readonly state: z.infer<typeof stateSchema> } = {
  text: undefined,
  state: {},
};

/** Reads the sync metadata of a store. Undefined if this device has never synced it. */
export function readStoreState(key: string): StoreState | undefined {
  return readState()[key];
}

export function writeStoreState(key: string, state: StoreState): void {
  const states = { ...readState(), [key]: state };
  unsaved = writeStored(SYNC_STATE_KEY, states) ? undefined : states;
}

function readState(): z.infer<typeof stateSchema> {
  if (unsaved) return unsaved;
  const text = readStoredText(SYNC_STATE_KEY);
  if (text !== parsed.text) parsed = { text, state: readStored(SYNC_STATE_KEY, stateSchema, {}) };
  return parsed.state;
}
