import { isSteer } from "@/lib/conversation/turn-reply";
import type { KnownMessage } from "./known-message";
import type { LiveThread } from "./live-threads";

/** The thread's messages, of which each user message started a turn: those sent while the bot was working are left out. */
export function messagesWithoutSteers({ bot, threadId, conversation }: LiveThread): readonly KnownMessage[] {
  const steers = new Set(bot.messages.get(threadId)?.flatMap((row) => (isSteer(row) ? (row.turnId ?? []) : [])));
  return conversation.messages.filter(({ info }) => !steers.has(info.id));
}
