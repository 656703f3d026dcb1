import type { Bot, ThreadFolder } from "@/lib/records/bot";

/** The folder of the bot's current thread. New threads are created in it. */
export function currentFolder({ threadId, tasks, projects }: Bot): ThreadFolder | undefined {
  const folderId = tasks.find((task) => task.threadId === threadId)?.projectId;
  return projects.find(({ id }) => id === folderId);
}
