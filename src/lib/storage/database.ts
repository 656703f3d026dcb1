import { nameOfDatabase } from "./browser-owner";
import type { DatabaseName } from "./stored-keys";

/**
 * Runs `work` in a transaction on a single-store IndexedDB database. Resolves once the transaction has committed. With
 * "strict" durability, the data is then on disk and survives a power failure.
 */
export async function withStore<Value>(
  database: DatabaseName,
  store: string,
  mode: "readonly" | "readwrite",
  work: (store: IDBObjectStore) => Promise<Value>,
  durability: IDBTransactionDurability = "default",
): Promise<Value> {
  const opening = indexedDB.open(nameOfDatabase(database), 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore(store);
  const opened = await requestResult(opening);
  try {
    const transaction = opened.transaction(store, mode, { durability });
    const [value] = await Promise.all([work(transaction.objectStore(store)), waitForTransaction(transaction)]);
    return value;
  } finally {
    opened.close();
  }
}

export function requestResult<Value>(request: IDBRequest<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function waitForTransaction(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
}
