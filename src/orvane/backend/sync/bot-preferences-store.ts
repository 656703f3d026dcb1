import { applySyncedBotPrefs, isSyncedField, readSyncedPreferences } from "../runtime/preferences/synced-preferences";
import { mergeMaps } from "./merge-maps";
import type { SyncedStore } from "./synced-store";

/** Syncs the bot preferences. Each field of each bot is one entry, keyed by "<bot id>/<field>". */
export const botPreferencesStore: SyncedStore = {
  key: "bot-prefs",
  collection: "bots",
  read: readSyncedPreferences,
  apply: applySyncedBotPrefs,
  knows: (entryKey) => entryKey.lastIndexOf("/") > 0 && isSyncedField(fieldOf(entryKey)),
  mergeValues(entryKey, versions) {
    const field = fieldOf(entryKey);
    if (!field.startsWith("thread")) return versions.newer;
    // The "thread…" fields are maps by thread id and merge per thread; `threadReplies` also merges per message.
    return mergeMaps(versions, field === "threadReplies" ? 2 : 1);
  },
};

function fieldOf(entryKey: string): string {
  return entryKey.slice(entryKey.lastIndexOf("/") + 1);
}
