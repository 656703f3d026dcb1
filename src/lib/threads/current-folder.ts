import type { Bot, ThreadFolder } from "@/lib/records/bot";

/** The folder of the bot's current thread. A new thread is filed there too. */
export function currentFolder({ threadId, tasks, projects }: Bot): ThreadFolder | undefined {
  const folderId = tasks.find((task) => task.threadId === threadId)?.projectId;
  return projects.find(({ id }) => id === folderId);
}
