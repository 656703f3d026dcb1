import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { cloudApi } from "../platform/cloud-api";
import { claimDevice } from "./device-owner";
import { mergeDocuments } from "./merge-documents";
import { readDocument, type SharedDocument, type TimedEntries, writeDocument } from "./shared-document";
import { isSameValue, stableJson } from "./stable-json";
import { type Stamps, settleStamps, stampClientState } from "./stamps";
import { readStoreState, SYNC_STATE_KEY, writeStoreState } from "./sync-state";
import type { Entries, SyncedStore } from "./synced-store";

/**
 * Keeps what a person's devices share the same on all of them. The platform holds one document for each store. A device
 * merges it with what it has itself, and writes the result on top of the version that it has read; when another device
 * was faster, it merges again. What fails is tried again later, ever more rarely.
 */
export interface ClientStateSync {
  /** Takes part for whoever is signed in, until the answer is called. */
  start(): () => void;
  /** Notes that the store has changed on this device, and saves that once it rests. */
  changed(store: SyncedStore): void;
  /** Saves at once what waits. Ends when that is done or has to be tried again later, and never fails. */
  flush(): Promise<void>;
  /** Takes over what other devices have changed. Answers false when that could not be found out; never fails. */
  pull(): Promise<boolean>;
}

const SAVE_AFTER_MS = 1500;
const PULL_EVERY_MS = 3 * 60 * 1000;
const LEAST_PULL_GAP_MS = 10_000;
const MOST_MERGES_OF_A_SAVE = 3;
const FIRST_PAUSE_MS = 30_000;
const LONGEST_PAUSE_MS = 15 * 60 * 1000;
const UNREADABLE_AGAIN_MS = 15_000;

const NO_PAUSE = { lengthMs: 0, endsAt: 0 };

const itemSchema = z.object({ value: z.unknown(), version: z.number() });
const answerSchema = z.object({ items: z.record(z.string(), itemSchema) });
const savedSchema = z.object({ version: z.number() });

