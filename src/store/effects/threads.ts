import type { ThreadFolder } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import type { Effects, StoreAccess } from "./effect";
import { type BotAnswer, MESSAGE_PAGE_SIZE, PAGE_QUERY, request } from "./request";
import { seenBot } from "./seen";

export const threadEffects = {
  newTask: ({ botId, projectId }, store) =>
    showThread(store, botId, async () => {
      await store.botSettings.flush(botId); // the thread begins with them
      return request("POST", ["bots", botId, "tasks"], { projectId });
    }),

  switchTask: ({ botId, threadId }, store) =>
    showThread(store, botId, () => request("POST", ["bots", botId, "tasks", threadId], {}, PAGE_QUERY)),

  renameTask({ botId, threadId, title }, store) {
    store.threadSettings.write(botId, threadId, { title });
  },

  updateTask({ botId, threadId, patch }, store) {
    store.threadSettings.write(botId, threadId, patch);
  },

  async deleteTask({ botId, threadId }, store) {
    takeIn(store, await request("DELETE", ["bots", botId, "tasks", threadId]));
  },

  async switchBranch({ botId, threadId, messageId }) {
    await request("POST", ["bots", botId, "active-branch"], { messageId, threadId });
  },

  async loadOlderMessages({ threadId }, store, before) {
    if (before.loadingOlder[threadId]) return;
    const generation = before.transcriptGeneration[threadId] ?? 0;
    const shown = [...before.bots, ...before.groups].find((owner) => owner.threadId === threadId);
    const first = shown?.messages?.[0];
    const answer = (messages: readonly ChatMessage[], hasMore: boolean) =>
      store.apply({ type: "olderMessages", threadId, generation, messages, hasMore });
    if (!first) return answer([], false);
    try {
      const query = { limit: MESSAGE_PAGE_SIZE, before: first.id };
      const page = await request<OlderPage>("GET", ["threads", threadId, "messages"], undefined, query);
      answer(page.messages ?? [], page.hasMore === true);
    } catch (problem) {
      answer([], true);
      throw problem;
    }
  },

  async createProject({ botId, name, emoji, onCreated }, store) {
    const answer = await request<FolderAnswer>("POST", ["bots", botId, "projects"], { name, emoji });
    takeIn(store, answer);
    onCreated?.(answer.project);
  },

  async updateProject({ botId, projectId, patch, onSaved }, store) {
    takeIn(store, await request("PATCH", ["bots", botId, "projects", projectId], patch));
    onSaved?.();
  },

  async deleteProject({ botId, projectId, onDeleted }, store) {
    takeIn(store, await request("DELETE", ["bots", botId, "projects", projectId]));
    onDeleted?.();
  },

  async reorderProjects({ botId, projectIds, onSaved }, store) {
    takeIn(store, await request("PATCH", ["bots", botId, "projects", "order"], { projectIds }));
    onSaved?.();
  },
} satisfies Effects;

interface FolderAnswer extends BotAnswer {
  readonly project: ThreadFolder;
}

interface OlderPage {
  readonly messages?: readonly ChatMessage[];
  readonly hasMore?: boolean;
}

/** Opens a thread of a bot, unless the person has asked for another one meanwhile. */
async function showThread(store: StoreAccess, botId: string, open: () => Promise<BotAnswer>): Promise<void> {
  const isNewest = store.beginNewest(`thread of ${botId}`);
  const { bot } = await open();
  if (bot && isNewest()) store.apply({ type: "taskSwitched", bot: seenBot(bot, bot.threadId, store) });
}

function takeIn(store: StoreAccess, { bot }: BotAnswer): void {
  if (bot) store.apply({ type: "botPatched", bot });
}
