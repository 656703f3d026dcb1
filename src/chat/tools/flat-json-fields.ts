import { jsonRecordOf } from "@/lib/tools/json-text";

const MAX_FIELDS = 8;

/** The entries of a small JSON object, as strings. Returns undefined for any other text. */
export function flatJsonFields(text: string): readonly (readonly [string, string])[] | undefined {
  const fields = Object.entries(jsonRecordOf(text) ?? {});
  if (fields.length === 0 || fields.length > MAX_FIELDS) return undefined;
  return fields.map(([name, value]) => [name, typeof value === "string" ? value : JSON.stringify(value, null, 2)]);
}
