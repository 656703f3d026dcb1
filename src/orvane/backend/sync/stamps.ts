import type { SharedDocument, TimedEntry, Times } from "./shared-document";
import { isRecord, isSameValue, stableJson } from "./stable-json";
import type { Entries } from "./synced-store";

/** An entry as this device last saw it, so that a change is noticed. */
export interface Stamp {
  /** The entry's value as `stableJson` writes it. */
  readonly hash: string;
  readonly updatedAt: number;
  /** What the platform had of it, written the same way, while that is something else. */
  readonly base?: string;
  /** Of a map, the members that were changed here since, also those that were changed back. */
  readonly touched?: readonly string[];
}

export type Stamps = Readonly<Record<string, Stamp>>;

export interface Stamped extends SharedDocument {
  readonly stamps: Stamps;
}

/** Nothing was there. */
export const NO_BASE = "null";

/**
 * Gives each entry the time of its last change. A change is always newer than what it replaces, also where the clock of
 * the device that wrote that went ahead.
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
    const hash = stableJson(value);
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

/** The stamps as they are once the platform holds this document. */
export function settleStamps(stamps: Stamps, { entries }: SharedDocument): Stamps {
  const settled = Object.entries(stamps).map(([key, { hash, updatedAt }]) => {
    const held = entries[key];
    const base = held ? stableJson(held.value) : NO_BASE;
    return [key, base === hash ? { hash, updatedAt } : { hash, updatedAt, base }] as const;
  });
  return Object.fromEntries(settled);
}
