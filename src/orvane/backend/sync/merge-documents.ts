import { isDeepEqual } from "@shared/values/deep-equal";
import type { SharedDocument, TimedEntry, Times } from "./shared-document";
import { NO_BASE, type Stamps } from "./stamps";
import type { SyncedStore } from "./synced-store";

/** How long a deletion is remembered. A device that was offline for longer may restore the entry. */
const DELETION_KNOWN_MS = 30 * 24 * 60 * 60 * 1000;

/**
 * Merges the platform's document with this device's. An entry that both have in different versions is merged from three
 * values: the newer one, the older one, and the one on which both are based. For example, a bot's approval rules:
 *
 *     base, at the last sync      { send: "ask",   run: "ask" }
 *     older, from the platform    { send: "block", run: "ask" }
 *     newer, from this device     { send: "ask",   run: "allow" }
 *     merged                      { send: "block", run: "allow" }
 */
export function mergeDocuments(
  cloud: SharedDocument,
  local: SharedDocument & { readonly stamps: Stamps },
  mergeValues: SyncedStore["mergeValues"],
  now: number,
): SharedDocument {
  const deleted = mergeDeletions(cloud.deleted, local.deleted, now);
  const entries: Record<string, TimedEntry> = {};
  for (const key of new Set([...Object.keys(cloud.entries), ...Object.keys(local.entries)])) {
    const entry = mergeEntry(key);
    if (entry && entry.updatedAt > (deleted[key] ?? -1)) entries[key] = entry;
  }
  return { entries, deleted };

  function mergeEntry(key: string): TimedEntry | undefined {
    const [theirs, ours] = [cloud.entries[key], local.entries[key]];
    if (!theirs || !ours) return theirs ?? ours;
    const [newer, older] = ours.updatedAt > theirs.updatedAt ? [ours, theirs] : [theirs, ours];
    if (isDeepEqual(newer.value, older.value)) return newer;
    const { baseJson = NO_BASE, changedKeys } = local.stamps[key] ?? {};
    const value = mergeValues(key, {
      newer: newer.value,
      older: older.value,
      base: JSON.parse(baseJson),
      changedKeys: newer === ours ? changedKeys : undefined,
    });
    return { value, updatedAt: newer.updatedAt };
  }
}

/** Merges deletion times: the later one wins, and expired ones are dropped. */
export function mergeDeletions(one: Times, other: Times, now: number): Times {
  const merged: Record<string, number> = { ...one };
  for (const [key, time] of Object.entries(other)) merged[key] = Math.max(merged[key] ?? 0, time);
  return Object.fromEntries(Object.entries(merged).filter(([, time]) => now - time <= DELETION_KNOWN_MS));
}
