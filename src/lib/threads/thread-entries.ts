import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { QueuedMessages } from "@/lib/records/stream-frame";
import type { Task } from "@/lib/records/task";
import { type Presence, presenceOf } from "./presence";
import { shownMessages } from "./shown-messages";
import { orderThreads, threadUrgency } from "./thread-order";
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

/** The bot's waiting, working, queued or unread threads. An automation's runs are listed only while they wait. */
export function botThreadEntries(bot: Bot, pendingQueued: QueuedMessages): ThreadEntry[] {
  return botThreads(bot).flatMap((task) => {
    const queued = hasQueuedMessages(task.threadId, pendingQueued);
    const isListed = task.ownership === "automated" ? isThreadWaiting(task) : queued || threadNeedsAttention(task);
    return isListed ? [{ ...task, queued }] : [];
  });
}

/** The parts of the store that the lists of active threads need. */
export interface Conversations {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  readonly pendingQueued: QueuedMessages;
}

/**
 * The threads that need attention across all visible bots, most urgent first. Includes the threads of group chats in
 * which a bot waits for the user.
 */
export function allThreadEntries(
  { bots, groups, pendingQueued }: Conversations,
  exceptBotId?: string | null,
): AttentionEntry[] {
  const own = bots
    .filter((bot) => !bot.hidden && bot.id !== exceptBotId)
    .flatMap((bot) => botThreadEntries(bot, pendingQueued).map((task) => ({ botId: bot.id, botName: bot.name, task })));
  return [...groups.flatMap((group) => waitingGroupThreads(group, bots)), ...own].toSorted(
    (one, other) => threadUrgency(one.task) - threadUrgency(other.task),
  );
}

function waitingGroupThreads({ name, tasks }: Group, bots: readonly Bot[]): AttentionEntry[] {
  return tasks.flatMap(({ threadId, title, createdAt, waitingBotId }) => {
    const bot = bots.find(({ id }) => id === waitingBotId);
    if (!bot) return [];
    const task = { threadId, title, createdAt, updatedAt: createdAt, busy: false, activity: "waiting-on-you" } as const;
    return { botId: bot.id, botName: `${bot.name} · ${name}`, task: { ...task, queued: false } };
  });
}

export function groupIsWaiting({ tasks }: Group): boolean {
  return tasks.some(({ waitingBotId }) => waitingBotId !== undefined);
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

export interface ActiveBot {
  readonly bot: Bot;
  readonly presence: Presence;
  /** The id of the bot's most urgent thread, which opens on a click. */
  readonly threadId: string;
}

/**
 * The bots that are waiting for the user, followed by those that are working, in their own threads or in a group chat.
 */
export function activeBotPresence({ bots, groups, pendingQueued }: Conversations): ActiveBot[] {
  const inGroups = groups.flatMap((group) => waitingGroupThreads(group, bots));
  const known = bots
    .filter((bot) => !bot.hidden)
    .map((bot): ActiveBot => {
      const presence = botPresence(bot, pendingQueued);
      const asking = presence === "waiting" ? undefined : inGroups.find(({ botId }) => botId === bot.id);
      if (asking) return { bot, presence: "waiting", threadId: asking.task.threadId };
      const group = groups.find(({ busyBotId }) => busyBotId === bot.id);
      if (group && presence !== "waiting" && presence !== "working")
        return { bot, presence: "working", threadId: group.threadId };
      const [first] = orderThreads(botThreadEntries(bot, pendingQueued), bot.threadId);
      return { bot, presence, threadId: first?.threadId ?? bot.threadId };
    });
  return [
    ...known.filter(({ presence }) => presence === "waiting"),
    ...known.filter(({ presence }) => presence === "working"),
  ];
}

export function hasQueuedMessages(threadId: string, pendingQueued: QueuedMessages): boolean {
  return (pendingQueued[threadId]?.length ?? 0) > 0;
}

/** The bot's threads. If none is listed yet, returns a placeholder for its current thread. */
export function botThreads(bot: Bot): readonly Task[] {
  if (bot.tasks.length > 0 || !bot.threadId) return bot.tasks;
  const { threadId, busy, activity, unread } = bot;
  return [{ threadId, title: "", createdAt: 0, updatedAt: 0, busy, activity, unread }];
}
