import { isSteer } from "@/lib/conversation/turn-reply";
import type { KnownMessage } from "./known-message";
import type { LiveThread } from "./live-threads";

/** Returns the thread's messages without those that the user sent while the bot was working. */
export function messagesWithoutSteers({ bot, threadId, conversation }: LiveThread): readonly KnownMessage[] {
  const steers = new Set(bot.messages.get(threadId)?.flatMap((row) => (isSteer(row) ? (row.turnId ?? []) : [])));
  return conversation.messages.filter(({ info }) => !steers.has(info.id));
}
