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
  const database = await openDatabase();
  try {
    const kept = await answerOf(keys(database, "readonly").get(KEY_NAME));
    if (kept instanceof CryptoKey) return kept;
    const made = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
    // Two tabs may come here at once: the first key that was added is the one both use.
    const store = keys(database, "readwrite");
    const first = await answerOf(store.get(KEY_NAME));
    if (first instanceof CryptoKey) return first;
    await answerOf(store.put(made, KEY_NAME));
    return made;
  } finally {
    database.close();
  }
}

function keys(database: IDBDatabase, mode: IDBTransactionMode): IDBObjectStore {
  return database.transaction(STORE, mode).objectStore(STORE);
}

function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open(DATABASE, 1);
  request.onupgradeneeded = () => request.result.createObjectStore(STORE);
  return answerOf(request);
}

function answerOf<Value>(request: IDBRequest<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
