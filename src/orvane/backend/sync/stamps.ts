import { isRecord } from "@shared/values/is-record";
import { isSameValue } from "@shared/values/same-value";
import type { SharedDocument, TimedEntry, Times } from "./shared-document";
import { stableJsonOf } from "./stable-json";
import type { Entries } from "./synced-store";

/*
 * Stamps find out what this device has changed, and when. For example, the platform holds the name "Tea":
 * 1. After a sync, the stamp is { hash: "Tea", updatedAt: 100 }.
 * 2. The user types "Coffee" at 200. The value differs from `hash`, so it becomes { hash: "Coffee", updatedAt: 200,
 *    base: "Tea" }.
 * 3. `mergeDocuments` finds that another device has changed the name at 150. Ours is newer and wins. For a value that
 *    can be merged, such as a group chat, `base` tells which side has changed what.
 * 4. Once the platform holds the result, `settleStamps` drops `base`.
 */

/** The last seen state of an entry on this device. */
interface Stamp {
  /** The entry's value, serialized with `stableJson`. */
  readonly hash: string;
  readonly updatedAt: number;
  /** The platform's value (the merge base), serialized the same way. Only set while it differs from `hash`. */
  readonly base?: string;
  /** For a map, the keys changed locally since the last sync, including ones that were changed back. */
  readonly touched?: readonly string[];
}

export type Stamps = Readonly<Record<string, Stamp>>;

export interface Stamped extends SharedDocument {
  readonly stamps: Stamps;
}

/** The `base` of an entry that the platform does not have. */
export const NO_BASE = "null";

/**
 * Assigns each entry its last change time. A change is always stamped later than the value it replaces, even if that
 * value came from a device whose clock is ahead.
 */
export function stampClientState(
  current: Entries,
  known: { readonly stamps: Stamps; readonly deleted: Times },
  now: number,
  timeOfNewEntries: number = now,
): Stamped {
  const entries: Record<string, TimedEntry> = {};
  const stamps: Record<string, Stamp> = {};
  const deleted: Record<string, number> = { ...known.deleted };

  for (const [key, value] of Object.entries(current)) {
    const stamp = stampOf(key, value);
    stamps[key] = stamp;
    entries[key] = { value, updatedAt: stamp.updatedAt };
    if (Number(deleted[key]) < stamp.updatedAt) delete deleted[key];
  }
  for (const [key, { updatedAt }] of Object.entries(known.stamps)) {
    if (!Object.hasOwn(current, key)) deleted[key] = Math.max(deleted[key] ?? 0, updatedAt, now);
  }
  return { entries, stamps, deleted };

  function stampOf(key: string, value: unknown): Stamp {
    const hash = stableJsonOf(value);
    const before = known.stamps[key];
    if (before?.hash === hash) return before;
    if (before) {
      const touched = [...new Set([...(before.touched ?? []), ...changedMembers(JSON.parse(before.hash), value)])];
      return { hash, updatedAt: Math.max(now, before.updatedAt + 1), base: before.base ?? before.hash, touched };
    }
    const isFirst = timeOfNewEntries === 0;
    return { hash, updatedAt: isFirst ? 0 : Math.max(timeOfNewEntries, (known.deleted[key] ?? 0) + 1), base: NO_BASE };
  }
}

function changedMembers(before: unknown, after: unknown): readonly string[] {
  if (!isRecord(before) || !isRecord(after)) return [];
  return Object.keys({ ...before, ...after }).filter((name) => !isSameValue(before[name], after[name]));
}

/** Updates the stamps' merge bases, given the document that the platform now holds. */
export function settleStamps(stamps: Stamps, { entries }: SharedDocument): Stamps {
  const settled = Object.entries(stamps).map(([key, { hash, updatedAt }]) => {
    const held = entries[key];
    const base = held ? stableJsonOf(held.value) : NO_BASE;
    return [key, base === hash ? { hash, updatedAt } : { hash, updatedAt, base }] as const;
  });
  return Object.fromEntries(settled);
}
