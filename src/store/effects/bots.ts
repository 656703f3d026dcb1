import { reasonOf } from "@shared/errors/reason";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { BotProfile } from "../actions";
import { rememberOpenView } from "../open-view";
import type { Effects, StoreAccess } from "./effect";
import { markBotRead, markGroupRead, markOpenThreadRead, refreshThread } from "./read-state";
import { createRecord, request } from "./request";
import { saveNewProfile } from "./save-new-profile";
import { shownThreadRequestKey } from "./threads";

export const botEffects = {
  async deleteBot({ botId }, store, before) {
    if (before.deletingBots[botId]) return;
    store.applyAction({ type: "botDeletionPending", botId, on: true });
    try {
      await store.botSettings.flush(botId);
      await request("DELETE", ["bots", botId]);
      store.botSettings.dropChanges(botId);
      store.applyAction({ type: "deleteBot", botId });
    } finally {
      store.applyAction({ type: "botDeletionPending", botId, on: false });
    }
  },

  async markUnread({ botId }) {
    await request("PATCH", ["bots", botId], { unread: true });
  },

  updateBot({ botId, patch }, store, before) {
    const bot = before.bots.find(({ id }) => id === botId);
    if (bot) store.botSettings.write(bot, patch);
  },

  setModel({ botId, threadId, selection: modelSelection, updateBotDefault, resetApprovalToAsk }, store, before) {
    const bot = before.bots.find(({ id }) => id === botId);
    if (threadId) {
      store.threadSettings.write(botId, threadId, { modelSelection, updateBotDefault, resetApprovalToAsk });
    } else if (bot) {
      store.botSettings.write(bot, { modelSelection });
    }
  },

  async newBot({ role, onCreated }, store, before) {
    if (before.botCreationPending) return;
    const isStillHere = rememberOpenView(store);
    store.applyAction({ type: "botCreationPending", on: true });
    try {
      const { bot, error } = await createBot(store, role);
      const isWanted = isStillHere();
      addBot(store, bot, isWanted);
      onCreated?.(bot);
      if (error) {
        store.showError(translate("newBot.profileFailed", { error }));
        if (isWanted) store.applyAction({ type: "toggleSettings", open: true, section: "soul" });
      }
    } finally {
      store.applyAction({ type: "botCreationPending", on: false });
    }
  },

  async duplicateBot({ botId }, store) {
    const isStillHere = rememberOpenView(store);
    const { duplicateBot } = await import("./duplicate-bot");
    addBot(store, await duplicateBot(botId, store), isStillHere());
  },

  async select({ id, openingThreadId }, store, before) {
    if (openingThreadId) {
      // The caller loads this thread: another one that is still loading must not replace it.
      store.beginNewest(shownThreadRequestKey(id));
      return;
    }
    const bot = before.bots.find((candidate) => candidate.id === id);
    const group = before.groups.find((candidate) => candidate.id === id);
    if (bot?.threadId && id === before.selectedId) {
      // The user chose the shown thread: another one that is still loading must not replace it.
      store.beginNewest(shownThreadRequestKey(id));
      void refreshThread(bot.threadId); // retry: the last load may have failed
    }
    if (before.isChatCovered) return;
    if (bot?.unread) await markBotRead(id, bot.threadId);
    else if (group?.unread) await markGroupRead(id);
  },

  async coverChat({ on }, store) {
    if (!on) markOpenThreadRead(store);
  },
} satisfies Effects;

/**
 * Adds a new bot to the state. `isWanted` selects it; pass false if the user has navigated elsewhere in the meantime.
 */
function addBot(store: StoreAccess, bot: Bot, isWanted: boolean): void {
  store.applyAction({ type: isWanted ? "botAdded" : "botPatched", bot });
}

/**
 * Creates a bot with an optional profile. If saving the profile fails, it returns the created bot with the error, so
 * that the user can finish it.
 */
async function createBot(
  store: StoreAccess,
  profile?: BotProfile,
): Promise<{ readonly bot: Bot; readonly error?: string }> {
  if (!profile) return createRecord(store, ["bots"]);
  const { name, title, description, soul } = profile;
  const { bot: created } = await createRecord<{ bot: Bot }>(store, ["bots"], { name, title, description });
  return saveNewProfile(created.id, { name, title, description, soul }).catch((error: unknown) => ({
    bot: created,
    error: reasonOf(error),
  }));
}
