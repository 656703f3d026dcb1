import { ignored } from "@shared/errors/ignored";
import type { Bot } from "@/lib/records/bot";
import { fieldsBefore } from "./fields-before";
import { loadBot, writeBotSettings } from "./save-settings";
import { type BotPatch, botPatchFields } from "./settings-patch";

/**
 * Saves bot settings in the background, one request per bot at a time. Changes made during a request are merged into
 * the next one. The approval level and the model are sent immediately; other fields are debounced.
 */
export interface BotSettingsWriter {
  write(bot: Bot, patch: BotPatch): void;
  /** Saves pending changes now. Returns the saved bot, or null if there was nothing to save. */
  flush(botId: string): Promise<Bot | null>;
  /** Like `flush`, but waits for the debounce. */
  waitForSavedBot(botId: string): Promise<Bot | null>;
  flushAll(): Promise<void>;
  /** The changes that the backend has not confirmed yet, as bot fields. */
  unconfirmedChanges(botId: string): Partial<Bot>;
  /** Drops the pending changes of a deleted bot. */
  dropChanges(botId: string): void;
}

interface Callbacks {
  /** Receives the bot as the backend has stored it. */
  readonly onSaved: (bot: Bot) => void;
  /** Receives the previous values of fields that could not be saved. */
  readonly onReverted: (botId: string, fields: BotPatch) => void;
  readonly onError: (reason: unknown) => void;
}

interface Entry {
  /** The last record that the backend confirmed or, before that, the bot before the first change. */
  confirmed: Bot;
  waiting: BotPatch | undefined;
  sending: BotPatch | undefined;
  timer: ReturnType<typeof setTimeout> | undefined;
  readonly onIdle: ((bot: Bot | null) => void)[];
}

const DEBOUNCE_MS = 400;

export function createBotSettingsWriter({ onSaved, onReverted, onError }: Callbacks): BotSettingsWriter {
  const entries = new Map<string, Entry>();

  async function sendChanges(entry: Entry): Promise<void> {
    clearTimeout(entry.timer);
    entry.timer = undefined;
    if (entry.sending || !entry.waiting) return;
    const { confirmed, waiting: patch } = entry;
    const botId = confirmed.id;
    entry.sending = patch;
    entry.waiting = undefined;
    const result = await writeBotSettings(confirmed, patch).then(
      (bot) => ({ bot }),
      // Reload the bot: a rejected patch may have been saved in part.
      async (reason: unknown) => ({
        reason,
        bot: await loadBot(botId).catch(ignored("the error of the save is shown")),
      }),
    );
    entry.sending = undefined;
    if (entries.get(botId) !== entry) return;
    if (result.bot) onSaved(result.bot);
    else
      onReverted(
        botId,
        fieldsBefore(confirmed, patch, (name) => !Object.hasOwn(entry.waiting ?? {}, name)),
      );
    entry.confirmed = result.bot ?? confirmed;
    if ("reason" in result) onError(result.reason);
    if (entry.waiting) {
      if (entry.timer === undefined) void sendChanges(entry);
      return;
    }
    entries.delete(botId);
    for (const idle of entry.onIdle) idle(entry.confirmed);
  }

  function waitForSavedBot(botId: string): Promise<Bot | null> {
    const entry = entries.get(botId);
    return entry ? new Promise((resolve) => entry.onIdle.push(resolve)) : Promise.resolve(null);
  }

  function flush(botId: string): Promise<Bot | null> {
    const entry = entries.get(botId);
    if (entry) void sendChanges(entry);
    return waitForSavedBot(botId);
  }

  return {
    write(bot, patch) {
      if (Object.keys(patch).length === 0) return;
      const entry = entries.get(bot.id) ?? newEntry(bot);
      entries.set(bot.id, entry);
      entry.waiting = { ...entry.waiting, ...patch };
      clearTimeout(entry.timer);
      entry.timer = undefined;
      if (patch.approvalMode !== undefined || patch.modelSelection) void sendChanges(entry);
      else entry.timer = setTimeout(sendChanges, DEBOUNCE_MS, entry);
    },
    flush,
    waitForSavedBot,
    async flushAll() {
      await Promise.all([...entries.keys()].map(flush));
    },
    unconfirmedChanges(botId) {
      const entry = entries.get(botId);
      return entry ? botPatchFields({ ...entry.sending, ...entry.waiting }) : {};
    },
    dropChanges(botId) {
      const entry = entries.get(botId);
      if (!entry) return;
      clearTimeout(entry.timer);
      entries.delete(botId);
      for (const idle of entry.onIdle) idle(null);
    },
  };
}

function newEntry(bot: Bot): Entry {
  return { confirmed: bot, waiting: undefined, sending: undefined, timer: undefined, onIdle: [] };
}
