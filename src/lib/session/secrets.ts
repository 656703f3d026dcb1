import { desktopBridge } from "@/lib/bridge/bridge";
import { answerOf, withStore } from "@/lib/storage/database";
import { pageKey } from "./page-key";

/** Where a plain browser keeps its secrets, each as an encrypted text. */
export interface SecretPlace {
  readonly read: (name: string) => Promise<unknown>;
  readonly write: (name: string, text: string) => Promise<unknown>;
  readonly remove: (name: string) => Promise<unknown>;
}

/** Browser storage may take a moment to show what another tab has written. */
const browserStorage: SecretPlace = {
  read: async (name) => localStorage.getItem(storageKey(name)),
  write: async (name, text) => localStorage.setItem(storageKey(name), text),
  remove: async (name) => localStorage.removeItem(storageKey(name)),
};

/** What one tab has written here, every other reads from then on. */
export const sharedDatabase: SecretPlace = {
  read: (name) => inDatabase("readonly", (secrets) => secrets.get(name)),
  write: (name, text) => inDatabase("readwrite", (secrets) => secrets.put(text, name)),
  remove: (name) => inDatabase("readwrite", (secrets) => secrets.delete(name)),
};

/** For a sign-in that would be gone with the page. */
export const NOTHING_KEPT =
  "This browser keeps no data for Orvane, so you would not stay signed in. Allow this page to store data, then try again.";

const ENCRYPTED = "aes-gcm:";
const NONCE_BYTES = 12;

/**
 * Reads a named secret of this person: from the desktop window's encrypted store, or, in a plain browser, from its
 * place there. What cannot be read counts as absent.
 */
export async function readSecret(name: string, place = browserStorage): Promise<string | undefined> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) return (await store.getSecret(name)) ?? undefined;
    const kept = await place.read(name);
    if (typeof kept !== "string") return undefined;
    if (kept.startsWith(ENCRYPTED)) return await decrypt(kept.slice(ENCRYPTED.length));
    await writeSecret(name, kept, place);
    return kept;
  } catch {
    return undefined;
  }
}

/** Keeps a secret, and answers whether it is kept. It is never written in clear text, even where nothing else works. */
export async function writeSecret(name: string, value: string, place = browserStorage): Promise<boolean> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) await store.setSecret(name, value);
    else await place.write(name, ENCRYPTED + (await encrypt(value)));
    return true;
  } catch {
    return false;
  }
}

export async function deleteSecret(name: string, place = browserStorage): Promise<void> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) await store.deleteSecret(name);
    else await place.remove(name);
  } catch {
    // nothing is kept where storage is switched off
  }
}

/** Calls back once another tab has changed a secret of browser storage, and the change can be read here. */
export function onSecretChange(name: string, changed: () => void): () => void {
  const listener = ({ key }: StorageEvent) => {
    if (key === storageKey(name)) changed();
  };
  window.addEventListener("storage", listener);
  return () => window.removeEventListener("storage", listener);
}

function storageKey(name: string): string {
  return `orvanebot.${name}`;
}

function inDatabase(mode: "readonly" | "readwrite", ask: (secrets: IDBObjectStore) => IDBRequest): Promise<unknown> {
  return withStore("orvanebot.secrets", "secrets", mode, (secrets) => answerOf(ask(secrets)));
}

async function encrypt(text: string): Promise<string> {
  const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  const bytes = new TextEncoder().encode(text);
  const hidden = await crypto.subtle.encrypt({ name: "AES-GCM", iv: nonce }, await pageKey(), bytes);
  return btoa(String.fromCharCode(...nonce, ...new Uint8Array(hidden)));
}

async function decrypt(text: string): Promise<string> {
  const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
  const nonce = bytes.subarray(0, NONCE_BYTES);
  const shown = await crypto.subtle.decrypt(
    { name: "AES-GCM", iv: nonce },
    await pageKey(),
    bytes.subarray(NONCE_BYTES),
  );
  return new TextDecoder().decode(shown);
}
