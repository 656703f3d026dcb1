import { isDeepEqual } from "@shared/values/deep-equal";
import type { SharedDocument, TimedEntry, Times } from "./shared-document";
import { NO_BASE, type Stamps } from "./stamps";
import type { SyncedStore } from "./synced-store";

/** How long a deletion is remembered. A device that was offline for longer may restore the entry. */
const DELETION_KNOWN_MS = 30 * 24 * 60 * 60 * 1000;

/** Merges the platform's document with this device's. */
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
    if (!theirs || !ours || isDeepEqual(theirs.value, ours.value)) {
      return !theirs || (ours && ours.updatedAt > theirs.updatedAt) ? ours : theirs;
    }
    const [newer, older] = ours.updatedAt > theirs.updatedAt ? [ours, theirs] : [theirs, ours];
    const stamp = local.stamps[key];
    const base: unknown = JSON.parse(stamp?.base ?? stamp?.hash ?? NO_BASE);
    const chosen = newer === ours ? stamp?.touched : undefined;
    const value = mergeValues(key, { newer: newer.value, older: older.value, base, chosen });
    return { value, updatedAt: newer.updatedAt };
  }
}

/** Merges deletion times: the later one wins, and expired ones are dropped. */
export function mergeDeletions(one: Times, other: Times, now: number): Times {
  const merged: Record<string, number> = { ...one };
  for (const [key, time] of Object.entries(other)) merged[key] = Math.max(merged[key] ?? 0, time);
  return Object.fromEntries(Object.entries(merged).filter(([, time]) => now - time <= DELETION_KNOWN_MS));
}
