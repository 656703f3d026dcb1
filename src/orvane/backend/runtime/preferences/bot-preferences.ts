import { z } from "zod";
import { readStored, readStoredText, writeStoredText } from "@/lib/storage/stored";
import { type BotPrefs, readPreferenceFields } from "./preference-fields";

export type { BotPrefs } from "./preference-fields";

export const BOT_PREFERENCES_KEY = "orvanebot.bots.v1";

/** Fields as they were found, by bot id: those of a newer version outlive every change. */
export type StoredPreferences = Readonly<Record<string, Readonly<Record<string, unknown>>>>;

const storedSchema: z.ZodType<StoredPreferences> = z.record(z.string(), z.record(z.string(), z.unknown()));

const NO_PREFERENCES: BotPrefs = {};

let known: StoredPreferences | undefined;
/** The stored text that `known` was read from; nothing when storage would not take it. */
let knownText: string | undefined;
const typed = new WeakMap<object, BotPrefs>();
const listeners = new Set<(changedFields: readonly string[]) => void>();
const replacementListeners = new Set<(botIds: readonly string[]) => void>();

/** The bot's preferences; the same object until something about them changes. */
export function readBotPrefs(botId: string): BotPrefs {
  const fields = (known ?? readAllPreferences())[botId];
  if (!fields) return NO_PREFERENCES;
  const preferences = typed.get(fields) ?? readPreferenceFields(fields);
  typed.set(fields, preferences);
  return preferences;
}

/** Changes the given preferences of a bot; a field given as undefined is removed. */
export function saveBotPrefs(botId: string, changes: BotPrefs): void {
  const all = readAllPreferences();
  writeAllPreferences({ ...all, [botId]: { ...all[botId], ...changes } });
  for (const tell of [...listeners]) tell(Object.keys(changes));
}

/** Calls back after each `saveBotPrefs`, with the names of the fields. */
export function onPreferencesSaved(listener: (changedFields: readonly string[]) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Calls back when another tab or device has changed preferences, with the ids of their bots. */
export function onPreferencesReplaced(listener: (botIds: readonly string[]) => void): () => void {
  replacementListeners.add(listener);
  return () => replacementListeners.delete(listener);
}

/** Everything that is stored, by bot id. Another tab may have written since the last reading. */
export function readAllPreferences(): StoredPreferences {
  const text = readStoredText(BOT_PREFERENCES_KEY) ?? "";
  if (!known || (text !== knownText && knownText !== undefined)) {
    const before = known;
    known = readStored(BOT_PREFERENCES_KEY, storedSchema, {});
    knownText = text;
    if (before) tellReplaced(before, known);
  }
  return known;
}

/** Takes over everything as another device has it. */
export function replaceAllPreferences(all: StoredPreferences): void {
  const before = readAllPreferences();
  writeAllPreferences(all);
  tellReplaced(before, all);
}

/** What storage does not take is still known until the page reloads. */
function writeAllPreferences(all: StoredPreferences): void {
  const text = JSON.stringify(all);
  known = all;
  knownText = writeStoredText(BOT_PREFERENCES_KEY, text) ? text : undefined;
}

function tellReplaced(before: StoredPreferences, after: StoredPreferences): void {
  const botIds = [...new Set([...Object.keys(before), ...Object.keys(after)])];
  const changed = botIds.filter((id) => JSON.stringify(before[id]) !== JSON.stringify(after[id]));
  if (changed.length > 0) for (const tell of [...replacementListeners]) tell(changed);
}

globalThis.addEventListener?.("storage", ({ key }) => {
  if (key === null || key === BOT_PREFERENCES_KEY) readAllPreferences();
});
