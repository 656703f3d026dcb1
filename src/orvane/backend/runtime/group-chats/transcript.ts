import type { ChatMessage, MessageSender, TextMessage } from "@/lib/records/message";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { findBot, findBotByThread } from "../bots/registry";
import { readBotPrefs } from "../preferences/bot-preferences";
import { derivedColor } from "../serialize/derived-look";
import { mayHaveOlderMessages } from "../threads/live-threads";
import { quoteBeginning } from "../turns/send/reply-note";
import { findRoomThread, type RoomThreadPlace } from "./group-chat-list";
import { messageText, type RoomRecord, type RoomThread } from "./group-chat-records";

/** A member's name and avatar, as shown in the group chat. */
export interface MemberIdentity {
  readonly id: string;
  readonly name: string;
  readonly color: string;
  readonly hidden: boolean;
}

/** One session of a group chat's thread whose replies belong to its conversation. */
export interface RoomSeat {
  readonly bot: BotRecord;
  readonly sessionId: string;
}

/** The member bots that still exist, in member order. */
export function roomMembersOf({ memberIds }: Pick<RoomRecord, "memberIds">): readonly BotRecord[] {
  return memberIds.flatMap((id) => findBot(id) ?? []);
}

export function roomMemberIdentity(bot: BotRecord): MemberIdentity {
  const { color, hidden } = readBotPrefs(botIdOf(bot));
  return { id: botIdOf(bot), name: bot.project.name, color: color ?? derivedColor(bot), hidden: hidden === true };
}

export function senderOf(bot: BotRecord, threadId?: string): MessageSender {
  const { id: botId, name, color } = roomMemberIdentity(bot);
  return { botId, name, color, ...(threadId !== undefined && { threadId }) };
}

/**
 * The seats whose replies the thread shows: first replaced ones, then current ones. The replies of a bot stay when it
 * leaves the group chat.
 */
export function shownSeats(room: RoomRecord, { seats, retiredSeats }: RoomThread): readonly RoomSeat[] {
  const retired = retiredSeats.flatMap(({ botId, sessionId }) => {
    const bot = findBot(botId);
    return bot ? { bot, sessionId } : [];
  });
  const current = [...new Set([...room.memberIds, ...Object.keys(seats)])].flatMap((botId) => {
    const [bot, sessionId] = [findBot(botId), seats[botId]];
    return bot && sessionId ? { bot, sessionId } : [];
  });
  return [...retired, ...current];
}

/**
 * The rows of a seat's session that the group chat shows: those that the bot wrote. The prompts are hidden, because
 * they repeat other messages of the group chat.
 */
export function seatRows({ bot, sessionId }: RoomSeat): readonly ChatMessage[] {
  return (bot.messages.get(sessionId) ?? []).filter(({ role }) => role === "bot");
}

export function asGroupChatMessage({ bot, sessionId }: RoomSeat, { parentId: _, ...row }: ChatMessage): ChatMessage {
  return { ...row, from: senderOf(bot, sessionId) };
}

/** Returns the bots' threads of a group chat that may have older messages, which are not loaded yet. */
export function partialSeats(room: RoomRecord, thread: RoomThread): readonly RoomSeat[] {
  return shownSeats(room, thread).filter(({ bot, sessionId }) => mayHaveOlderMessages(bot, sessionId));
}

/** Whether the thread of a bot or group chat may have older messages than those that are loaded. */
export function isThreadPartial(threadId: string): boolean {
  const place = findRoomThread(threadId);
  if (!place) return mayHaveOlderMessages(findBotByThread(threadId), threadId);
  return partialSeats(place.room, place.thread).length > 0;
}

/** The thread's messages in chronological order: the user's messages and the replies from all seats. */
export function roomTranscript(room: RoomRecord, thread: RoomThread): readonly ChatMessage[] {
  const replies = shownSeats(room, thread).flatMap((seat) =>
    seatRows(seat).map((row) => asGroupChatMessage(seat, row)),
  );
  return [...thread.userMessages, ...replies].toSorted((one, other) => one.at - other.at);
}

/** The user's message as the bots receive it. If it is a reply, it begins with a quote of the original message. */
export function textForBots({ room, thread }: RoomThreadPlace, { text, replyToId }: TextMessage): string {
  const target = roomTranscript(room, thread).find(({ id }) => id === replyToId);
  if (!target) return text;
  // Quote the user's own messages with their attachment tags, so that the bot knows which file is meant.
  const quoted = target.kind === "text" && target.role === "user" ? target.text : messageText(target);
  return `${quoteBeginning(quoted)}\n\n${text}`;
}

/** The text of an earlier message for a bot that has missed it, without attachments. */
export function quotedText(place: RoomThreadPlace, row: ChatMessage): string {
  const text = messageText(row);
  return row.kind === "text" && row.role === "user" && text ? textForBots(place, { ...row, text }) : text;
}

/**
 * The part of the transcript for which the replies of all seats are loaded. In the part before, the user's questions
 * would seem to be unanswered.
 */
export function loadedTranscript(room: RoomRecord, thread: RoomThread): readonly ChatMessage[] {
  const startsAt = Math.max(0, ...partialSeats(room, thread).flatMap((seat) => seatRows(seat)[0]?.at ?? []));
  return roomTranscript(room, thread).filter(({ at }) => at >= startsAt);
}
