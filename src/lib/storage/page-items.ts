import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { requestResult, withStore } from "./database";

/**
 * Stores what bots' pages keep in `localStorage`, such as the entries of a to-do list. A sandboxed page has no storage
 * of its own, so without this, everything that the user has entered would be gone at the next load.
 */
const DATABASE = "orvanebot.page-items";
const STORE = "items";
/** In characters, like the limit of browsers. */
const MAX_LENGTH = 5_000_000;

export type PageItems = Readonly<Record<string, string>>;

export function readPageItems(key: string): Promise<PageItems | undefined> {
  return withStore(DATABASE, STORE, "readonly", (store) => requestResult<PageItems | undefined>(store.get(key))).catch(
    ignored("the page starts without items"),
  );
}

/** Stores the items that a page has sent. The page is not trusted, so anything but texts is dropped. */
export async function storePageItems(key: string, sent: unknown): Promise<void> {
  if (!isRecord(sent)) return;
  const items = Object.entries(sent).filter((item): item is [string, string] => typeof item[1] === "string");
  if (items.reduce((length, [name, text]) => length + name.length + text.length, 0) > MAX_LENGTH) return;
  await withStore(DATABASE, STORE, "readwrite", (store) =>
    requestResult(store.put(Object.fromEntries(items), key)),
  ).catch(ignored("the items last until the page loads again"));
}
