import type { StoredKey } from "./stored-keys";

export interface KeyListeners {
  notify(): void;
  watch(changed: () => void): () => void;
}

/** The listeners of one localStorage key. A change in another window notifies them too. */
export function createKeyListeners(key: StoredKey): KeyListeners {
  const listeners = new Set<() => void>();

  function followOtherWindows({ key: changedKey }: StorageEvent): void {
    if (changedKey === null || changedKey === key) notify();
  }
  function notify(): void {
    for (const changed of [...listeners]) changed();
  }
  return {
    notify,
    watch(changed) {
      if (listeners.size === 0) globalThis.addEventListener("storage", followOtherWindows);
      listeners.add(changed);
      return () => {
        listeners.delete(changed);
        if (listeners.size === 0) globalThis.removeEventListener("storage", followOtherWindows);
      };
    },
  };
}
