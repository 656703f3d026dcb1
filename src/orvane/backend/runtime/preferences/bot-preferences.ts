import { z } from "zod";
import { readStored, readStoredText, writeStoredText } from "@/lib/storage/stored";
import { type BotPrefs, readPreferenceFields } from "./preference-fields";

export type { BotPrefs } from "./preference-fields";

const BOT_PREFERENCES_KEY = "orvanebot.bots.v1";

/** The raw stored fields by bot id. They are not parsed, so fields written by a newer app version survive updates. */
export type StoredPreferences = Readonly<Record<string, Readonly<Record<string, unknown>>>>;

const fieldsSchema = z.record(z.string(), z.unknown());
const storedSchema = z.record(z.string(), z.unknown());

const NO_PREFERENCES: BotPrefs = {};

let cached: StoredPreferences | undefined;
/** The stored JSON that `cached` was parsed from; undefined after a failed write to storage. */
let cachedText: string | undefined;
/** Whether preferences may be missing from `cached` because their record was missing or unreadable. */
let isLossy = false;
const typed = new WeakMap<object, BotPrefs>();
const listeners = new Set<(changedFields: readonly string[]) => void>();
const replacementListeners = new Set<(botIds: readonly string[]) => void>();

/** Returns the bot's preferences. The object keeps its identity until they change. */
export function readBotPrefs(botId: string): BotPrefs {
  const fields = (cached ?? readAllPreferences())[botId];
  if (!fields) return NO_PREFERENCES;
  const preferences = typed.get(fields) ?? readPreferenceFields(fields);
  typed.set(fields, preferences);
  return preferences;
}

/** Updates the given preferences of a bot. A field set to undefined is removed. */
export function saveBotPrefs(botId: string, changes: BotPrefs): void {
  const all = readAllPreferences();
  writeAllPreferences({ ...all, [botId]: { ...all[botId], ...changes } });
  for (const listener of [...listeners]) listener(Object.keys(changes));
}

/** Subscribes to `saveBotPrefs` calls. The listener gets the names of the changed fields. */
export function onPreferencesSaved(listener: (changedFields: readonly string[]) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Subscribes to preference changes made by another tab or device. The listener gets the affected bot ids. */
export function onPreferencesReplaced(listener: (botIds: readonly string[]) => void): () => void {
  replacementListeners.add(listener);
  return () => replacementListeners.delete(listener);
}

/** All stored preferences by bot id, reloaded if another tab has written to storage. */
export function readAllPreferences(): StoredPreferences {
  const text = readStoredText(BOT_PREFERENCES_KEY) ?? "";
  if (!cached || (text !== cachedText && cachedText !== undefined)) {
    const before = cached;
    cached = parseStoredPreferences((text && before) || {});
    cachedText = text;
    if (before) notifyReplaced(before, cached);
  }
  return cached;
}

/**
 * Parses the stored preferences. Returns `before` if the whole record is unreadable; a single unreadable bot is left
 * out.
 */
function parseStoredPreferences(before: StoredPreferences): StoredPreferences {
  const stored = readStored<Readonly<Record<string, unknown>> | undefined>(
    BOT_PREFERENCES_KEY,
    storedSchema,
    undefined,
  );
  const entries = Object.entries(stored ?? before);
  const readable = entries.flatMap(([botId, fields]) => {
    const { data } = fieldsSchema.safeParse(fields);
    return data ? [[botId, data] as const] : [];
  });
  if (!stored || readable.length < entries.length) isLossy = true;
  return Object.fromEntries(readable);
}

/** Returns whether preferences were missing or unreadable when they were last loaded, and clears this flag. */
export function consumePreferencesLossFlag(): boolean {
  const wasLossy = isLossy;
  isLossy = false;
  return wasLossy;
}

/** Whether the preferences are in storage. After a failed write, they are only in memory. */
export function arePreferencesSaved(): boolean {
  return !cached || cachedText !== undefined;
}

/** Replaces all preferences with synced ones and notifies the `onPreferencesReplaced` listeners. */
export function replaceAllPreferences(all: StoredPreferences): void {
  const before = readAllPreferences();
  writeAllPreferences(all);
  notifyReplaced(before, all);
}

/** Writes all preferences to storage. If that fails, they stay in memory until the page reloads. */
function writeAllPreferences(all: StoredPreferences): void {
  const text = JSON.stringify(all);
  cached = all;
  cachedText = writeStoredText(BOT_PREFERENCES_KEY, text) ? text : undefined;
}

function notifyReplaced(before: StoredPreferences, after: StoredPreferences): void {
  const botIds = [...new Set([...Object.keys(before), ...Object.keys(after)])];
  const changed = botIds.filter((id) => JSON.stringify(before[id]) !== JSON.stringify(after[id]));
  if (changed.length > 0) for (const listener of [...replacementListeners]) listener(changed);
}

globalThis.addEventListener?.("storage", ({ key }) => {
  if (key === null || key === BOT_PREFERENCES_KEY) readAllPreferences();
});
