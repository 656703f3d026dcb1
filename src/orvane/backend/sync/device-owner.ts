import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";

export const SYNC_OWNER_KEY = "orvanebot.sync.owner.v1";

/**
 * Makes what is stored under these keys the person's. What somebody else has left there is put aside until they sign in
 * again: nobody works with another one's settings, and nobody loses what has not been saved elsewhere yet. Answers
 * whether this device can remember it.
 */
export function claimDevice(userId: string, storageKeys: readonly string[]): boolean {
  const owner = readStoredText(SYNC_OWNER_KEY);
  if (owner === userId) return true;
  if (owner) for (const key of storageKeys) handOver(key, owner, userId);
  return writeStoredText(SYNC_OWNER_KEY, userId);
}

/** Takes away before it puts aside: storage may have no room for both. */
function handOver(key: string, from: string, to: string): void {
  const theirs = readStoredText(key);
  const own = readStoredText(`${key}:${to}`);
  removeStored(key);
  removeStored(`${key}:${to}`);
  if (theirs !== undefined) writeStoredText(`${key}:${from}`, theirs);
  if (own !== undefined) writeStoredText(key, own);
}
