import { isRecord } from "@shared/values/is-record";

const known = new WeakMap<object, string>();

/** Serializes a value with sorted object keys, so that equal values give equal JSON. */
export function stableJson(value: unknown): string {
  return JSON.stringify(value, (_, member: unknown) => (isRecord(member) ? withSortedKeys(member) : member)) ?? "null";
}

/** Like `stableJson`, but cached. Use it only for immutable records. */
export function stableJsonOf(record: unknown): string {
  if (!isRecord(record)) return stableJson(record);
  const json = known.get(record) ?? stableJson(record);
  known.set(record, json);
  return json;
}

function withSortedKeys(record: Readonly<Record<string, unknown>>): object {
  const names = Object.keys(record).sort();
  return Object.fromEntries(names.map((name) => [name, record[name]]));
}
