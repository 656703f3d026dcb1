import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { withUnread } from "../reducer/bots";
import type { StoreAccess } from "./effect";
import { request } from "./request";

/** Tells the backend that the person has seen a thread. A failure changes nothing: the next look tells it again. */
export async function markBotRead(botId: string, threadId: string): Promise<void> {
  await request("POST", ["bots", botId, "read"], { threadId }).catch(() => {});
}

/** Has the backend bring a thread up to date that the person looks at. What it finds, or why not, comes as frames. */
export async function lookAtThread(threadId: string): Promise<void> {
  await request("GET", ["threads", threadId, "messages"]).catch(() => {});
}

export async function markGroupRead(groupId: string): Promise<void> {
  await request("POST", ["groups", groupId, "read"]).catch(() => {});
}

/** The record as it stands once its thread on screen has been seen. */
export function seenBot(bot: Bot, threadId: string | null, { state }: Pick<StoreAccess, "state">): Bot {
  const { activeView, selectedId, markedUnreadId } = state();
  const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
  if (!task?.unread || threadId === markedUnreadId || activeView !== "chat" || selectedId !== bot.id) return bot;
  void markBotRead(bot.id, task.threadId);
  return withUnread(bot, false, task.threadId);
}

export function seenGroup(group: Group, { state }: Pick<StoreAccess, "state">): Group {
  if (!group.unread || group.id !== state().selectedId || state().isChatCovered) return group;
  void markGroupRead(group.id);
  return { ...group, unread: false };
}
