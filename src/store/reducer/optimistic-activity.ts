import type { Activity } from "@/lib/records/task";
import type { StoredBot } from "../app-state";
import { changeItem } from "./changes";
import { isOptimistic } from "./transcript";

/**
 * Shows the bot as working as soon as a message is sent. The backend's activity is saved in `serverActivity` and
 * restored when the message is confirmed or rejected.
 */
export function startOptimisticActivity(bot: StoredBot): StoredBot {
  return bot.busy ? bot : { ...withActivity(bot, "working"), serverActivity: bot.activity };
}

/** Call after merging a backend record: the bot still appears to work while optimistic messages are pending. */
export function reconcileActivity(bot: StoredBot): StoredBot {
  const { activity, serverActivity } = bot;
  if (serverActivity === undefined) return bot;
  if (bot.busy || !bot.messages.some(isOptimistic)) return { ...bot, serverActivity: undefined };
  return { ...withActivity(bot, "working"), serverActivity: activity };
}

/** Restores the backend's activity once no optimistic message is left. */
export function settleOptimisticActivity(bot: StoredBot): StoredBot {
  const { serverActivity } = bot;
  if (serverActivity === undefined || bot.messages.some(isOptimistic)) return bot;
  return { ...withActivity(bot, serverActivity), serverActivity: undefined };
}

function withActivity(bot: StoredBot, activity: Activity): StoredBot {
  const work = { activity, busy: activity === "working" };
  return {
    ...bot,
    ...work,
    tasks: changeItem(
      bot.tasks,
      ({ threadId }) => threadId === bot.threadId,
      (task) => ({ ...task, ...work }),
    ),
  };
}
