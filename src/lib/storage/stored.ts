import type { ZodType } from "zod";

/** Answers the value as its reader knows it, or undefined when it is something else. */
export type StoredReader<Value> = (value: unknown) => Value | undefined;

/** Reads a JSON value of browser storage. What is missing, unreadable or of another shape gives the fallback. */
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

/** Answers whether the value was kept; storage may be full or switched off. */
export function writeStored(key: string, value: unknown): boolean {
  return writeStoredText(key, JSON.stringify(value));
}

/** For keys that hold a bare word instead of JSON. */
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
    // nothing is kept where storage is switched off
  }
}
