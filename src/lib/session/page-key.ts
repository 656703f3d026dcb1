import { answerOf, withStore } from "@/lib/storage/database";

const DATABASE = "orvanebot.keys";
const STORE = "keys";
const KEY_NAME = "secrets";

let opening: Promise<CryptoKey> | undefined;

/**
 * The key that this browser encrypts secrets with. It is made once, kept in the indexed database and can be used, but
 * never read out, by this page alone.
 */
export function pageKey(): Promise<CryptoKey> {
  opening ??= readOrMakeKey().catch((problem) => {
    opening = undefined;
    throw problem;
  });
  return opening;
}

async function readOrMakeKey(): Promise<CryptoKey> {
  const kept = await withStore(DATABASE, STORE, "readonly", (keys) => answerOf(keys.get(KEY_NAME)));
  if (kept instanceof CryptoKey) return kept;
  const made = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  // Two tabs may come here at once: the first key that was added is the one both use.
  return withStore(DATABASE, STORE, "readwrite", async (keys) => {
    const first = await answerOf(keys.get(KEY_NAME));
    if (first instanceof CryptoKey) return first;
    await answerOf(keys.put(made, KEY_NAME));
    return made;
  });
}
