import { useSyncExternalStore } from "react";
import { createKeyListeners } from "./key-listeners";
import { readStoredText, writeStoredText } from "./stored";
import type { StoredKey } from "./stored-keys";

/** A setting with a fixed set of values, persisted in localStorage and synchronised across windows. */
export interface StoredChoice<Choice extends string> {
  read(): Choice;
  /** Stores the choice. If the write fails, the choice lasts until the page closes. */
  set(choice: Choice): void;
  watch(changed: () => void): () => void;
}

/** Creates a setting from its allowed values. The first one is the default. */
export function createStoredChoice<Choice extends string>(
  key: StoredKey,
  choices: readonly [Choice, ...Choice[]],
): StoredChoice<Choice> {
  const { notify, watch } = createKeyListeners(key);
  let unsaved: Choice | undefined;

  return {
    read() {
      const stored = readStoredText(key);
      return unsaved ?? choices.find((choice) => choice === stored) ?? choices[0];
    },
    set(choice) {
      unsaved = writeStoredText(key, choice) ? undefined : choice;
      notify();
    },
    watch,
  };
}

export function useStoredChoice<Choice extends string>({ watch, read }: StoredChoice<Choice>): Choice {
  return useSyncExternalStore(watch, read);
}
