import { BOT_PREFERENCES_KEY } from "../runtime/preferences/bot-preferences";
import {
  isSyncedField,
  readSyncedPreferences,
  replaceSyncedPreferences,
} from "../runtime/preferences/synced-preferences";
import { mergeMaps } from "./merge-maps";
import type { SyncedStore } from "./synced-store";

/** What the person chose for their bots. Each field of each bot is an entry: "<bot id>/<field>". */
export const botPreferencesStore: SyncedStore = {
  key: "bot-prefs",
  collection: "bots",
  storageKey: BOT_PREFERENCES_KEY,
  read: readSyncedPreferences,
  apply: replaceSyncedPreferences,
  knows: (entryKey) => entryKey.lastIndexOf("/") > 0 && isSyncedField(fieldOf(entryKey)),
  mergeValues(entryKey, versions) {
    const field = fieldOf(entryKey);
    if (!field.startsWith("thread")) return versions.newer;
    // These hold something for each thread, and one of them something for each message of a thread.
    return mergeMaps(versions, field === "threadReplies" ? 2 : 1);
  },
};

function fieldOf(entryKey: string): string {
  return entryKey.slice(entryKey.lastIndexOf("/") + 1);
}
