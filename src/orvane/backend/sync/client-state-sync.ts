import { statusOf } from "@shared/errors/status";
import { isDeepEqual } from "@shared/values/deep-equal";
import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { claimBrowserForUser } from "@/lib/storage/browser-owner";
import { cloudApi } from "../platform/cloud-api";
import { mergeDocuments } from "./merge-documents";
import { parseDocument, type SharedDocument, serializeDocument, type TimedEntries } from "./shared-document";
import { stableJson } from "./stable-json";
import { rebaseStamps, type Stamps, stampClientState } from "./stamps";
import { readStoreState, writeStoreState } from "./sync-state";
import type { Entries, SyncedStore } from "./synced-store";

/**
 * Syncs stores across a user's devices. The platform holds one versioned document per store. A device merges it with
 * its local state and writes the result against the version it read; on a conflict it merges again. Failures are
 * retried with exponential backoff.
 */
export interface ClientStateSync {
  /** Starts syncing for the signed-in user. Returns a function that stops it. */
  start(): () => void;
  /** Records a local change to the store and schedules a debounced save. */
  markSyncedStoreChanged(store: SyncedStore): void;
  /** Runs pending saves now. Resolves once each has succeeded or been rescheduled; never rejects. */
  flush(): Promise<void>;
  /** Merges in the changes of other devices. Resolves to false if the fetch failed; never rejects. */
  pull(): Promise<boolean>;
}

const SAVE_AFTER_MS = 1500;
const PULL_EVERY_MS = 3 * 60 * 1000;
const MIN_PULL_GAP_MS = 10_000;
const MAX_CONFLICT_RETRIES = 3;
const INITIAL_BACKOFF_MS = 30_000;
const MAX_BACKOFF_MS = 15 * 60 * 1000;
const UNREADABLE_RETRY_MS = 15_000;

const NO_BACKOFF = { lengthMs: 0, endsAt: 0 };

const itemSchema = z.object({ value: z.unknown(), version: z.number() });
const responseSchema = z.object({ items: z.record(z.string(), itemSchema) });
const savedSchema = z.object({ version: z.number() });

