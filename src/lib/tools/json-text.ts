export type JsonRecord = Readonly<Record<string, unknown>>;

/** The value of a text that holds a JSON object or list; nothing for any other text, and for broken JSON. */
export function parseJsonText(text: string | undefined): unknown {
  if (!text || !/^\s*[[{]/.test(text)) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The same for an object alone; a list is none. */
export function jsonRecordOf(text: string | undefined): JsonRecord | undefined {
  const value = parseJsonText(text);
  return isJsonRecord(value) ? value : undefined;
}

export function isJsonRecord(value: unknown): value is JsonRecord {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** The value, when it is a text with something in it. */
export function textIn(value: unknown): string | undefined {
  return typeof value === "string" && value !== "" ? value : undefined;
}
