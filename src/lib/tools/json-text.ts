export type JsonRecord = Readonly<Record<string, unknown>>;

/** Parses a JSON object or array. Returns undefined for any other text, including invalid JSON. */
export function parseJsonText(text: string | undefined): unknown {
  if (!text || !/^\s*[[{]/.test(text)) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Like `parseJsonText`, but accepts only an object. */
export function jsonRecordOf(text: string | undefined): JsonRecord | undefined {
  const value = parseJsonText(text);
  return isJsonRecord(value) ? value : undefined;
}

export function isJsonRecord(value: unknown): value is JsonRecord {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** Returns the value if it is a non-empty string. */
export function textIn(value: unknown): string | undefined {
  return typeof value === "string" && value !== "" ? value : undefined;
}
