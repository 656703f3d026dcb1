import type { ZodType } from "zod";
import { nameOfKey } from "./browser-owner";
import { readText, removeText, writeText } from "./local-storage";
import type { StoredKey } from "./stored-keys";

/** Validates a stored value. Returns undefined if it has the wrong shape. */
export type StoredReader<Value> = (value: unknown) => Value | undefined;

/** Reads a JSON value from localStorage. Returns the fallback if it is missing or invalid. */
export function readStored<Value>(
  key: StoredKey,
  shape: ZodType<Value> | StoredReader<Value>,
  fallback: NoInfer<Value>,
): Value {
  const text = readStoredText(key);
  if (text === undefined) return fallback;
  try {
    const value: unknown = JSON.parse(text);
    const read = typeof shape === "function" ? shape(value) : shape.safeParse(value).data;
    return read ?? fallback;
  } catch {
    return fallback;
  }
}

/** Writes a value as JSON. Returns false if storage is full or disabled. */
export function writeStored(key: StoredKey, value: unknown): boolean {
  return writeStoredText(key, JSON.stringify(value));
}

/** Reads a key that holds a plain string instead of JSON. */
export function readStoredText(key: StoredKey): string | undefined {
  return readText(nameOfKey(key));
}

export function writeStoredText(key: StoredKey, text: string): boolean {
  return writeText(nameOfKey(key), text);
}

export function removeStored(key: StoredKey): void {
  removeText(nameOfKey(key));
}

/** The current user's part of localStorage, for code that expects a `Storage`. */
export const userStorage: Pick<Storage, "getItem" | "setItem" | "removeItem"> = {
  getItem: (key: StoredKey) => readStoredText(key) ?? null,
  setItem(key: StoredKey, text) {
    if (!writeStoredText(key, text)) throw new Error("The browser's storage is full");
  },
  removeItem: (key: StoredKey) => removeStored(key),
};
