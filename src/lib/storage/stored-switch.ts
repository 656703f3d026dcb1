import { useSyncExternalStore } from "react";
import { createStoredChoice } from "./stored-choice";
import type { StoredKey } from "./stored-keys";

/** A boolean setting, persisted in localStorage and synchronised across windows. */
export interface StoredSwitch {
  isOn(): boolean;
  /** Stores the setting. If the write fails, the value lasts until the page closes. */
  set(on: boolean): void;
  watch(changed: () => void): () => void;
}

/** Creates a setting that is stored as "1" for on and "0" for off. Any other stored value means the default. */
export function createStoredSwitch(key: StoredKey, isOnByDefault: boolean): StoredSwitch {
  const { read, set, watch } = createStoredChoice(key, isOnByDefault ? ["1", "0"] : ["0", "1"]);
  return { isOn: () => read() === "1", set: (on) => set(on ? "1" : "0"), watch };
}

export function useStoredSwitch({ watch, isOn }: StoredSwitch): boolean {
  return useSyncExternalStore(watch, isOn);
}
