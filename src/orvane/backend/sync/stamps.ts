import { isDeepEqual } from "@shared/values/deep-equal";
import { fnv1a32 } from "@shared/values/fnv1a32";
import { isRecord } from "@shared/values/is-record";
import type { SharedDocument, TimedEntry, Times } from "./shared-document";
import { stableJsonOf } from "./stable-json";
import type { Entries } from "./synced-store";

/*
 * Stores do not record when an entry was changed, so this device keeps a stamp for each one. The stamp contains the
 * value that was last seen in the store: if the store has another one, the user has changed it since. It also contains
 * the merge base, from which `mergeDocuments` finds out which side has changed what.
 *
 * For example, the stamp of a bot's name:
 *
 *                                              json       updatedAt   baseJson
 *     A sync has ended.                        "Tea"      100         "Tea"
 *     The user changes the name at 200,        "Coffee"   200         "Tea"
 *     and once more at 300.                    "Cocoa"    300         "Tea"
 *     The platform has received the name.      "Cocoa"    300         "Cocoa"
 */

/**
 * What this device knows about an entry. Its values are serialized with `stableJson`: equal values have equal texts.
 */
export interface Stamp {
  /**
   * The value that this device last saw in its store. After a reload, this can be the digest of a long value, until
   * `stampClientState` puts the value back.
   */
  readonly json: string;
  /** When that value was set. */
  readonly updatedAt: number;
  /** The merge base: the platform's value at the last sync. */
  readonly baseJson: string;
  /** If the value is a map, the keys that were changed here since the last sync, including those changed back. */
  readonly changedKeys: readonly string[];
}

export type Stamps = Readonly<Record<string, Stamp>>;

export interface Stamped extends SharedDocument {
  readonly stamps: Stamps;
}

/** The `baseJson` of an entry that the platform does not have. */
export const NO_BASE = "null";

const MAX_LENGTH_WITHOUT_DIGEST = 1000;

/**
 * Returns a short text that stands for a long serialized value; a short value stays as it is. The digest is valid JSON,
 * because merges parse it if it is the merge base. They treat it as a value of an unknown type.
 */
export function digestOf(json: string): string {
  return json.length > MAX_LENGTH_WITHOUT_DIGEST ? JSON.stringify(`#${json.length}:${fnv1a32(json)}`) : json;
}

/**
 * Assigns each entry its last change time. A change is always stamped later than the value it replaces, even if that
 * value came from a device whose clock is ahead. `timeOfNewEntries` is 0 at this device's first sync.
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
    const json = stableJsonOf(value);
    const before = known.stamps[key];
    if (before?.json === json) return before;
    if (before) {
      const isSynced = before.baseJson === before.json;
      if (before.json === digestOf(json)) return { ...before, json, baseJson: isSynced ? json : before.baseJson };
      const changedKeys = [...new Set([...before.changedKeys, ...differingKeys(JSON.parse(before.json), value)])];
      return { json, updatedAt: Math.max(now, before.updatedAt + 1), baseJson: before.baseJson, changedKeys };
    }
    const isFirst = timeOfNewEntries === 0;
    const updatedAt = isFirst ? 0 : Math.max(timeOfNewEntries, (known.deleted[key] ?? 0) + 1);
    return { json, updatedAt, baseJson: NO_BASE, changedKeys: [] };
  }
}

function differingKeys(before: unknown, after: unknown): readonly string[] {
  if (!isRecord(before) || !isRecord(after)) return [];
  return Object.keys({ ...before, ...after }).filter((name) => !isDeepEqual(before[name], after[name]));
}

/** Starts a new merge base for each stamp, from the document that the platform now has. */
export function rebaseStamps(
  stamps: Readonly<Record<string, Pick<Stamp, "json" | "updatedAt">>>,
  { entries }: SharedDocument,
): Stamps {
  const rebased = Object.entries(stamps).map(([key, { json, updatedAt }]) => {
    const entry = entries[key];
    const baseJson = entry ? stableJsonOf(entry.value) : NO_BASE;
    return [key, { json, updatedAt, baseJson, changedKeys: [] }] as const;
  });
  return Object.fromEntries(rebased);
}
