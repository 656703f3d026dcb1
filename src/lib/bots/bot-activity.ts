import type { Bot } from "@/lib/records/bot";
import { activeBranch } from "@/lib/threads/active-branch";

/** The time of the bot's last activity: `now` while it is busy, 0 if it has had none. */
export function botLastActivityAt(bot: Bot, now = Date.now()): number {
  if (bot.busy) return now;
  const lastMessageAt = activeBranch(bot).at(-1)?.at ?? 0;
  return Math.max(0, lastMessageAt, ...bot.tasks.map(({ updatedAt, createdAt }) => updatedAt || createdAt));
}

/**
 * The number of a bot's unread threads, without runs of automations. Returns 1 for an unread bot that has no unread
 * thread in its list.
 */
export function botUnreadCount(bot: Bot): number {
  const unread = bot.tasks.filter((task) => task.unread && task.ownership !== "automated").length;
  return unread || (bot.unread ? 1 : 0);
}
