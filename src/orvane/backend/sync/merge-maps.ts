import { isRecord } from "@shared/values/is-record";
import { isSameValue } from "@shared/values/same-value";
import type { Versions } from "./synced-store";

/**
 * Three-way merge of two maps, key by key. If only one side changed a key, that side wins; if both did, the newer side
 * wins. `depth` is the number of nesting levels to merge by key.
 */
export function mergeMaps(versions: Versions, depth = 1): unknown {
  const { newer, older, base, chosen } = versions;
  if (depth === 0 || !isRecord(newer) || !isRecord(older)) return isSameValue(newer, base) ? older : newer;
  const names = new Set([...Object.keys(older), ...Object.keys(newer)]);
  const members = [...names].map((name) => {
    if (depth === 1 && chosen?.includes(name)) return [name, newer[name]] as const;
    const member = { newer: newer[name], older: older[name], base: isRecord(base) ? base[name] : undefined };
    return [name, mergeMaps(member, depth - 1)] as const;
  });
  return Object.fromEntries(members.filter(([, value]) => value !== undefined));
}
