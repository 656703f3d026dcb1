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

const entriesSchema = z.record(z.string(), z.unknown());
const copySchema = z.object({ at: z.number(), value: z.unknown() });

/** What only the database has, by the name of the entry. */
const newerCopies = new Map<string, unknown>();
let lastTime = 0;

/** Looks for what browser storage has missed. To be awaited once, before anything is read. */
export async function readNewerCopies(): Promise<void> {
  const times = readEntries(TIMES_KEY);
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    const [names, copies] = await Promise.all([answerOf(store.getAllKeys()), answerOf(store.getAll())]);
    for (const [index, name] of names.entries()) {
      const copy = copySchema.safeParse(copies[index]).data;
      const storedAt = Number(times[String(name)] ?? 0);
      if (copy && copy.at > storedAt) newerCopies.set(String(name), copy.value);
      else if (!copy || copy.at < storedAt) store.delete(name);
    }
    const copied = new Set(names.map(String));
    writeStored(TIMES_KEY, Object.fromEntries(Object.entries(times).filter(([name]) => copied.has(name))));
  }).catch(() => {});
}

export function readEntry(key: string, id: string): unknown {
  const name = nameOf(key, id);
  return newerCopies.has(name) ? newerCopies.get(name) : readEntries(key)[id];
}

/** Keeps a value, or nothing. */
export function writeEntry(key: string, id: string, value: unknown): void {
  const name = nameOf(key, id);
  const at = Math.max(Date.now(), lastTime + 1);
  lastTime = at;
  newerCopies.delete(name);
  const isStored = storeEntry(key, id, value) && storeEntry(TIMES_KEY, name, at);
  withStore(DATABASE, STORE, "readwrite", async (store) => {
    // What is gone from storage for certain needs no word here.
    if (value === undefined && isStored) store.delete(name);
    else store.put({ at, value }, name);
  }).catch((problem) => {
    if (!isStored) console.warn("[orvane drafts] a draft is kept in this page only:", problem);
  });
}

function storeEntry(key: string, id: string, value: unknown): boolean {
  const { [id]: _, ...others } = readEntries(key);
  return writeStored(key, value === undefined ? others : { ...others, [id]: value });
}

function readEntries(key: string): Readonly<Record<string, unknown>> {
  return readStored(key, entriesSchema, {});
}

function nameOf(key: string, id: string): string {
  return `${key} ${id}`;
}
