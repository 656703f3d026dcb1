import type { Bot } from "@/lib/records/bot";

/**
 * Returns a copy of the bot with the settings and state of one of its threads. If the thread is unknown, returns the
 * bot unchanged.
 */
export function taskView<Seen extends Bot>(bot: Seen, threadId: string = bot.threadId): Seen {
  const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
  if (!task) return bot;
  return {
    ...bot,
    threadId,
    modelSelection: task.modelSelection ?? bot.modelSelection,
    // A thread's own `autoApprove` takes precedence over the bot's approval level.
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
