import { groupResponders } from "@shared/rooms/responders";
import { ownWords } from "@/lib/attachments/request-text";
import type { ChatMessage } from "@/lib/records/message";
import { findBot } from "../bots/registry";
import { relayRunOf } from "./group-chat-activity";
import { changeRoomThread, findRoomThread } from "./group-chat-list";
import { isNote, messageText, type RoomThread } from "./group-chat-records";
import { roomMemberIdentity, roomMembersOf } from "./transcript";

/**
 * Returns the time of the newest message that each bot has received, by bot id. The relay does not say what it has told
 * the bots, so this looks for its prompts in their sessions.
 */
export function receivedUpTo(thread: RoomThread): RoomThread["relayedUpTo"] {
  const { threadId, relay, seats, relayedUpTo, unrelayedId, userMessages } = thread;
  if (relay !== "server") return relayedUpTo;
  const { speaking } = relayRunOf(threadId) ?? {};
  const unrelayed = userMessages.find(({ id }) => id === unrelayedId);
  const times = Object.entries(seats).map(([botId, sessionId]) => {
    const rows = findBot(botId)?.messages.get(sessionId) ?? [];
    const toldAt = toldUpTo(thread, rows, speaking?.bot_id === botId);
    // A bot cannot have received a message that the relay lacks. If only the response of the relay was lost, however,
    // the relay has the message and a prompt contains it.
    const isTold = !unrelayed || rows.some((row) => isPromptFor(unrelayed, row));
    return [botId, Math.max(relayedUpTo[botId] ?? 0, isTold ? toldAt : Math.min(toldAt, unrelayed.at - 1))] as const;
  });
  return { ...relayedUpTo, ...Object.fromEntries(times) };
}

/** The time up to which the prompts in a bot's session contain the conversation. */
function toldUpTo({ userMessages }: RoomThread, rows: readonly ChatMessage[], isSpeaking: boolean): number {
  // A prompt without an answer may not have reached the bot. While the bot is speaking, it has its newest prompt: that
  // of the running turn or, if its computer is still starting, that of an earlier one.
  const answer = isSpeaking ? rows.length : rows.findLastIndex(({ role }) => role === "bot");
  const prompts = rows.slice(0, Math.max(0, answer)).filter(({ role }) => role === "user");
  const promptedAt = prompts.at(-1)?.at ?? 0;
  // A prompt may lack a message that was sent right before it, because the relay received that message too late.
  const earlier = userMessages.filter((message) => message.at <= promptedAt && !isNote(message));
  const isTold = (message: ChatMessage) => {
    const [firstLine = ""] = messageText(message).split("\n");
    return prompts.some((prompt) => messageText(prompt).includes(firstLine));
  };
  const late = earlier[earlier.findLastIndex(isTold) + 1];
  return late ? late.at - 1 : promptedAt;
}

function isPromptFor(message: ChatMessage, row: ChatMessage): boolean {
  return row.role === "user" && row.at >= message.at && messageText(row).endsWith(messageText(message));
}

/** Records that the relay lacks a message of the user, or that it has one that was returned to the composer. */
export function markAsUnrelayed(threadId: string, messageId: string): void {
  changeRoomThread(threadId, ({ unrelayedId, userMessages }) => ({
    unrelayedId: userMessages.some(({ id }) => id === unrelayedId) ? unrelayedId : messageId,
  }));
}

/**
 * Records that the relay lacks the messages right before this one that address no bot. This was recorded when they were
 * sent, but another window that stored the thread at the same moment may have overwritten it.
 */
export function markUnaddressedAsUnrelayed(threadId: string, messageId: string): void {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) return;
  const members = roomMembersOf(room).map(roomMemberIdentity);
  const prompts = Object.entries(thread.seats).flatMap(([botId, id]) => findBot(botId)?.messages.get(id) ?? []);
  // Also search the prompts. If the default responder has changed, a message that the relay has may now seem to address
  // no bot.
  const isRelayed = (message: ChatMessage) =>
    groupResponders(ownWords(messageText(message)), members, room).length > 0 ||
    prompts.some((row) => isPromptFor(message, row));
  const messages = thread.userMessages.filter((message) => !isNote(message));
  const index = messages.findIndex(({ id }) => id === messageId);
  const earlier = messages.slice(0, index);
  const first = earlier[earlier.findLastIndex(isRelayed) + 1];
  if (first) markAsUnrelayed(threadId, first.id);
}

/**
 * Makes the next request to the relay include the conversation, because the relay's copy differs from it since this
 * message.
 */
export function forgetRelayedConversation(threadId: string, messageId: string): void {
  changeRoomThread(threadId, (thread) => ({ relay: undefined, relayedUpTo: receivedUpTo(thread) }));
  markAsUnrelayed(threadId, messageId); // after a reload, the relay's last run sets `relay` again
}
