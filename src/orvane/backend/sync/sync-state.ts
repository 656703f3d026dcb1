import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import { type TimedEntries, type Times, timedEntriesSchema, timesSchema } from "./shared-document";
import type { Stamps } from "./stamps";

export const SYNC_STATE_KEY = "orvanebot.sync.v1";

/** What this device knows of its agreement with the platform about one store. */
export interface StoreState {
  /** The platform's version that was last read or written here; 0 for none. */
  readonly version: number;
  readonly stamps: Stamps;
  readonly deleted: Times;
  /** Entries of newer versions of the app, which this one only hands on. */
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

/** What storage would not take; it counts until the page reloads. */
let unsaved: z.infer<typeof stateSchema> | undefined;

/** Nothing before the device has taken part with the store. */
export function readStoreState(key: string): StoreState | undefined {
  return readState()[key];
}

export function writeStoreState(key: string, state: StoreState): void {
  const states = { ...readState(), [key]: state };
  unsaved = writeStored(SYNC_STATE_KEY, states) ? undefined : states;
}

function readState(): z.infer<typeof stateSchema> {
  return unsaved ?? readStored(SYNC_STATE_KEY, stateSchema, {});
}
