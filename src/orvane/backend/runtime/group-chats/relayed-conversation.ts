import type { ChatMessage } from "@/lib/records/message";
import { findBot } from "../bots/registry";
import { relayRunOf } from "./group-chat-activity";
import { changeRoomThread } from "./group-chat-list";
import { isNote, messageText, type RoomThread } from "./group-chat-records";

/**
 * Returns the time of the newest message that each bot has received, by bot id. The relay does not say what it has told
 * the bots, so this looks for its prompts in their sessions.
 */
export function receivedUpTo(thread: RoomThread): RoomThread["relayedUpTo"] {
  const { threadId, relay, seats, relayedUpTo } = thread;
  if (relay !== "server") return relayedUpTo;
  const { speaking } = relayRunOf(threadId) ?? {};
  const times = Object.entries(seats).map(([botId, sessionId]) => {
    const promptedAt = toldUpTo(thread, findBot(botId)?.messages.get(sessionId) ?? []);
    const startedAt = speaking?.bot_id === botId ? speaking.since : 0;
    return [botId, Math.max(relayedUpTo[botId] ?? 0, promptedAt, startedAt)] as const;
  });
  return { ...relayedUpTo, ...Object.fromEntries(times) };
}

/** The time up to which the prompts in a bot's session contain the conversation. */
function toldUpTo({ userMessages }: RoomThread, rows: readonly ChatMessage[]): number {
  // A prompt without an answer may not have reached the bot.
  const answer = rows.findLastIndex(({ role }) => role === "bot");
  const prompts = rows.slice(0, Math.max(0, answer)).filter(({ role }) => role === "user");
  const promptedAt = prompts.at(-1)?.at ?? 0;
  // A message that was written right before the prompt may have arrived at the relay after it.
  const earlier = userMessages.filter((message) => message.at <= promptedAt && !isNote(message));
  const isTold = (message: ChatMessage) => {
    const [firstLine = ""] = messageText(message).split("\n");
    return prompts.some((prompt) => messageText(prompt).includes(firstLine));
  };
  const late = earlier[earlier.findLastIndex(isTold) + 1];
  return late ? late.at - 1 : promptedAt;
}

/** Makes the next request to the relay include the conversation, because the relay's copy differs from it. */
export function forgetRelayedConversation(threadId: string): void {
  changeRoomThread(threadId, (thread) => ({ relay: undefined, relayedUpTo: receivedUpTo(thread) }));
}
