import { isDeepEqual } from "@shared/values/deep-equal";
import { isRecord } from "@shared/values/is-record";
import type { Versions } from "./synced-store";

/**
 * Three-way merge of two maps, key by key. If only one side changed a key, that side wins; if both did, the newer side
 * wins. `depth` is the number of nesting levels to merge by key.
 */
export function mergeMaps(versions: Versions, depth = 1): unknown {
  const { newer, older, base, changedKeys } = versions;
  if (depth === 0 || !isRecord(newer) || !isRecord(older)) return isDeepEqual(newer, base) ? older : newer;
  const names = new Set([...Object.keys(older), ...Object.keys(newer)]);
  const members = [...names].map((name) => {
    // A key that was changed and changed back equals the base, but the user's latest choice must win.
    if (depth === 1 && changedKeys?.includes(name)) return [name, newer[name]] as const;
    const member = { newer: newer[name], older: older[name], base: isRecord(base) ? base[name] : undefined };
    return [name, mergeMaps(member, depth - 1)] as const;
  });
  return Object.fromEntries(members.filter(([, value]) => value !== undefined));
}

/**
 * Three-way merge of two lists, item by item: keeps the additions, removals and changes of both sides. The order is
 * that of the newer list. `idOf` identifies an item.
 */
export function mergeLists({ newer, older, base }: Versions, idOf: (item: unknown) => unknown): unknown {
  if (!Array.isArray(newer) || !Array.isArray(older)) return newer;
  const byId = (items: unknown) =>
    new Map((Array.isArray(items) ? items : []).map((item: unknown) => [idOf(item), item]));
  const [ours, theirs, before] = [byId(newer), byId(older), byId(base)];
  const merged = [...new Set([...ours.keys(), ...theirs.keys()])].map((id) =>
    mergeMaps({ newer: ours.get(id), older: theirs.get(id), base: before.get(id) }, 0),
  );
  return merged.filter((item) => item !== undefined);
}
