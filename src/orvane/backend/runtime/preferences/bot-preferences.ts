import { z } from "zod";
import { readStored, readStoredText, writeStoredText } from "@/lib/storage/stored";
import { type BotPrefs, readPreferenceFields } from "./preference-fields";

export type { BotPrefs } from "./preference-fields";

const STORAGE_KEY = "orvanebot.bots.v1";

/** Fields as they were found, by bot id: those of a newer version outlive every change. */
export type StoredPreferences = Readonly<Record<string, Readonly<Record<string, unknown>>>>;

const storedSchema: z.ZodType<StoredPreferences> = z.record(z.string(), z.record(z.string(), z.unknown()));

const NO_PREFERENCES: BotPrefs = {};

let known: StoredPreferences | undefined;
/** The stored text that `known` was read from; nothing when storage would not take it. */
let knownText: string | undefined;
const typed = new WeakMap<object, BotPrefs>();
const listeners = new Set<(changedFields: readonly string[]) => void>();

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

/** Everything that is stored, by bot id. Another tab may have written since the last reading. */
export function readAllPreferences(): StoredPreferences {
  const text = readStoredText(STORAGE_KEY);
  if (!known || (text !== knownText && knownText !== undefined)) {
    known = readStored(STORAGE_KEY, storedSchema, {});
    knownText = text ?? "";
  }
  return known;
}

/** What storage does not take is still known until the page reloads. */
export function writeAllPreferences(all: StoredPreferences): void {
  const text = JSON.stringify(all);
  known = all;
  knownText = writeStoredText(STORAGE_KEY, text) ? text : undefined;
}

globalThis.addEventListener?.("storage", ({ key }) => {
  if (key === null || key === STORAGE_KEY) readAllPreferences();
});
