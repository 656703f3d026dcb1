import type { ZodType } from "zod";

/** Validates a stored value. Returns undefined if it has the wrong shape. */
export type StoredReader<Value> = (value: unknown) => Value | undefined;

/** Reads a JSON value from localStorage. Returns the fallback if it is missing or invalid. */
export function readStored<Value>(
  key: string,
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

/** Returns false if storage is full or disabled. */
export function writeStored(key: string, value: unknown): boolean {
  return writeStoredText(key, JSON.stringify(value));
}

/** For keys that hold a plain string instead of JSON. */
export function readStoredText(key: string): string | undefined {
  try {
    return globalThis.localStorage.getItem(key) ?? undefined;
  } catch {
    return undefined;
  }
}

export function writeStoredText(key: string, text: string): boolean {
  try {
    globalThis.localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

export function removeStored(key: string): void {
  try {
    globalThis.localStorage.removeItem(key);
  } catch {
    // storage is disabled, so there is nothing to remove
  }
}
