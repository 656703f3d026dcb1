import { isRecord } from "@shared/values/is-record";
import { tryParseJson } from "@shared/values/try-parse-json";

export type JsonRecord = Readonly<Record<string, unknown>>;

/** Parses a JSON object or array. Returns undefined for any other text, including invalid JSON. */
export function parseJsonText(text: string | undefined): unknown {
  if (!text || !/^\s*[[{]/.test(text)) return undefined;
  return tryParseJson(text);
}

/** Like `parseJsonText`, but accepts only an object. */
export function jsonRecordOf(text: string | undefined): JsonRecord | undefined {
  const value = parseJsonText(text);
  return isRecord(value) ? value : undefined;
}

/** Returns the value if it is a non-empty string. */
export function textOrUndefined(value: unknown): string | undefined {
  return typeof value === "string" && value !== "" ? value : undefined;
}
