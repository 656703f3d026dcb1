/** Works with the one store of a small database of its own, and is done once everything written there is kept. */
export async function withStore<Value>(
  database: string,
  store: string,
  mode: "readonly" | "readwrite",
  work: (store: IDBObjectStore) => Promise<Value>,
): Promise<Value> {
  const opening = indexedDB.open(database, 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore(store);
  const opened = await answerOf(opening);
  try {
    const transaction = opened.transaction(store, mode);
    const [value] = await Promise.all([work(transaction.objectStore(store)), completed(transaction)]);
    return value;
  } finally {
    opened.close();
  }
}

export function answerOf<Value>(request: IDBRequest<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function completed(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
}
