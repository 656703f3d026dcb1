import { useSyncExternalStore } from "react";
import { readStoredText, writeStoredText } from "./stored";

/** A boolean setting, persisted in localStorage and synchronised across windows. */
export interface StoredSwitch {
  isOn(): boolean;
  /** If the write fails, the value lasts until the page closes. */
  set(on: boolean): void;
  watch(changed: () => void): () => void;
}

/** Stores "1" for on and "0" for off. Any other stored value gives the default. */
export function createStoredSwitch(key: string, isOnByDefault: boolean): StoredSwitch {
  const listeners = new Set<() => void>();
  let chosen: boolean | undefined;

  function followOtherWindows({ key: changedKey }: StorageEvent): void {
    if (changedKey !== null && changedKey !== key) return;
    chosen = undefined;
    notify();
  }
  function notify(): void {
    for (const changed of [...listeners]) changed();
  }

  return {
    isOn: () => chosen ?? (readStoredText(key) === (isOnByDefault ? "0" : "1") ? !isOnByDefault : isOnByDefault),
    set(on) {
      chosen = on;
      writeStoredText(key, on ? "1" : "0");
      notify();
    },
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

export function useStoredSwitch({ watch, isOn }: StoredSwitch): boolean {
  return useSyncExternalStore(watch, isOn);
}
