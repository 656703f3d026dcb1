import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { QueuedMessages } from "@/lib/records/frame";
import type { Task } from "@/lib/records/task";
import { type Presence, presenceOf } from "./presence";
import { shownMessages } from "./shown-messages";
import { threadUrgency } from "./thread-order";
import { isThreadWaiting, isThreadWorking, threadNeedsAttention } from "./thread-state";

export interface ThreadEntry extends Task {
  readonly queued: boolean;
}

/** A thread that needs attention, with its bot, for lists that span several bots. */
export interface AttentionEntry {
  readonly botId: string;
  readonly botName: string;
  readonly task: ThreadEntry;
}

/** The bot's waiting, working, queued or unread threads, excluding automation runs. */
export function botThreadEntries(bot: Bot, pendingQueued: QueuedMessages): ThreadEntry[] {
  return botThreads(bot).flatMap((task) => {
    const queued = hasQueuedMessages(task.threadId, pendingQueued);
    return task.ownership !== "automated" && (queued || threadNeedsAttention(task)) ? [{ ...task, queued }] : [];
  });
}

/** The threads that need attention across all visible bots, most urgent first. */
export function allThreadEntries(
  bots: readonly Bot[],
  pendingQueued: QueuedMessages,
  exceptBotId?: string | null,
): AttentionEntry[] {
  return bots
    .filter((bot) => !bot.hidden && bot.id !== exceptBotId)
    .flatMap((bot) => botThreadEntries(bot, pendingQueued).map((task) => ({ botId: bot.id, botName: bot.name, task })))
    .toSorted((one, other) => threadUrgency(one.task) - threadUrgency(other.task));
}

/** The bot's status across all its threads. "failed" considers only the current thread. */
export function botPresence(bot: Bot, pendingQueued: QueuedMessages): Presence {
  const entries = botThreadEntries(bot, pendingQueued);
  return presenceOf({
    waiting: bot.activity === "waiting-on-you" || entries.some(isThreadWaiting),
    working: bot.busy || entries.some(isThreadWorking),
    queued: entries.some(({ queued }) => queued),
    messages: shownMessages(bot),
  });
}

/** The bots that are waiting for the user, followed by those that are working. */
export function activeBotPresence(
  bots: readonly Bot[],
  pendingQueued: QueuedMessages,
): { readonly bot: Bot; readonly presence: Presence }[] {
  const known = bots.filter((bot) => !bot.hidden).map((bot) => ({ bot, presence: botPresence(bot, pendingQueued) }));
  return [
    ...known.filter(({ presence }) => presence === "waiting"),
    ...known.filter(({ presence }) => presence === "working"),
  ];
}

export function hasQueuedMessages(threadId: string, pendingQueued: QueuedMessages): boolean {
  return (pendingQueued[threadId]?.length ?? 0) > 0;
}

/** The bot's threads. If none is listed yet, a placeholder stands for its current thread. */
export function botThreads(bot: Bot): readonly Task[] {
  if (bot.tasks.length > 0 || !bot.threadId) return bot.tasks;
  const { threadId, busy, activity, unread } = bot;
  return [{ threadId, title: translate("task.newShort"), createdAt: 0, updatedAt: 0, busy, activity, unread }];
}
