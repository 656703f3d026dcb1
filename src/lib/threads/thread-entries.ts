import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { QueuedMessages } from "@/lib/records/frame";
import type { Task } from "@/lib/records/task";
import { type Presence, presenceOf } from "./presence";
import { threadUrgency } from "./thread-order";
import { isThreadWaiting, isThreadWorking, threadNeedsAttention } from "./thread-state";

export interface ThreadEntry extends Task {
  readonly queued: boolean;
}

/** A thread that needs attention, outside its own bot's list. */
export interface AttentionEntry {
  readonly botId: string;
  readonly botName: string;
  readonly task: ThreadEntry;
}

/** The bot's threads that wait on the person, work, are queued or unread. Runs of automations are left out. */
export function botThreadEntries(bot: Bot, pendingQueued: QueuedMessages): ThreadEntry[] {
  return threadsOf(bot)
    .filter(({ ownership }) => ownership !== "automated")
    .map((task) => ({ ...task, queued: (pendingQueued[task.threadId]?.length ?? 0) > 0 }))
    .filter(threadNeedsAttention);
}

/** The same across all bots that are not hidden, the most urgent first. */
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

/** The bots that wait on the person, and after them those that work. */
export function activeBotPresence(
  bots: readonly Bot[],
  pendingQueued: QueuedMessages,
): { readonly bot: Bot; readonly presence: Presence }[] {
  const known = bots
    .filter((bot) => !bot.hidden)
    .map((bot) => {
      const entries = botThreadEntries(bot, pendingQueued);
      const waiting = bot.activity === "waiting-on-you" || entries.some(isThreadWaiting);
      const working = bot.busy || entries.some(isThreadWorking);
      return { bot, presence: presenceOf({ waiting, working }) };
    });
  return [
    ...known.filter(({ presence }) => presence === "waiting"),
    ...known.filter(({ presence }) => presence === "working"),
  ];
}

/** A bot may have a current thread that has not been listed yet. */
function threadsOf(bot: Bot): readonly Task[] {
  if (bot.tasks.length > 0 || !bot.threadId) return bot.tasks;
  const { threadId, busy, activity, unread } = bot;
  return [{ threadId, title: translate("task.newShort"), createdAt: 0, updatedAt: 0, busy, activity, unread }];
}
