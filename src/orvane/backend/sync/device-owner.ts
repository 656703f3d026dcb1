import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";

const SYNC_OWNER_KEY = "orvanebot.sync.owner.v1";

/**
 * Makes the given storage keys hold this user's data. Another user's data is moved aside until they sign in again, so
 * that nobody gets someone else's settings and unsynced changes are not lost. Returns whether the new owner could be
 * stored.
 */
export function claimDevice(userId: string, storageKeys: readonly string[]): boolean {
  const owner = readStoredText(SYNC_OWNER_KEY);
  if (owner === userId) return true;
  if (owner) for (const key of storageKeys) swapUserData(key, owner, userId);
  return writeStoredText(SYNC_OWNER_KEY, userId);
}

/** Swaps one key's data between users. Removes before writing, because storage may not have room for both copies. */
function swapUserData(key: string, from: string, to: string): void {
  const theirs = readStoredText(key);
  const own = readStoredText(`${key}:${to}`);
  removeStored(key);
  removeStored(`${key}:${to}`);
  if (theirs !== undefined) writeStoredText(`${key}:${from}`, theirs);
  if (own !== undefined) writeStoredText(key, own);
}
