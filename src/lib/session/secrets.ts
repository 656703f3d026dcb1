import { desktopBridge } from "@/lib/bridge/bridge";
import { pageKey } from "./page-key";

const ENCRYPTED = "aes-gcm:";
const NONCE_BYTES = 12;

/**
 * Reads a named secret of this person: from the desktop window's encrypted store, or, in a plain browser, from browser
 * storage, where it lies encrypted. What cannot be read counts as absent.
 */
export async function readSecret(name: string): Promise<string | undefined> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) return (await store.getSecret(name)) ?? undefined;
    const kept = localStorage.getItem(storageKey(name));
    if (kept === null) return undefined;
    if (kept.startsWith(ENCRYPTED)) return await decrypt(kept.slice(ENCRYPTED.length));
    await writeSecret(name, kept);
    return kept;
  } catch {
    return undefined;
  }
}

/** Keeps a secret. Where it cannot be kept it is forgotten with the page: it is never written in clear text. */
export async function writeSecret(name: string, value: string): Promise<void> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) await store.setSecret(name, value);
    else localStorage.setItem(storageKey(name), ENCRYPTED + (await encrypt(value)));
  } catch {
    // storage that is full or switched off
  }
}

export async function deleteSecret(name: string): Promise<void> {
  try {
    const store = desktopBridge()?.orvane;
    if (store) await store.deleteSecret(name);
    else localStorage.removeItem(storageKey(name));
  } catch {
    // nothing is kept where storage is switched off
  }
}

function storageKey(name: string): string {
  return `orvanebot.${name}`;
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
