import { useSyncExternalStore } from "react";
import { createKeyListeners } from "./key-listeners";
import { readStored, readStoredText, type StoredReader, writeStored } from "./stored";
import type { StoredKey } from "./stored-keys";

/** A JSON value in localStorage, synchronised across windows. It keeps its object identity until it changes. */
export interface StoredValue<Value> {
  read(): Value;
  /** Stores the value. If the write fails, the value lasts until the page closes. */
  set(value: Value): void;
  watch(changed: () => void): () => void;
}

export function createStoredValue<Value>(
  key: StoredKey,
  parse: StoredReader<Value>,
  fallback: NoInfer<Value>,
): StoredValue<Value> {
  const { notify, watch } = createKeyListeners(key);
  let parsed: { readonly text: string | undefined; readonly value: Value } | undefined;
  let unsaved: { readonly value: Value } | undefined;

  return {
    read() {
      if (unsaved) return unsaved.value;
      const text = readStoredText(key);
      if (!parsed || parsed.text !== text) parsed = { text, value: readStored(key, parse, fallback) };
      return parsed.value;
    },
    set(value) {
      unsaved = writeStored(key, value) ? undefined : { value };
      notify();
    },
    watch,
  };
}

export function useStoredValue<Value>({ watch, read }: StoredValue<Value>): Value {
  return useSyncExternalStore(watch, read);
}

/** Parses a stored list of strings, dropping all other items. */
export function parseStrings(value: unknown): readonly string[] | undefined {
  return Array.isArray(value) ? value.filter((item) => typeof item === "string") : undefined;
}
