import { notifyThreadChange } from "../../bots/announce";
import { type LiveThread, lastRuntimeModelId } from "../../threads/live-threads";
import { isSameValue } from "../../threads/same-value";
import { announceSoon } from "../publish";
import { threadUsageOf } from "./thread-usage";

const models = new WeakMap<LiveThread, string | undefined>();

/** Keeps what the answers say about themselves: what the thread has used, and the model that answers in it. */
export function noteAnswerFacts(live: LiveThread): void {
  const { bot, threadId, conversation } = live;
  const usage = threadUsageOf(conversation.messages);
  const model = lastRuntimeModelId(threadId);
  if (isSameValue(usage, bot.usage.get(threadId)) && model === models.get(live)) return;
  if (usage) bot.usage.set(threadId, usage);
  else bot.usage.delete(threadId);
  models.set(live, model);
  announceSoon(live);
  notifyThreadChange(bot, threadId);
}
