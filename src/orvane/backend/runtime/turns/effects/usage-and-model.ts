import { isDeepEqual } from "@shared/values/deep-equal";
import { notifyThreadChange } from "../../bots/bot-events";
import { type LiveThread, lastRuntimeModelId, mayHaveOlderMessages } from "../../threads/live-threads";
import { messagesWithoutSteers } from "../../threads/messages-without-steers";
import { scheduleBotFrame } from "../publish";
import { sumThreadUsage } from "./thread-usage";

const models = new WeakMap<LiveThread, string | undefined>();

/** Updates the thread's token usage and model from its assistant messages, and notifies the UI if either changed. */
export function updateUsageAndModel(live: LiveThread): void {
  const { bot, threadId, conversation } = live;
  const total = sumThreadUsage(messagesWithoutSteers(live));
  // The agent no longer lists the replies that an edit or a retry has replaced, but they have been paid for.
  const hasReplacedReplies = conversation.sideRows.some(({ role, turnId }) => role === "bot" && turnId !== undefined);
  const isPartial = hasReplacedReplies || mayHaveOlderMessages(bot, threadId);
  const usage = total && isPartial ? { ...total, isPartial } : total;
  const model = lastRuntimeModelId(threadId);
  if (isDeepEqual(usage, bot.usage.get(threadId)) && model === models.get(live)) return;
  if (usage) bot.usage.set(threadId, usage);
  else bot.usage.delete(threadId);
  models.set(live, model);
  scheduleBotFrame(live);
  notifyThreadChange(bot, threadId);
}
