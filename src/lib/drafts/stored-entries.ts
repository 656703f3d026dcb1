import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult, withStore } from "@/lib/storage/database";
import { readStored, writeStored } from "@/lib/storage/stored";
import { isStoredKey, type StoredKey } from "@/lib/storage/stored-keys";

/**
 * Draft entries are written to both localStorage and IndexedDB. localStorage is synchronous, but small and flushed to
 * disk late; IndexedDB is the opposite. If the two differ, the newer value wins.
 */
const DATABASE = "orvanebot.drafts";
const STORE = "copies";
/** The localStorage key for the time at which each entry was last written there. */
const TIMES_KEY = "vym-draft-times";

/** The key for sent messages that may not exist anywhere else yet. */
export const OUTBOX_KEY = "vym-draft-outbox";

/** How long a deletion's tombstone stays in IndexedDB; by then localStorage has surely been flushed. */
const TOMBSTONE_TTL_MS = 24 * 60 * 60_000;

const entriesSchema = z.record(z.string(), z.unknown());
const copySchema = z.object({ at: z.number(), value: z.unknown() });

/** Values that localStorage rejected, by entry name. */
const rejected = new Map<string, unknown>();
/** The write times of entries that localStorage rejected and that are not in IndexedDB yet. */
const unpersisted = new Map<string, number>();
/** Writes to IndexedDB that have not started yet, by entry name. */
const queued = new Map<string, z.infer<typeof copySchema>>();
let lastTime = 0;

/**
 * Copies each entry's newer value to the other storage. Await it once before any read. IndexedDB is behind when a page
 * unloaded before its last write committed.
 */
export async function restoreEntries(): Promise<void> {
  const times = readEntries(TIMES_KEY);
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    const [names, copies] = await Promise.all([requestResult(store.getAllKeys()), requestResult(store.getAll())]);
    const copyByName = new Map(names.map((name, index) => [String(name), copySchema.safeParse(copies[index]).data]));
    for (const name of new Set([...copyByName.keys(), ...Object.keys(times)])) {
      const [key, id] = splitEntryName(name);
      if (!isStoredKey(key)) continue;
      const { at = 0, value } = copyByName.get(name) ?? {};
      const storedAt = Number(times[name] ?? 0);
      if (at > storedAt) writeEntryWithTime(key, id, value, at);
      else if (at < storedAt) store.put({ at: storedAt, value: readEntry(key, id) }, name);
      else if (value === undefined && Date.now() - at > TOMBSTONE_TTL_MS) {
        store.delete(name);
        writeLocalEntry(TIMES_KEY, name, undefined);
      }
    }
  }).catch(ignored("localStorage has the drafts too"));
}

export function readEntry(key: StoredKey, id: string): unknown {
  const name = entryNameOf(key, id);
  return rejected.has(name) ? rejected.get(name) : readEntries(key)[id];
}

/** Persists a value; undefined deletes the entry. */
export function writeEntry(key: StoredKey, id: string, value: unknown): void {
  const name = entryNameOf(key, id);
  const at = Math.max(Date.now(), lastTime + 1);
  lastTime = at;
  const isStored = writeEntryWithTime(key, id, value, at);
  if (isStored || value === undefined) unpersisted.delete(name);
  else unpersisted.set(name, at);
  if (queued.size === 0) queueMicrotask(writeQueuedEntries);
  queued.set(name, { at, value });
}

/**
 * Writes entries that changed together in one transaction. Otherwise a crash could keep the cleared text of a sent
 * message but not its outbox item.
 */
async function writeQueuedEntries(): Promise<void> {
  const copies = [...queued];
  queued.clear();
  const isSent = copies.some(([name]) => splitEntryName(name)[0] === OUTBOX_KEY);
  const putCopies = (store: IDBObjectStore) =>
    Promise.all(copies.map(([name, copy]) => requestResult(store.put(copy, name))));
  try {
    // Strict durability is too slow for text that is being typed, which is written several times a second.
    await withStore(DATABASE, STORE, "readwrite", putCopies, isSent ? "strict" : "default");
    for (const [name, { at }] of copies) if (unpersisted.get(name) === at) unpersisted.delete(name);
  } catch (error) {
    if (copies.some(([name]) => rejected.has(name))) {
      console.warn("[orvane drafts] could not persist a draft; it exists only in memory:", error);
    }
  }
}

/** Whether every write so far would survive closing the page. */
export function areEntriesPersisted(): boolean {
  return unpersisted.size === 0;
}

function writeEntryWithTime(key: StoredKey, id: string, value: unknown, at: number): boolean {
  const name = entryNameOf(key, id);
  const isStored = writeLocalEntry(key, id, value) && writeLocalEntry(TIMES_KEY, name, at);
  if (isStored) rejected.delete(name);
  else rejected.set(name, value);
  return isStored;
}

function writeLocalEntry(key: StoredKey, id: string, value: unknown): boolean {
  const { [id]: _, ...others } = readEntries(key);
  return writeStored(key, value === undefined ? others : { ...others, [id]: value });
}

export function readEntries(key: StoredKey): Readonly<Record<string, unknown>> {
  return readStored(key, entriesSchema, {});
}

/** The entry's name in IndexedDB. Keys contain no spaces, so the name can be split at its first space. */
function entryNameOf(key: StoredKey, id: string): string {
  return `${key} ${id}`;
}

function splitEntryName(name: string): [key: string, id: string] {
  const end = name.indexOf(" ");
  return [name.slice(0, end), name.slice(end + 1)];
}