export function createClientStateSync(stores: readonly SyncedStore[]): ClientStateSync {
  const saveTimers = new Map<SyncedStore, ReturnType<typeof setTimeout>>();
  let isOn = false;
  let owner: string | undefined;
  let pause = NO_PAUSE;
  let lastPullAt = Number.NEGATIVE_INFINITY;
  let pulling: Promise<boolean> | undefined;
  let lastStep: Promise<void> = Promise.resolve();

  /** Pulls and saves go one after the other. */
  function inTurn(step: () => Promise<void>): Promise<void> {
    lastStep = lastStep.then(step).catch((problem) => console.error("[orvane sync] failed:", problem));
    return lastStep;
  }

  /** Sees to it that what the device holds belongs to whoever is signed in, and answers whether it may be synced. */
  function isReady(): boolean {
    const userId = currentIdentity()?.userId;
    if (!isOn || !userId) return false;
    if (userId === owner) return true;
    owner = userId;
    if (claimDevice(userId, [SYNC_STATE_KEY, ...stores.map(({ storageKey }) => storageKey)])) {
      for (const store of stores) stamp(store);
    } else {
      turnOff("this device cannot remember whose settings it holds");
    }
    return isOn;
  }

  function pull(): Promise<boolean> {
    let isKnown = true;
    pulling ??= inTurn(async () => {
      pulling = undefined; // whoever asks from now on may know of something newer
      if (!isReady()) return;
      lastPullAt = Date.now();
      try {
        await mergeFromPlatform(stores);
        pause = NO_PAUSE;
      } catch (problem) {
        isKnown = false;
        noteFailure("pull", problem);
      }
    }).then(() => isKnown);
    return pulling;
  }

  function pullWhenDue(): void {
    const now = Date.now();
    if (now >= pause.endsAt && now - lastPullAt >= LEAST_PULL_GAP_MS) void pull();
  }

  function pullWhenSeen(): void {
    if (document.visibilityState === "visible") pullWhenDue();
  }

  async function mergeFromPlatform(wanted: readonly SyncedStore[]): Promise<void> {
    const { items } = answerSchema.parse(await cloudApi.get("/me/client-state"));
    for (const store of wanted) {
      try {
        merge(store, items[store.key]);
      } catch (problem) {
        console.warn(`[orvane sync] ${store.key}: could not merge Orvane's copy — left as is:`, problem);
      }
    }
  }

  function merge(store: SyncedStore, item: z.infer<typeof itemSchema> | undefined): void {
    const cloud = readDocument(item?.value, store.collection);
    const local = stamp(store);
    if (!local) return;
    const merged = mergeDocuments(cloud, local, store.mergeValues, Date.now());
    const [known, unknown] = splitEntries(merged.entries, store);
    const values = Object.fromEntries(known.map(([key, { value }]) => [key, value]));
    if (!isSameValue(values, local.values)) store.apply(values);
    const stamps = known.map(([key, { value, updatedAt }]) => [key, { hash: stableJson(value), updatedAt }] as const);
    writeStoreState(store.key, {
      version: item?.version ?? 0,
      stamps: settleStamps(Object.fromEntries(stamps), cloud),
      deleted: merged.deleted,
      unknown: Object.fromEntries(unknown),
    });
    if (!item || !isSameValue(merged, cloud)) scheduleSave(store, 0);
  }

  function scheduleSave(store: SyncedStore, delayMs: number): void {
    cancelSave(store);
    saveTimers.set(
      store,
      setTimeout(() => inTurn(() => save(store)), delayMs),
    );
  }

  function cancelSave(store: SyncedStore): void {
    clearTimeout(saveTimers.get(store));
    saveTimers.delete(store);
  }

  async function flush(): Promise<void> {
    for (const store of saveTimers.keys()) void inTurn(() => save(store));
    await lastStep;
  }

  async function save(store: SyncedStore, merges = 0): Promise<void> {
    cancelSave(store);
    if (!isReady()) return;
    const pauseLeftMs = pause.endsAt - Date.now();
    if (pauseLeftMs > 0) return scheduleSave(store, pauseLeftMs);
    const local = stamp(store);
    if (!local) return scheduleSave(store, UNREADABLE_AGAIN_MS);
    try {
      const { version } = await write(store, local);
      const state = readStoreState(store.key);
      if (state) writeStoreState(store.key, { ...state, version, stamps: settleStamps(state.stamps, local) });
      pause = NO_PAUSE;
    } catch (problem) {
      if (statusOf(problem) !== 409 || merges === MOST_MERGES_OF_A_SAVE) return saveLater(store, "save", problem);
      await mergeFromPlatform([store]).then(
        () => save(store, merges + 1),
        (reason: unknown) => saveLater(store, "merge", reason),
      );
    }
  }

  async function write(store: SyncedStore, local: SharedDocument): Promise<z.infer<typeof savedSchema>> {
    const value = writeDocument(local, store.collection);
    const base = readStoreState(store.key)?.version ?? 0;
    return savedSchema.parse(await cloudApi.put(`/me/client-state/${store.key}`, { value, base_version: base }));
  }

  function saveLater(store: SyncedStore, step: string, problem: unknown): void {
    noteFailure(`${store.key} ${step}`, problem);
    if (isOn && statusOf(problem) !== 401) scheduleSave(store, Math.max(FIRST_PAUSE_MS, pause.endsAt - Date.now()));
  }

  function noteFailure(operation: string, problem: unknown): void {
    const status = statusOf(problem);
    if (status === 401) return; // nobody is signed in: the next pull or change tries again
    if (status === 403) {
      turnOff(`${operation}: this sign-in may not use sync`);
      return;
    }
    const lengthMs = Math.min(Math.max(FIRST_PAUSE_MS, pause.lengthMs * 2), LONGEST_PAUSE_MS);
    pause = { lengthMs, endsAt: Date.now() + lengthMs };
    console.warn(`[orvane sync] ${operation} failed (retrying in ${lengthMs / 1000}s):`, problem);
  }

  function turnOff(reason: string): void {
    isOn = false;
    console.warn(`[orvane sync] ${reason} — off for this session`);
  }

  return {
    start() {
      isOn = true;
      isReady();
      void pull();
      const timer = setInterval(pullWhenDue, PULL_EVERY_MS);
      window.addEventListener("focus", pullWhenDue);
      document.addEventListener("visibilitychange", pullWhenSeen);
      return () => {
        isOn = false;
        clearInterval(timer);
        for (const store of saveTimers.keys()) cancelSave(store);
        window.removeEventListener("focus", pullWhenDue);
        document.removeEventListener("visibilitychange", pullWhenSeen);
      };
    },
    changed(store) {
      if (!isReady()) return;
      stamp(store); // now: by the time the platform can be reached, another device may have made a newer change
      scheduleSave(store, SAVE_AFTER_MS);
    },
    flush,
    pull,
  };
}

interface LocalDocument extends SharedDocument {
  readonly stamps: Stamps;
  /** What the store itself holds. */
  readonly values: Entries;
}

/** Notes when what has changed on this device did so, and answers its document. Nothing while the store is unreadable. */
function stamp(store: SyncedStore): LocalDocument | undefined {
  const values = store.read();
  if (!values) return undefined;
  const state = readStoreState(store.key);
  // What a device had before it first took part gives way to what the others agreed on.
  const timeOfNewEntries = state ? Date.now() : 0;
  const { version, unknown, ...known } = state ?? { version: 0, stamps: {}, deleted: {} };
  const { entries, stamps, deleted } = stampClientState(values, known, Date.now(), timeOfNewEntries);
  writeStoreState(store.key, { version, stamps, deleted, unknown });
  return { entries: { ...unknown, ...entries }, stamps, deleted, values };
}

type ListedEntries = readonly (readonly [string, TimedEntries[string]])[];

/** Those that this version of the app knows, and the others. */
function splitEntries(entries: TimedEntries, store: SyncedStore): readonly [ListedEntries, ListedEntries] {
  const all = Object.entries(entries);
  return [all.filter(([key]) => store.knows(key)), all.filter(([key]) => !store.knows(key))];
}

function statusOf(problem: unknown): number | undefined {
  return problem instanceof Error && "status" in problem ? Number(problem.status) : undefined;
}
