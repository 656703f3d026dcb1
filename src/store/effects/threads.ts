import { botDraftId } from "@/lib/drafts/draft";
import { moveDraft } from "@/lib/drafts/move-draft";
import type { Bot, ThreadFolder } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { unreadFolderThreads } from "@/lib/threads/unread-folder-threads";
import { awaitsNewThread } from "../app-state";
import type { Effects, StoreAccess } from "./effect";
import { markBotReadIfVisible, markOpenThreadRead } from "./read-state";
import { type BotResponse, createRecord, MESSAGE_PAGE_SIZE, PAGE_QUERY, request } from "./request";

export const threadEffects = {
  async newTask({ botId, projectId }, store, before) {
    store.beginNewest(shownThreadRequestKey(botId));
    if (before.bots.some(({ id, beforeNewThread }) => id === botId && beforeNewThread)) return; // a thread is already being created
    try {
      const bot = await store.trackThreadCreation(botId, createThread(store, botId, projectId));
      const isAwaited = store.state().bots.some((shown) => shown.id === botId && awaitsNewThread(shown));
      if (isAwaited) store.applyAction({ type: "taskSwitched", bot: markBotReadIfVisible(bot, bot.threadId, store) });
      // The user switched away. The composer moves the draft only when the new thread opens, so move it here.
      else moveDraft(botDraftId(botId, ""), botDraftId(botId, bot.threadId));
    } finally {
      store.applyAction({ type: "newTaskSettled", botId });
    }
  },

  /** Shows the thread, unless the user has switched to another one in the meantime. */
  async switchTask({ botId, threadId }, store) {
    const isNewest = store.beginNewest(shownThreadRequestKey(botId));
    try {
      const { bot } = await request<BotResponse>("POST", ["bots", botId, "tasks", threadId], {}, PAGE_QUERY);
      if (bot && isNewest()) store.applyAction({ type: "taskSwitched", bot });
    } finally {
      if (isNewest()) store.dispatch({ type: "switchTaskSettled", botId });
    }
  },

  /** Marks the shown thread as read now, because no thread counts as open while another one is loading. */
  switchTaskSettled: (_action, store) => markOpenThreadRead(store),

  renameTask({ botId, threadId, title }, store) {
    store.threadSettings.write(botId, threadId, { title });
  },

  async updateTask({ botId, threadId, patch }, store) {
    if (threadId) return store.threadSettings.write(botId, threadId, patch);
    const createdId = await store.resolveThreadId(botId, threadId);
    if (createdId) store.dispatch({ type: "updateTask", botId, threadId: createdId, patch });
  },

  async deleteTask({ botId, threadId }, store) {
    applyResponse(store, await request("DELETE", ["bots", botId, "tasks", threadId]));
  },

  async switchBranch({ botId, threadId, messageId }) {
    await request("POST", ["bots", botId, "active-branch"], { messageId, threadId });
  },

  async loadOlderMessages({ threadId }, store, before) {
    if (before.loadingOlder[threadId]) return;
    const generation = before.transcriptGeneration[threadId] ?? 0;
    const shown = [...before.bots, ...before.groups].find((owner) => owner.threadId === threadId);
    const first = shown?.messages?.[0];
    const finishLoading = (messages: readonly ChatMessage[], hasMore: boolean) =>
      store.applyAction({ type: "olderMessages", threadId, generation, messages, hasMore });
    if (!first) return finishLoading([], false);
    try {
      const query = { limit: MESSAGE_PAGE_SIZE, before: first.id };
      const page = await request<OlderPage>("GET", ["threads", threadId, "messages"], undefined, { query });
      finishLoading(page.messages ?? [], page.hasMore === true);
    } catch (error) {
      finishLoading([], true);
      throw error;
    }
  },

  async createProject({ botId, name, emoji, onCreated }, store) {
    const response = await createRecord<FolderResponse>(store, ["bots", botId, "projects"], { name, emoji });
    applyResponse(store, response);
    onCreated?.(response.project);
  },

  async updateProject({ botId, projectId, patch, onSaved }, store) {
    applyResponse(store, await request("PATCH", ["bots", botId, "projects", projectId], patch));
    onSaved?.();
  },

  async deleteProject({ botId, projectId, onDeleted }, store) {
    applyResponse(store, await request("DELETE", ["bots", botId, "projects", projectId]));
    onDeleted?.();
  },

  async markFolderRead({ botId, projectId, onSaved }, store, before) {
    const bot = before.bots.find(({ id }) => id === botId);
    for (const threadId of bot ? unreadFolderThreads(bot, projectId) : []) {
      await request("POST", ["bots", botId, "read"], { threadId });
      store.applyAction({ type: "threadRead", botId, threadId });
    }
    onSaved?.();
  },

  async reorderProjects({ botId, projectIds, onSaved }, store) {
    applyResponse(store, await request("PATCH", ["bots", botId, "projects", "order"], { projectIds }));
    onSaved?.();
  },
} satisfies Effects;

interface FolderResponse extends BotResponse {
  readonly project: ThreadFolder;
}

interface OlderPage {
  readonly messages?: readonly ChatMessage[];
  readonly hasMore?: boolean;
}

async function createThread(store: StoreAccess, botId: string, projectId: string | undefined): Promise<Bot> {
  await store.botSettings.flush(botId); // the new thread inherits the bot's settings
  const { bot } = await createRecord<{ readonly bot: Bot }>(store, ["bots", botId, "tasks"], { projectId });
  return bot;
}

/** The `beginNewest` key of the requests that decide which thread of a bot is shown. */
export function shownThreadRequestKey(botId: string): string {
  return `thread of ${botId}`;
}

function applyResponse(store: StoreAccess, { bot }: BotResponse): void {
  if (bot) store.applyAction({ type: "botPatched", bot });
}
