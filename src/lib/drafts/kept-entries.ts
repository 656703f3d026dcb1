import { z } from "zod";
import { answerOf, withStore } from "@/lib/storage/database";
import { readStored, writeStored } from "@/lib/storage/stored";

/**
 * Entries of objects in browser storage, each with a copy in a small database. Storage is read at once but holds little
 * and reaches the disk late, the database is the other way round. Of two unlike values the later one counts.
 */
const DATABASE = "orvanebot.drafts";
const STORE = "copies";
/** When each entry was last written to browser storage. */
const TIMES_KEY = "vym-draft-times";

/** That an entry is gone is remembered until browser storage has surely told its disk, too. */
const GONE_KEPT_MS = 24 * 60 * 60_000;

const entriesSchema = z.record(z.string(), z.unknown());
const copySchema = z.object({ at: z.number(), value: z.unknown() });

/** What browser storage would not take, by the name of the entry. */
const refused = new Map<string, unknown>();
/** Of those, the ones that the database does not have either, or not yet, with the time of their writing. */
const inPageOnly = new Map<string, number>();
let lastTime = 0;

/** Brings browser storage up to the database. To be awaited once, before anything is read. */
export async function restoreEntries(): Promise<void> {
  const times = readEntries(TIMES_KEY);
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    const [names, copies] = await Promise.all([answerOf(store.getAllKeys()), answerOf(store.getAll())]);
    for (const [index, name] of names.map(String).entries()) {
      const { at = 0, value } = copySchema.safeParse(copies[index]).data ?? {};
      if (at > Number(times[name] ?? 0)) storeEntry(name, value, at);
      else if (value === undefined && Date.now() - at > GONE_KEPT_MS) {
        store.delete(name);
        storeIn(TIMES_KEY, name, undefined);
      }
    }
  }).catch(() => {});
}

export function readEntry(key: string, id: string): unknown {
  const name = nameOf(key, id);
  return refused.has(name) ? refused.get(name) : readEntries(key)[id];
}

/** Keeps a value, or nothing. */
export function writeEntry(key: string, id: string, value: unknown): void {
  const name = nameOf(key, id);
  const at = Math.max(Date.now(), lastTime + 1);
  lastTime = at;
  const isStored = storeEntry(name, value, at);
  if (isStored || value === undefined) inPageOnly.delete(name);
  else inPageOnly.set(name, at);
  withStore(DATABASE, STORE, "readwrite", (store) => answerOf(store.put({ at, value }, name))).then(
    () => {
      if (inPageOnly.get(name) === at) inPageOnly.delete(name);
    },
    (problem) => {
      if (!isStored) console.warn("[orvane drafts] a draft is kept in this page only:", problem);
    },
  );
}

/** Whether everything that was written would outlive the page. */
export function areEntriesKept(): boolean {
  return inPageOnly.size === 0;
}

function storeEntry(name: string, value: unknown, at: number): boolean {
  const end = name.indexOf(" ");
  const isStored = storeIn(name.slice(0, end), name.slice(end + 1), value) && storeIn(TIMES_KEY, name, at);
  if (isStored) refused.delete(name);
  else refused.set(name, value);
  return isStored;
}

function storeIn(key: string, id: string, value: unknown): boolean {
  const { [id]: _, ...others } = readEntries(key);
  return writeStored(key, value === undefined ? others : { ...others, [id]: value });
}

function readEntries(key: string): Readonly<Record<string, unknown>> {
  return readStored(key, entriesSchema, {});
}

/** No key has a blank in it. */
function nameOf(key: string, id: string): string {
  return `${key} ${id}`;
}
