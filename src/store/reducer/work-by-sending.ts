import type { Activity } from "@/lib/records/task";
import type { StoredBot } from "../app-state";
import { changeItem } from "./changes";
import { isCopy } from "./transcript";

/**
 * Shows the bot as working as soon as a message is sent. The backend's activity is saved in `serverActivity` and
 * restored when the message is confirmed or rejected.
 */
export function workBySending(bot: StoredBot): StoredBot {
  return bot.busy ? bot : { ...withActivity(bot, "working"), toldActivity: bot.activity };
}

/** Call after merging a backend record: the bot still appears to work while optimistic messages are pending. */
export function workAsTold(bot: StoredBot): StoredBot {
  const { activity, toldActivity } = bot;
  if (toldActivity === undefined) return bot;
  if (bot.busy || !bot.messages.some(isCopy)) return { ...bot, toldActivity: undefined };
  return { ...withActivity(bot, "working"), toldActivity: activity };
}

/** Restores the backend's activity once no optimistic message is left. */
export function workAfterSending(bot: StoredBot): StoredBot {
  const { toldActivity } = bot;
  if (toldActivity === undefined || bot.messages.some(isCopy)) return bot;
  return { ...withActivity(bot, toldActivity), toldActivity: undefined };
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
