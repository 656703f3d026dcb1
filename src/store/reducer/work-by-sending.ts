import type { Activity } from "@/lib/records/task";
import type { StoredBot } from "../app-state";
import { changeItem } from "./changes";
import { isCopy } from "./transcript";

/**
 * A bot reads as working from the moment that a message is sent to it. What the backend says of its work is kept
 * aside meanwhile, and counts again when the message has arrived, or was refused.
 */
export function workBySending(bot: StoredBot): StoredBot {
  return bot.busy ? bot : { ...withActivity(bot, "working"), toldActivity: bot.activity };
}

/** The bot after the backend has told what it does. */
export function workAsTold(bot: StoredBot): StoredBot {
  const { activity, toldActivity } = bot;
  if (toldActivity === undefined) return bot;
  if (bot.busy || !bot.messages.some(isCopy)) return { ...bot, toldActivity: undefined };
  return { ...withActivity(bot, "working"), toldActivity: activity };
}

/** The bot after a sent message has become one of its messages, or has been taken back. */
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
