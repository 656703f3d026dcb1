import { ignored } from "@shared/errors/ignored";
import type { Bot } from "@/lib/records/bot";
import { loadBot, writeThreadSettings } from "./save-settings";
import { type ThreadPatch, taskPatchFields } from "./settings-patch";

/**
 * Saves each thread's settings in order. A change to the bot's defaults or to approval settings also waits for all
 * earlier changes to that bot's threads.
 */
export interface ThreadSettingsQueue {
  write(botId: string, threadId: string, patch: ThreadPatch): void;
  /** Overlays the threads' pending changes on a bot record. */
  withPendingSettings(bot: Bot): Bot;
  /**
   * Resolves when the thread's settings and any changed defaults of the bots are saved. Rejects if one was rejected.
   * Renames are not awaited.
   */
  waitUntilSaved(botIds: readonly string[], threadId?: string): Promise<void>;
}

interface Callbacks {
  readonly onSaved: (bot: Bot) => void;
  readonly onError: (reason: unknown) => void;
}

/** A thread's newest unconfirmed change, merged with the earlier ones. */
interface Entry {
  readonly botId: string;
  readonly changesBot: boolean;
  patch: ThreadPatch;
  readonly written: Promise<unknown>;
  readonly saved: Promise<unknown>;
}

export function createThreadSettingsQueue({ onSaved, onError }: Callbacks): ThreadSettingsQueue {
  const entries = new Map<string, Entry>();

  async function handleWriteResult(entry: Entry, threadId: string, write: Promise<Bot>): Promise<void> {
    const isNewest = () => entries.get(threadId) === entry;
    try {
      const bot = await write;
      if (!isNewest()) return;
      entries.delete(threadId);
      onSaved(bot);
    } catch (reason) {
      onError(reason);
      if (!isNewest()) return;
      entry.patch = {};
      const bot = await loadBot(entry.botId).catch(ignored("the error of the save is shown"));
      if (!isNewest()) return;
      entries.delete(threadId);
      if (bot) onSaved(bot);
    }
  }

  return {
    write(botId, threadId, patch) {
      const previous = entries.get(threadId);
      const reachesBot = patch.updateBotDefault || patch.approvalMode !== undefined || patch.autoApprove !== undefined;
      const earlier = reachesBot ? [...entries.values()].filter((entry) => entry.botId === botId) : [previous];
      const write = Promise.allSettled(earlier.map((entry) => entry?.written)).then(() =>
        writeThreadSettings(botId, threadId, patch),
      );
      const entry: Entry = {
        botId,
        changesBot: patch.updateBotDefault === true || previous?.changesBot === true,
        patch: { ...previous?.patch, ...patch },
        written: write,
        saved: Promise.all([previous?.saved, patch.title === undefined && write]),
      };
      entry.saved.catch(
        ignored("`handleWriteResult` reports it, and callers of `waitUntilSaved` still get the rejection"),
      );
      entries.set(threadId, entry);
      void handleWriteResult(entry, threadId, write);
    },

    withPendingSettings(bot) {
      if (entries.size === 0) return bot;
      const tasks = bot.tasks.map((task) => {
        const entry = entries.get(task.threadId);
        return entry ? { ...task, ...taskPatchFields(entry.patch) } : task;
      });
      return { ...bot, tasks };
    },

    async waitUntilSaved(botIds, threadId) {
      const isAwaited = ([id, entry]: [string, Entry]) =>
        id === threadId || (entry.changesBot && botIds.includes(entry.botId));
      await Promise.all([...entries].filter(isAwaited).map(([, entry]) => entry.saved));
    },
  };
}
