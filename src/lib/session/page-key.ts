import { requestResult, withStore } from "@/lib/storage/database";

const DATABASE = "orvanebot.keys";
const STORE = "keys";
const KEY_NAME = "secrets";

let opening: Promise<CryptoKey> | undefined;

/** The key that encrypts secrets in this browser. It is generated once, stored in IndexedDB and not extractable. */
export function pageKey(): Promise<CryptoKey> {
  opening ??= readOrCreateKey().catch((error) => {
    opening = undefined;
    throw error;
  });
  return opening;
}

async function readOrCreateKey(): Promise<CryptoKey> {
  const stored = await withStore(DATABASE, STORE, "readonly", (keys) => requestResult(keys.get(KEY_NAME)));
  if (stored instanceof CryptoKey) return stored;
  const generated = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  // Two tabs can race here, so check again: both must use the key that was stored first.
  return withStore(DATABASE, STORE, "readwrite", async (keys) => {
    const first = await requestResult(keys.get(KEY_NAME));
    if (first instanceof CryptoKey) return first;
    await requestResult(keys.put(generated, KEY_NAME));
    return generated;
  });
}
