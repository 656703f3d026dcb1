import { ignored } from "@shared/errors/ignored";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { openThreadId } from "../app-state";
import { withUnread } from "../reducer/bots";
import type { StoreAccess } from "./effect";
import { request } from "./request";

const NEXT_VIEW_RETRIES = "the next view of the thread marks it again";

/** Marks a thread as read on the backend. */
export async function markBotRead(botId: string, threadId: string): Promise<void> {
  await request("POST", ["bots", botId, "read"], { threadId }).catch(ignored(NEXT_VIEW_RETRIES));
}

/** Makes the backend refresh a thread. New messages or errors arrive over the event stream. */
export async function refreshThread(threadId: string): Promise<void> {
  await request("GET", ["threads", threadId, "messages"]).catch(ignored("the event stream brings the error"));
}

export async function markGroupRead(groupId: string): Promise<void> {
  await request("POST", ["groups", groupId, "read"]).catch(ignored(NEXT_VIEW_RETRIES));
}

/** If the thread is unread and visible, marks it as read on the backend and in the returned record. */
export function markBotReadIfVisible(bot: Bot, threadId: string | null, { state }: Pick<StoreAccess, "state">): Bot {
  if (document.visibilityState === "hidden") return bot;
  const { activeView, selectedId, markedUnreadId } = state();
  const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
  if (!task?.unread || threadId === markedUnreadId || activeView !== "chat" || selectedId !== bot.id) return bot;
  void markBotRead(bot.id, task.threadId);
  return withUnread(bot, false, task.threadId);
}

/**
 * Marks the open thread as read. Call it when the thread becomes visible, because replies may have arrived before that.
 */
export function markOpenThreadRead(store: Pick<StoreAccess, "state" | "applyAction">): void {
  const { bots, groups, selectedId } = store.state();
  const threadId = openThreadId(store.state());
  const bot = bots.find(({ id }) => id === selectedId);
  const group = groups.find(({ id }) => id === selectedId);
  const read = bot && markBotReadIfVisible(bot, threadId, store);
  // Without `isLive`, the reducer would keep the stored unread marks.
  if (read && read !== bot) store.applyAction({ type: "botPatched", bot: read, isLive: true });
  if (group?.unread) store.applyAction({ type: "groupPatched", group: markGroupReadIfVisible(group, store) });
}

/** Like `markBotReadIfVisible`, for a group. */
export function markGroupReadIfVisible(group: Group, { state }: Pick<StoreAccess, "state">): Group {
  const isVisible = document.visibilityState !== "hidden" && openThreadId(state()) !== null;
  if (!group.unread || !isVisible || group.id !== state().selectedId) return group;
  void markGroupRead(group.id);
  return { ...group, unread: false };
}
