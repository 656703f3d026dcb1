import { vi } from "vitest";

/**
 * Makes localStorage reject writes, or only those for which `isRejected` returns true. Returns the function that ends
 * this. A spy on `Storage.prototype` would have no effect, because happy-dom binds each method at its first use.
 */
export function fillLocalStorage(isRejected: (name: string, text: string) => boolean = () => true): () => void {
  const storage = localStorage;
  const setItem = (name: string, text: string) => {
    if (isRejected(name, text)) throw new DOMException("full", "QuotaExceededError");
    storage.setItem(name, text);
  };
  const get = (_: Storage, name: string) => (name === "setItem" ? setItem : Reflect.get(storage, name));
  vi.stubGlobal("localStorage", new Proxy(storage, { get }));
  return () => void vi.stubGlobal("localStorage", storage);
}
