import { isRecord } from "@shared/values/is-record";

/** Serializes a value with sorted object keys, so that equal values give equal JSON. */
export function stableJson(value: unknown): string {
  return JSON.stringify(value, (_, member: unknown) => (isRecord(member) ? sorted(member) : member)) ?? "null";
}

function sorted(record: Readonly<Record<string, unknown>>): object {
  const names = Object.keys(record).sort();
  return Object.fromEntries(names.map((name) => [name, record[name]]));
}
