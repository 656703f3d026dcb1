import { jsonRecordOf } from "@/lib/tools/json-text";

const MOST_FIELDS = 8;

/** The fields of a small JSON object, to be shown as a list; nothing for any other text. */
export function flatJsonFields(text: string): readonly (readonly [string, string])[] | undefined {
  const fields = Object.entries(jsonRecordOf(text) ?? {});
  if (fields.length === 0 || fields.length > MOST_FIELDS) return undefined;
  return fields.map(([name, value]) => [name, typeof value === "string" ? value : JSON.stringify(value, null, 2)]);
}
