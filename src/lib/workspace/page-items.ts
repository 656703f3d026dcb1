import { ignored } from "@shared/errors/ignored";
import { requestResult, withStore } from "@/lib/storage/database";

/**
 * Stores what bots' pages keep in `localStorage`, such as the entries of a to-do list. A sandboxed page has no storage
 * of its own, so without this, everything that the user has entered would be gone at the next load.
 *
 * All pages on a thread's computer share their items, under the thread's id. Otherwise, a start page could not tell
 * that the user has signed in on the login page, and the two would send the user back and forth forever.
 */
const DATABASE = "orvanebot.page-items";
const STORE = "items";
/** In characters, like the limit of browsers. */
const MAX_LENGTH = 5_000_000;

/** By page key, when the user last used a page that has stored items. */
const lastUses = new Map<string, number>();

/** When a copy of a page was loaded, and when the user last used it (0 if never). */
interface PageTimes {
  readonly loadedAt: number;
  readonly usedAt: number;
}

/**
 * By page key, the changes whose write is still queued. Later changes join them: a game that saves with each frame
 * would otherwise queue writes faster than they finish, and all other pages wait for them before they load.
 */
const queuedChanges = new Map<string, Map<unknown, unknown>>();

type PageItems = Readonly<Record<string, string>>;

export async function readPageItems(pageKey: string): Promise<PageItems> {
  const items = await withStore(DATABASE, STORE, "readonly", (store) => itemsIn(store, pageKey)).catch(
    ignored("the page starts without items"),
  );
  return items ?? {};
}

/**
 * Stores the items that a page has changed. Those without a value are deleted. The page is not trusted.
 *
 * A page can be open twice, in its thread and in the computer panel. A copy can't store items if the user has used
 * another one since. Otherwise, it could overwrite what they entered there, for example by saving every second.
 */
export async function storePageItems(pageKey: string, changed: unknown, times: PageTimes): Promise<void> {
  const lastUse = lastUses.get(pageKey) ?? 0;
  if (!(changed instanceof Map) || Math.max(times.loadedAt, times.usedAt) < lastUse) return;
  lastUses.set(pageKey, Math.max(lastUse, times.usedAt));
  const queued = queuedChanges.get(pageKey);
  if (queued) {
    for (const [key, value] of changed) queued.set(key, value);
    return;
  }
  queuedChanges.set(pageKey, changed);
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    const stored = await itemsIn(store, pageKey);
    queuedChanges.delete(pageKey);
    const items = new Map<unknown, unknown>([...Object.entries(stored), ...changed]);
    const texts = [...items].filter((item): item is [string, string] => item.every((part) => typeof part === "string"));
    if (texts.flat().join("").length <= MAX_LENGTH) store.put(Object.fromEntries(texts), pageKey);
  }).catch(ignored("the items last until the page loads again"));
  if (queuedChanges.get(pageKey) === changed) queuedChanges.delete(pageKey); // The database could not be opened.
}

async function itemsIn(store: IDBObjectStore, pageKey: string): Promise<PageItems> {
  return (await requestResult<PageItems | undefined>(store.get(pageKey))) ?? {};
}
