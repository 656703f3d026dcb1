import type { Bot } from "@/lib/records/bot";
import { activeBranch } from "@/lib/threads/active-branch";

/** When something last happened with the bot: now while it works, 0 when nothing ever did. */
export function botLastActivityAt(bot: Bot, now = Date.now()): number {
  if (bot.busy) return now;
  const lastMessageAt = activeBranch(bot).at(-1)?.at ?? 0;
  return Math.max(0, lastMessageAt, ...bot.tasks.map(({ updatedAt, createdAt }) => updatedAt || createdAt));
}

/** Runs of automations do not count. A bot can be unread without one of its listed threads being so. */
export function botUnreadCount(bot: Bot): number {
  const unread = bot.tasks.filter((task) => task.unread && task.ownership !== "automated").length;
  return unread || (bot.unread ? 1 : 0);
}
