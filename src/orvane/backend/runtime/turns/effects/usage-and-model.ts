import { isDeepEqual } from "@shared/values/deep-equal";
import { notifyThreadChange } from "../../bots/bot-events";
import { type LiveThread, lastRuntimeModelId, mayHaveOlderMessages } from "../../threads/live-threads";
import { messagesWithoutSteers } from "../../threads/messages-without-steers";
import { scheduleBotFrame } from "../publish";
import { sumThreadUsage } from "./thread-usage";

const models = new WeakMap<LiveThread, string | undefined>();

/** Updates the thread's token usage and model from its assistant messages, and notifies the UI if either changed. */
export function updateUsageAndModel(live: LiveThread): void {
  const { bot, threadId } = live;
  const total = sumThreadUsage(messagesWithoutSteers(live));
  const usage = total && mayHaveOlderMessages(bot, threadId) ? { ...total, isPartial: true } : total;
  const model = lastRuntimeModelId(threadId);
  if (isDeepEqual(usage, bot.usage.get(threadId)) && model === models.get(live)) return;
  if (usage) bot.usage.set(threadId, usage);
  else bot.usage.delete(threadId);
  models.set(live, model);
  scheduleBotFrame(live);
  notifyThreadChange(bot, threadId);
}
