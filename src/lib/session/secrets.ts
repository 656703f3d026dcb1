import { decodeBase64, encodeBase64 } from "@shared/values/base64";
import { desktopBridge } from "@/lib/bridge/bridge";
import { requestResult, withStore } from "@/lib/storage/database";
import { pageKey } from "./page-key";

/** A store for encrypted secrets in a plain browser. */
export interface SecretStorage {
  readonly read: (name: string) => Promise<unknown>;
  readonly write: (name: string, text: string) => Promise<unknown>;
  readonly remove: (name: string) => Promise<unknown>;
}

/**
 * Stores secrets in localStorage, which keeps the entries of each user apart. A write can take a moment to appear in
 * another tab, and up to a minute to reach the disk.
 */
const browserStorage: SecretStorage = {
  read: async (name) => localStorage.getItem(storageKey(name)),
  write: async (name, text) => localStorage.setItem(storageKey(name), text),
  remove: async (name) => localStorage.removeItem(storageKey(name)),
};

/**
 * Stores secrets in IndexedDB, where a completed write is immediately visible to every tab. Neither a crash nor a power
 * failure undoes it, so a sign-in that was deleted stays deleted.
 */
export const sharedDatabase: SecretStorage = {
  async read(name) {
    const stored = await requestFromStore("readonly", (secrets) => secrets.get(name));
    const earlier = stored === undefined ? await browserStorage.read(name) : undefined;
    if (typeof earlier !== "string") return stored;
    // An earlier version stored access tokens in localStorage.
    await sharedDatabase.write(name, earlier);
    await browserStorage.remove(name);
    return earlier;
  },
  write: (name, text) => requestFromStore("readwrite", (secrets) => secrets.put(text, name)),
  async remove(name) {
    // Remove the entry in localStorage too: after a crash of the browser, it can exist again, although `read` has moved
    // it.
    await browserStorage.remove(name);
    await requestFromStore("readwrite", (secrets) => secrets.delete(name));
  },
};

/** Returns the error to show when a credential cannot be persisted. */
export function storageProblem(): string {
  return desktopBridge()?.orvane
    ? "Your sign-in can't be stored on this computer. Unlock its keyring and make sure that its disk is not full, then try again."
    : "This browser keeps no data for Orvane, so you would not stay signed in. Allow this page to store data, then try again.";
}

const ENCRYPTED = "aes-gcm:";
const NONCE_BYTES = 12;

/**
 * Reads a secret from the desktop shell's encrypted store or, in a plain browser, from `storage`. An unreadable secret
 * counts as missing.
 */
export async function readSecret(name: string, storage = browserStorage): Promise<string | undefined> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) return (await store.getSecret(name)) ?? undefined;
    const stored = await storage.read(name);
    if (typeof stored !== "string") return undefined;
    if (stored.startsWith(ENCRYPTED)) return await decrypt(stored.slice(ENCRYPTED.length));
    await writeSecret(name, stored, storage);
    return stored;
  } catch {
    // An unreadable secret counts as missing: the user signs in again.
    return undefined;
  }
}

/** Stores a secret and returns whether that succeeded. It never falls back to plain text. */
export async function writeSecret(name: string, value: string, storage = browserStorage): Promise<boolean> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) await store.setSecret(name, value);
    else await storage.write(name, ENCRYPTED + (await encrypt(value)));
    return true;
  } catch {
    return false;
  }
}

export async function deleteSecret(name: string, storage = browserStorage): Promise<void> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) await store.deleteSecret(name);
    else await storage.remove(name);
  } catch {
    // storage is disabled, so there is nothing to delete
  }
}

function storageKey(name: string): string {
  return `orvanebot.${name}`;
}

function requestFromStore(
  mode: "readonly" | "readwrite",
  request: (secrets: IDBObjectStore) => IDBRequest,
): Promise<unknown> {
  return withStore("orvanebot.secrets", "secrets", mode, (secrets) => requestResult(request(secrets)), "strict");
}

async function encrypt(text: string): Promise<string> {
  const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  const bytes = new TextEncoder().encode(text);
  const ciphertext = await crypto.subtle.encrypt({ name: "AES-GCM", iv: nonce }, await pageKey(), bytes);
  return encodeBase64(new Uint8Array([...nonce, ...new Uint8Array(ciphertext)]));
}

async function decrypt(text: string): Promise<string> {
  const bytes = decodeBase64(text);
  const nonce = bytes.subarray(0, NONCE_BYTES);
  const plaintext = await crypto.subtle.decrypt(
    { name: "AES-GCM", iv: nonce },
    await pageKey(),
    bytes.subarray(NONCE_BYTES),
  );
  return new TextDecoder().decode(plaintext);
}
