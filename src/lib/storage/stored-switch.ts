import { useSyncExternalStore } from "react";
import { readStoredText, writeStoredText } from "./stored";

/** A choice between on and off that is kept on this device, and that all its windows follow. */
export interface StoredSwitch {
  isOn(): boolean;
  /** Holds until the page ends where storage does not take it. */
  set(on: boolean): void;
  watch(changed: () => void): () => void;
}

/** Only the word for the other choice changes the first one: "1" turns on, "0" turns off. */
export function createStoredSwitch(key: string, isOnAtFirst: boolean): StoredSwitch {
  const listeners = new Set<() => void>();
  let chosen: boolean | undefined;

  function followOtherWindows({ key: changedKey }: StorageEvent): void {
    if (changedKey !== null && changedKey !== key) return;
    chosen = undefined;
    tell();
  }
  function tell(): void {
    for (const changed of [...listeners]) changed();
  }

  return {
    isOn: () => chosen ?? (readStoredText(key) === (isOnAtFirst ? "0" : "1") ? !isOnAtFirst : isOnAtFirst),
    set(on) {
      chosen = on;
      writeStoredText(key, on ? "1" : "0");
      tell();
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
