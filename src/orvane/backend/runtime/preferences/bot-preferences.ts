import { isDeepEqual } from "@shared/values/deep-equal";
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

/**
 * How long after this window's change another window may still write without knowing of it: browsers pass changes of
 * localStorage on with a delay. It is too short for the user to undo the change there.
 */
const UNKNOWN_ELSEWHERE_MS = 100;
/** Delay before restoring such a change. After another account's sign-in, it is clear by then whose data it is. */
const RESTORE_DELAY_MS = 250;

interface FieldChange {
  readonly botId: string;
  readonly field: string;
  readonly before: unknown;
  readonly after: unknown;
  readonly at: number;
}

let cached: StoredPreferences | undefined;
/** The stored JSON that `cached` was parsed from; undefined after a failed write to storage. */
let cachedText: string | undefined;
/** Whether preferences may be missing from `cached` because their record was missing or unreadable. */
let isLossy = false;
/** This window's latest change of each field, by "<bot id>/<field>". */
const ownChanges = new Map<string, FieldChange>();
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
    if (text === "") ownChanges.clear();
    else restoreOverwrittenChanges(cached);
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

/** Replaces all preferences with synced ones and notifies the `onPreferencesReplaced` listeners. */
export function replaceAllPreferences(all: StoredPreferences): void {
  const before = readAllPreferences();
  writeAllPreferences(all);
  notifyReplaced(before, all);
}

/** Writes all preferences to storage. If that fails, they stay in memory until the page reloads. */
function writeAllPreferences(all: StoredPreferences): void {
  const text = JSON.stringify(all);
  noteOwnChanges(cached ?? {}, all);
  cached = all;
  cachedText = writeStoredText(BOT_PREFERENCES_KEY, text) ? text : undefined;
}

function noteOwnChanges(before: StoredPreferences, after: StoredPreferences): void {
  const at = Date.now();
  for (const botId of Object.keys({ ...before, ...after })) {
    const [old, current] = [before[botId] ?? {}, after[botId] ?? {}];
    for (const field of old === current ? [] : Object.keys({ ...old, ...current })) {
      const change = { botId, field, before: old[field], after: current[field], at };
      if (!isDeepEqual(change.before, change.after)) ownChanges.set(`${botId}/${field}`, change);
    }
  }
}

/** Restores this window's latest changes if another window has overwritten them because it did not know of them yet. */
function restoreOverwrittenChanges(theirs: StoredPreferences): void {
  const isOverwritten = ({ botId, field, before }: FieldChange, all: StoredPreferences) =>
    isDeepEqual(all[botId]?.[field], before);
  const overwritten = [...ownChanges.values()].filter(
    (change) =>
      Date.now() - change.at < UNKNOWN_ELSEWHERE_MS &&
      change.field !== "threadUnread" && // the other window may show the thread, and marks it as read at once
      isOverwritten(change, theirs),
  );
  if (overwritten.length === 0) return;
  setTimeout(() => {
    const all = { ...readAllPreferences() };
    for (const change of overwritten) {
      const { botId, field, after } = change;
      const isLatest = ownChanges.get(`${botId}/${field}`) === change;
      if (isLatest && isOverwritten(change, all)) all[botId] = { ...all[botId], [field]: after };
    }
    replaceAllPreferences(all);
  }, RESTORE_DELAY_MS);
}

function notifyReplaced(before: StoredPreferences, after: StoredPreferences): void {
  const botIds = [...new Set([...Object.keys(before), ...Object.keys(after)])];
  const changed = botIds.filter((id) => JSON.stringify(before[id]) !== JSON.stringify(after[id]));
  if (changed.length > 0) for (const listener of [...replacementListeners]) listener(changed);
}

globalThis.addEventListener?.("storage", ({ key }) => {
  if (key === null || key === BOT_PREFERENCES_KEY) readAllPreferences();
});