export function createClientStateSync(stores: readonly SyncedStore[]): ClientStateSync {
  const saveTimers = new Map<SyncedStore, ReturnType<typeof setTimeout>>();
  let isOn = false;
  let owner: string | undefined;
  let backoff = NO_BACKOFF;
  let lastPullAt = Number.NEGATIVE_INFINITY;
  let pulling: Promise<boolean> | undefined;
  let lastStep: Promise<void> = Promise.resolve();

  /** Queues a step, so that pulls and saves never overlap. */
  function enqueue(step: () => Promise<void>): Promise<void> {
    lastStep = lastStep.then(step).catch((error) => console.error("[orvane sync] failed:", error));
    return lastStep;
  }

  /** Switches local storage to the signed-in user if needed, and returns whether syncing is allowed. */
  function claimStorageForUser(): boolean {
    const userId = currentIdentity()?.userId;
    if (!isOn || !userId) return false;
    if (userId === owner) return true;
    owner = userId;
    if (claimBrowserForUser(userId)) {
      for (const store of stores) stampLocalChanges(store);
    } else {
      disableSync("could not store which user owns the local settings");
    }
    return isOn;
  }

  function pull(): Promise<boolean> {
    let isKnown = true;
    pulling ??= enqueue(async () => {
      pulling = undefined; // later callers need a new pull, since this one may miss their changes
      if (!claimStorageForUser()) return;
      lastPullAt = Date.now();
      try {
        await pullAndMergeClientState(stores);
        backoff = NO_BACKOFF;
      } catch (error) {
        isKnown = false;
        noteSyncFailure("pull", error);
      }
    }).then(() => isKnown);
    return pulling;
  }

  function pullWhenDue(): void {
    const now = Date.now();
    if (now >= backoff.endsAt && now - lastPullAt >= MIN_PULL_GAP_MS) void pull();
  }

  function pullWhenVisible(): void {
    if (document.visibilityState === "visible") pullWhenDue();
  }

  /** Syncs at once: after a long time offline, the backoff would delay it by up to 15 minutes. */
  function syncWhenOnline(): void {
    backoff = NO_BACKOFF;
    void pull();
  }

  async function pullAndMergeClientState(wanted: readonly SyncedStore[]): Promise<void> {
    const { items } = responseSchema.parse(await cloudApi.get("/me/client-state"));
    for (const store of wanted) {
      try {
        mergeCloudItem(store, items[store.key]);
      } catch (error) {
        console.warn(`[orvane sync] ${store.key}: could not merge Orvane's copy — left as is:`, error);
      }
    }
  }

  function mergeCloudItem(store: SyncedStore, item: z.infer<typeof itemSchema> | undefined): void {
    const cloud = parseDocument(item?.value, store.collection);
    const local = stampLocalChanges(store);
    if (!local) return;
    const merged = mergeDocuments(cloud, local, store.mergeValues, Date.now());
    const [known, unknown] = splitEntries(merged.entries, store);
    const values = Object.fromEntries(known.map(([key, { value }]) => [key, value]));
    if (!isDeepEqual(values, local.values)) store.apply(values);
    const stamps = known.map(([key, { value, updatedAt }]) => [key, { json: stableJson(value), updatedAt }] as const);
    const state = {
      version: item?.version ?? 0,
      stamps: rebaseStamps(Object.fromEntries(stamps), cloud),
      deleted: merged.deleted,
      unknown: Object.fromEntries(unknown),
    };
    writeStoreState(store.key, state, store.isSaved());
    if (!item || !isDeepEqual(merged, cloud)) scheduleClientStateSave(store, 0);
  }

  function scheduleClientStateSave(store: SyncedStore, delayMs: number): void {
    cancelSave(store);
    saveTimers.set(
      store,
      setTimeout(() => enqueue(() => saveClientState(store)), delayMs),
    );
  }

  function cancelSave(store: SyncedStore): void {
    clearTimeout(saveTimers.get(store));
    saveTimers.delete(store);
  }

  async function flush(): Promise<void> {
    for (const store of saveTimers.keys()) void enqueue(() => saveClientState(store));
    await lastStep;
  }

  async function saveClientState(store: SyncedStore, merges = 0): Promise<void> {
    cancelSave(store);
    if (!claimStorageForUser()) return;
    const backoffLeftMs = backoff.endsAt - Date.now();
    if (backoffLeftMs > 0) return scheduleClientStateSave(store, backoffLeftMs);
    const local = stampLocalChanges(store);
    if (!local) return scheduleClientStateSave(store, UNREADABLE_RETRY_MS);
    try {
      const { version } = await putDocument(store, local);
      const state = readStoreState(store.key);
      if (state) {
        const stamps = rebaseStamps(state.stamps, local);
        writeStoreState(store.key, { ...state, version, stamps }, store.isSaved());
      }
      backoff = NO_BACKOFF;
    } catch (error) {
      if (statusOf(error) !== 409 || merges === MAX_CONFLICT_RETRIES) return retrySaveLater(store, "save", error);
      await pullAndMergeClientState([store]).then(
        () => saveClientState(store, merges + 1),
        (reason: unknown) => retrySaveLater(store, "merge", reason),
      );
    }
  }

  async function putDocument(store: SyncedStore, local: SharedDocument): Promise<z.infer<typeof savedSchema>> {
    const value = serializeDocument(local, store.collection);
    const base = readStoreState(store.key)?.version ?? 0;
    return savedSchema.parse(await cloudApi.put(`/me/client-state/${store.key}`, { value, base_version: base }));
  }

  function retrySaveLater(store: SyncedStore, step: string, error: unknown): void {
    noteSyncFailure(`${store.key} ${step}`, error);
    if (isOn && statusOf(error) !== 401)
      scheduleClientStateSave(store, Math.max(INITIAL_BACKOFF_MS, backoff.endsAt - Date.now()));
  }

  function noteSyncFailure(operation: string, error: unknown): void {
    const status = statusOf(error);
    if (status === 401) return; // signed out: the next pull or change retries
    if (status === 403) {
      disableSync(`${operation}: this sign-in may not use sync`);
      return;
    }
    const lengthMs = Math.min(Math.max(INITIAL_BACKOFF_MS, backoff.lengthMs * 2), MAX_BACKOFF_MS);
    backoff = { lengthMs, endsAt: Date.now() + lengthMs };
    console.warn(`[orvane sync] ${operation} failed (retrying in ${lengthMs / 1000}s):`, error);
  }

  function disableSync(reason: string): void {
    isOn = false;
    console.warn(`[orvane sync] ${reason} — off for this session`);
  }

  return {
    start() {
      isOn = true;
      claimStorageForUser();
      void pull();
      const timer = setInterval(pullWhenDue, PULL_EVERY_MS);
      window.addEventListener("focus", pullWhenDue);
      window.addEventListener("online", syncWhenOnline);
      document.addEventListener("visibilitychange", pullWhenVisible);
      return () => {
        isOn = false;
        clearInterval(timer);
        for (const store of saveTimers.keys()) cancelSave(store);
        window.removeEventListener("focus", pullWhenDue);
        window.removeEventListener("online", syncWhenOnline);
        document.removeEventListener("visibilitychange", pullWhenVisible);
      };
    },
    markSyncedStoreChanged(store) {
      if (!claimStorageForUser()) return;
      stampLocalChanges(store); // Timestamp it now: another device may make a newer change before this one is saved.
      scheduleClientStateSave(store, SAVE_AFTER_MS);
    },
    flush,
    pull,
  };
}

interface LocalDocument extends SharedDocument {
  readonly stamps: Stamps;
  /** The store's current values, without timestamps or unknown entries. */
  readonly values: Entries;
}

/** Timestamps the store's local changes and returns its document; undefined while the store is unreadable. */
function stampLocalChanges(store: SyncedStore): LocalDocument | undefined {
  const values = store.read();
  if (!values) return undefined;
  const state = readStoreState(store.key);
  // Entries that predate this device's first sync get time 0, so that synced values win over them.
  const timeOfNewEntries = state ? Date.now() : 0;
  const { version, unknown, ...known } = state ?? { version: 0, stamps: {}, deleted: {} };
  const before = store.takeLoss() ? { ...known, stamps: withoutMissingEntries(known.stamps, values) } : known;
  const { entries, stamps, deleted } = stampClientState(values, before, Date.now(), timeOfNewEntries);
  writeStoreState(store.key, { version, stamps, deleted, unknown }, store.isSaved());
  return { entries: { ...unknown, ...entries }, stamps, deleted, values };
}

/** Removes the stamps of missing entries, which would otherwise count as deleted. */
function withoutMissingEntries(stamps: Stamps, values: Entries): Stamps {
  return Object.fromEntries(Object.entries(stamps).filter(([key]) => Object.hasOwn(values, key)));
}

type ListedEntries = readonly (readonly [string, TimedEntries[string]])[];

/** Splits entries into those that this app version knows and those that it does not. */
function splitEntries(entries: TimedEntries, store: SyncedStore): readonly [ListedEntries, ListedEntries] {
  const all = Object.entries(entries);
  const isKnown = ([key, { value }]: ListedEntries[number]) => store.knows(key, value);
  return [all.filter(isKnown), all.filter((entry) => !isKnown(entry))];
}
