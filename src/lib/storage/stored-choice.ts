import { useSyncExternalStore } from "react";
import { readStoredText, writeStoredText } from "./stored";

/** One of a few words that the person chose. It is kept on this device, and all its windows follow it. */
export interface StoredChoice<Choice extends string> {
  read(): Choice;
  /** Holds until the page ends where storage does not take it. */
  set(choice: Choice): void;
  watch(changed: () => void): () => void;
}

/** The first choice holds until another one is stored. */
export function createStoredChoice<Choice extends string>(
  key: string,
  choices: readonly [Choice, ...Choice[]],
): StoredChoice<Choice> {
  const listeners = new Set<() => void>();
  let unsaved: Choice | undefined;

  function followOtherWindows({ key: changedKey }: StorageEvent): void {
    if (changedKey === null || changedKey === key) tell();
  }
  function tell(): void {
    for (const changed of [...listeners]) changed();
  }

  return {
    read() {
      const stored = readStoredText(key);
      return unsaved ?? choices.find((choice) => choice === stored) ?? choices[0];
    },
    set(choice) {
      unsaved = writeStoredText(key, choice) ? undefined : choice;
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

export function useStoredChoice<Choice extends string>({ watch, read }: StoredChoice<Choice>): Choice {
  return useSyncExternalStore(watch, read);
}
