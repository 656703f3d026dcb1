import type { Bot } from "@/lib/records/bot";

/** The ids of a folder's unread threads, including those that a search or scope hides. */
export function unreadFolderThreads(bot: Bot, folderId: string): string[] {
  return bot.tasks
    .filter(
      ({ projectId, threadId, unread }) =>
        projectId === folderId && (unread ?? (threadId === bot.threadId && bot.unread)),
    )
    .map(({ threadId }) => threadId);
}
