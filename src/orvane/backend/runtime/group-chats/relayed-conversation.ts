import type { ChatMessage } from "@/lib/records/message";
import { findBot } from "../bots/registry";
import { relayRunOf } from "./group-chat-activity";
import { changeRoomThread } from "./group-chat-list";
import type { RoomThread } from "./group-chat-records";

/**
 * Returns the time of the newest message that each bot has received, by bot id. The relay does not say what it has told
 * the bots, so this looks for its prompts in their sessions.
 */
export function receivedUpTo({ threadId, relay, seats, relayedUpTo }: RoomThread): RoomThread["relayedUpTo"] {
  if (relay !== "server") return relayedUpTo;
  const { speaking } = relayRunOf(threadId) ?? {};
  const times = Object.entries(seats).map(([botId, sessionId]) => {
    const promptedAt = lastAnsweredPrompt(findBot(botId)?.messages.get(sessionId) ?? [])?.at ?? 0;
    const startedAt = speaking?.bot_id === botId ? speaking.since : 0;
    return [botId, Math.max(relayedUpTo[botId] ?? 0, promptedAt, startedAt)] as const;
  });
  return { ...relayedUpTo, ...Object.fromEntries(times) };
}

/** Ignores a prompt without an answer, because it may not have reached the bot. */
function lastAnsweredPrompt(rows: readonly ChatMessage[]): ChatMessage | undefined {
  const answer = rows.findLastIndex(({ role }) => role === "bot");
  return rows.slice(0, Math.max(0, answer)).findLast(({ role }) => role === "user");
}

/** Makes the next request to the relay include the conversation, because the relay's copy differs from it. */
export function forgetRelayedConversation(threadId: string): void {
  changeRoomThread(threadId, (thread) => ({ relay: undefined, relayedUpTo: receivedUpTo(thread) }));
}
