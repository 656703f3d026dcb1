import { readAllPreferences, replaceAllPreferences, type StoredPreferences } from "./bot-preferences";
import { SYNCED_BOT_FIELDS } from "./preference-fields";

/** The bot preferences that are synced between devices, keyed by "<bot id>/<field>". */
export type SyncedPreferences = Readonly<Record<string, unknown>>;

export function isSyncedField(field: string): boolean {
  return SYNCED_BOT_FIELDS.includes(field);
}

export function readSyncedPreferences(): SyncedPreferences {
  const entries = Object.entries(readAllPreferences()).flatMap(([botId, fields]) =>
    Object.entries(fields)
      .filter(([field, value]) => isSyncedField(field) && value !== undefined)
      .map(([field, value]) => [`${botId}/${field}`, value] as const),
  );
  return Object.fromEntries(entries);
}

/** Applies the merged synced preferences. Synced fields missing from them are removed; device-local fields are kept. */
export function applySyncedBotPrefs(agreed: SyncedPreferences): void {
  const all: Record<string, Record<string, unknown>> = {};
  for (const [botId, fields] of Object.entries(readAllPreferences())) {
    all[botId] = Object.fromEntries(Object.entries(fields).filter(([field]) => !isSyncedField(field)));
  }
  for (const [key, value] of Object.entries(agreed)) {
    const slash = key.lastIndexOf("/");
    const field = key.slice(slash + 1);
    if (slash < 1 || !isSyncedField(field)) continue;
    const botId = key.slice(0, slash);
    all[botId] = { ...all[botId], [field]: value };
  }
  replaceAllPreferences(all satisfies StoredPreferences);
}
