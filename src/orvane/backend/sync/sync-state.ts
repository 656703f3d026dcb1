import { z } from "zod";
import { readStored, readStoredText, writeStoredText } from "@/lib/storage/stored";
import { type TimedEntries, type Times, timedEntriesSchema, timesSchema } from "./shared-document";
import { digestOf, type Stamp, type Stamps } from "./stamps";

const SYNC_STATE_KEY = "orvanebot.sync.v1";

/**
 * Up to this length in characters, the state is stored with the stamps' whole values if localStorage has room for them.
 * Otherwise, digests replace long values: with many group chats, there is no room for a second copy of them.
 */
const MAX_LENGTH_WITH_VALUES = 1_000_000;

/** This device's sync metadata for one store. */
export interface StoreState {
  /** The document version last read from or written to the platform; 0 for none. */
  readonly version: number;
  readonly stamps: Stamps;
  readonly deleted: Times;
  /** Entries written by newer app versions. This version passes them through unchanged. */
  readonly unknown?: TimedEntries;
}

type StoreStates = Readonly<Record<string, StoreState>>;

/** The stored form of a stamp. `hash` is its `json`. To save space, `base` is absent if it equals `hash`. */
const stampSchema = z
  .object({
    hash: z.string(),
    updatedAt: z.number(),
    base: z.string().optional().catch(undefined),
    touched: z.array(z.string()).optional().catch(undefined),
  })
  .transform(
    ({ hash, updatedAt, base = hash, touched = [] }): Stamp => ({
      json: hash,
      updatedAt,
      baseJson: base,
      changedKeys: touched,
    }),
  );

function toStoredStamp({ json, updatedAt, baseJson, changedKeys }: Stamp): z.input<typeof stampSchema> {
  return {
    hash: json,
    updatedAt,
    ...(baseJson !== json && { base: baseJson }),
    ...(changedKeys.length > 0 && { touched: [...changedKeys] }),
  };
}

const stateSchema: z.ZodType<StoreStates> = z.record(
  z.string(),
  z.object({
    version: z.number().catch(0),
    stamps: z.record(z.string(), stampSchema),
    deleted: timesSchema.catch({}),
    unknown: timedEntriesSchema.optional().catch(undefined),
  }),
);

/** The states that could not be stored, by store key. They last until the page reloads. */
let unsaved: StoreStates = {};

/** The last parsed state, cached because it is large and each change reads it several times. */
let parsed: { readonly text: string | undefined; readonly states: StoreStates } = { text: undefined, states: {} };

/** Reads the sync metadata of a store. Undefined if this device has never synced it. */
export function readStoreState(key: string): StoreState | undefined {
  return unsaved[key] ?? readStates()[key];
}

/**
 * Writes the sync metadata of a store. If the store's own data could not be stored, pass false for `isStoreSaved`: the
 * metadata then stays in memory, too. Otherwise, the data that a reload loses would count as deleted by the user.
 */
export function writeStoreState(key: string, state: StoreState, isStoreSaved: boolean): void {
  const { [key]: _, ...others } = unsaved;
  unsaved = isStoreSaved && writeStates({ ...readStates(), [key]: state }) ? others : { ...others, [key]: state };
}

function writeStates(states: StoreStates): boolean {
  const toDigestStamp = (stamp: Stamp) => ({ ...toStoredStamp(stamp), hash: digestOf(stamp.json) });
  const whole = serializeStates(states, toStoredStamp);
  const isSaved =
    (whole.length <= MAX_LENGTH_WITH_VALUES && writeStoredText(SYNC_STATE_KEY, whole)) ||
    writeStoredText(SYNC_STATE_KEY, serializeStates(states, toDigestStamp));
  // Cache `states` itself: the stored text may have digests in place of long values.
  if (isSaved) parsed = { text: readStoredText(SYNC_STATE_KEY), states };
  return isSaved;
}

function serializeStates(states: StoreStates, toStored: typeof toStoredStamp): string {
  return JSON.stringify(mapValues(states, ({ stamps, ...rest }) => ({ ...rest, stamps: mapValues(stamps, toStored) })));
}

function readStates(): StoreStates {
  const text = readStoredText(SYNC_STATE_KEY);
  if (text !== parsed.text) parsed = { text, states: readStored(SYNC_STATE_KEY, stateSchema, {}) };
  return parsed.states;
}

function mapValues<From, To>(record: Readonly<Record<string, From>>, change: (value: From) => To): Record<string, To> {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]));
}
