import type { StoredKey } from "./stored-keys";

export interface KeyListeners {
  notify(): void;
  watch(changed: () => void): () => void;
}

/** Manages the listeners of one localStorage key. They are also called when another window changes the key. */
export function createKeyListeners(key: StoredKey): KeyListeners {
  const listeners = new Set<() => void>();

  function followOtherWindows({ key: changedKey }: StorageEvent): void {
    if (changedKey === null || changedKey === key) notifyListeners();
  }
  function notifyListeners(): void {
    for (const changed of [...listeners]) changed();
  }
  return {
    notify: notifyListeners,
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
