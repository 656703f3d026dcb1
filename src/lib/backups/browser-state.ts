import { BACKUP_BROWSER_KEYS } from "@shared/backups/browser-keys";
import { z } from "zod";
import { readStoredText, userStorage } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";

/** The localStorage key for the id of a workspace restore in progress. */
export const PENDING_RESTORE_KEY: StoredKey = "vym-pending-workspace-restore";

type BrowserStorage = typeof userStorage;

export function snapshotBrowserState(storage: BrowserStorage = userStorage): Record<string, string> {
  const entries = BACKUP_BROWSER_KEYS.map((key) => [key, storage.getItem(key)] as const);
  return Object.fromEntries(entries.filter((entry): entry is [(typeof entry)[0], string] => entry[1] !== null));
}

const browserState = z.partialRecord(z.enum(BACKUP_BROWSER_KEYS), z.string());

/** Replaces all backed-up keys with `state`. If a write fails, the earlier values are put back. */
export function restoreBrowserState(state: unknown, storage: BrowserStorage = userStorage): void {
  const parsed = browserState.safeParse(state);
  if (!parsed.success) throw new Error("Invalid backup browser state");
  const before = snapshotBrowserState(storage);
  try {
    replaceKeys(storage, parsed.data);
  } catch (error) {
    replaceKeys(storage, before);
    throw error;
  }
}

export function readPendingRestoreId(): string | null {
  return readStoredText(PENDING_RESTORE_KEY) ?? null;
}

function replaceKeys(storage: BrowserStorage, state: Readonly<Partial<Record<string, string>>>): void {
  for (const key of BACKUP_BROWSER_KEYS) storage.removeItem(key);
  for (const key of BACKUP_BROWSER_KEYS) {
    const value = state[key];
    if (value !== undefined) storage.setItem(key, value);
  }
}
