import type { Bot } from "@/lib/records/bot";

/**
 * The bot as seen through one of its threads, whose settings and state go before the bot's own. A thread that the bot
 * does not list gives the bot as it is.
 */
export function taskView<Seen extends Bot>(bot: Seen, threadId: string = bot.threadId): Seen {
  const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
  if (!task) return bot;
  return {
    ...bot,
    threadId,
    modelSelection: task.modelSelection ?? bot.modelSelection,
    // The bot's level does not overrule a thread that only knows whether to approve by itself.
    approvalMode: task.approvalMode ?? (task.autoApprove === undefined ? bot.approvalMode : undefined),
    autoApprove: task.autoApprove ?? bot.autoApprove,
    alwaysAllow: task.alwaysAllow ?? bot.alwaysAllow,
    busy: task.busy,
    activity: task.activity,
    unread: task.unread ?? bot.unread,
    pinnedMessageId: task.pinnedMessageId,
    turnStartedAt: task.turnStartedAt ?? null,
  };
}
