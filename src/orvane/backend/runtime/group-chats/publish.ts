import type { Group } from "@/lib/records/group";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { emitFrame } from "../../events/page-events";
import { onThreadChange } from "../bots/bot-events";
import { botIdOf } from "../bots/bot-record";
import { findBot, isRoomSeat } from "../bots/registry";
import { localTurnOf, relayRunOf } from "./group-chat-activity";
import {
  changeRoom,
  changeRoomThread,
  findRoom,
  findRoomSeat,
  findRoomThread,
  type RoomThreadPlace,
} from "./group-chat-list";
import { activeRoomThread, newNote, type RoomRecord, type RoomThread, seatsOf } from "./group-chat-records";
import {
  asGroupChatMessage,
  isThreadPartial,
  loadedTranscript,
  type RoomSeat,
  seatRows,
  shownSeats,
} from "./transcript";

const REFRESH_DELAY_MS = 120;

/**
 * The rows last emitted for each thread, by message id. An unchanged row keeps its object identity, so comparing rows
 * with `===` finds the changes.
 */
const published = new Map<string, Map<string, ChatMessage>>();
/**
 * The bots' sessions whose histories were still loading when their thread was first emitted. The messages of such a
 * history are not new replies.
 */
const unloadedSeats = new Set<string>();
/** The ids of the group chats that the user has read on this page since the last new reply. */
const readSinceReply = new Set<string>();
/** The ids of the bots' sessions with new rows that are about to be emitted. */
const refreshes = new Set<string>();
/** The questions and requests that are shown, by message id, with the id of the bot's session that each belongs to. */
const openCards = new Map<string, string>();

/** Converts a group chat to the `Group` that the UI receives, without messages. */
export function serializeGroup(room: RoomRecord): Group {
  const thread = activeRoomThread(room);
  const turn = localTurnOf(room.id);
  const speaking = relayRunOf(thread.threadId)?.speaking;
  const busyBotId = turn?.botId ?? speaking?.bot_id ?? null;
  const turnStartedAt = turn?.startedAt ?? speaking?.since;
  return {
    id: room.id,
    threadId: thread.threadId,
    tasks: room.threads
      .toSorted((one, other) => other.createdAt - one.createdAt)
      .map((entry) => {
        const { threadId, title, createdAt, pinnedMessageId } = entry;
        const waitingBotId = waitingBotOf(entry);
        return {
          threadId,
          title,
          createdAt,
          ...(pinnedMessageId && { pinnedMessageId }),
          ...(waitingBotId && { waitingBotId }),
        };
      }),
    name: room.name,
    memberIds: room.memberIds,
    defaultResponder: room.defaultResponder,
    bulletin: room.bulletin,
    unread: room.unread,
    createdAt: room.createdAt,
    busyBotId,
    ...(turnStartedAt !== undefined && { turnStartedAt }),
    ...(thread.pinnedMessageId && { pinnedMessageId: thread.pinnedMessageId }),
    ...(room.section && { section: room.section }),
    setupCompletedAt: room.setupCompletedAt,
    setupSkippedAt: room.setupSkippedAt,
    working: busyBotId !== null,
  };
}

function waitingBotOf({ seats }: RoomThread): string | undefined {
  return Object.keys(seats).find((botId) => findBot(botId)?.waiting.has(seats[botId] ?? ""));
}

/** Converts a group chat to a `Group` with the messages of its open thread. */
export function serializeRoomWithMessages(room: RoomRecord): Group {
  const thread = activeRoomThread(room);
  return {
    ...serializeGroup(room),
    messages: loadedTranscript(room, thread),
    hasMore: isThreadPartial(thread.threadId),
  };
}

/** Emits the group chat's current state. Does nothing if it has been deleted. */
export function emitGroupFrame(roomId: string): void {
  const room = findRoom(roomId);
  if (room) emitFrame({ kind: "group", group: serializeGroup(room) });
}

/** Emits the thread's new and changed messages. */
export function emitRoomMessages(threadId: string): void {
  const place = findRoomThread(threadId);
  if (!place) return;
  const { room, thread } = place;
  const known = published.get(threadId);
  if (!known) for (const { sessionId } of seatsOf(thread)) unloadedSeats.add(sessionId);
  const seats = shownSeats(room, thread);
  const rows = seats.flatMap((seat) =>
    seatRows(seat).map((row) => ({ row, shown: () => asGroupChatMessage(seat, row) })),
  );
  const own = thread.userMessages.map((row) => ({ row, shown: () => row }));
  const changed = emitChangedRows(threadId, [...own, ...rows]);
  if (known) markUnread(room, thread, changed);
  for (const seat of seats) if (isLoaded(seat)) unloadedSeats.delete(seat.sessionId);
}

function isLoaded({ bot, sessionId }: RoomSeat): boolean {
  return bot.messages.has(sessionId);
}

/** Adds a local note, such as an error, to a group chat's thread and emits it. */
export function addNote(threadId: string, fields: Pick<TextMessage, "text" | "from">): void {
  changeRoomThread(threadId, (thread) => ({ userMessages: [...thread.userMessages, newNote(thread, fields)] }));
  emitRoomMessages(threadId);
}

/** Marks older rows as emitted, so that they do not count as new replies. */
export function markRowsEmitted(threadId: string, rows: readonly ChatMessage[]): void {
  for (const row of rows) published.get(threadId)?.set(row.id, row);
}

/** Clears the cache of emitted messages for a deleted thread. */
export function forgetRoomMessages(threadId: string): void {
  published.delete(threadId);
}

/** Emits the bots' replies in group chats as they are written. Returns a function that stops it. */
export function publishSeatActivity(): () => void {
  return onThreadChange((bot, sessionId) => {
    if (refreshes.has(sessionId) || !isRoomSeat(sessionId)) return;
    refreshes.add(sessionId);
    setTimeout(() => {
      refreshes.delete(sessionId);
      emitSeatMessages({ bot, sessionId });
    }, REFRESH_DELAY_MS);
  });
}

/**
 * Emits the new and changed messages of one seat. Unlike `emitRoomMessages`, its cost does not depend on the number of
 * seats.
 */
function emitSeatMessages(seat: RoomSeat): void {
  const place = findRoomSeat(seat.sessionId);
  // Async work may finish after the bot was removed, and must not bring its answers and its open request back.
  if (!place || !findBot(botIdOf(seat.bot))) return;
  const { room, thread } = place;
  if (!published.has(thread.threadId) || !room.memberIds.includes(botIdOf(seat.bot))) {
    emitRoomMessages(thread.threadId);
    return;
  }
  const rows = seatRows(seat).map((row) => ({ row, shown: () => asGroupChatMessage(seat, row) }));
  markUnread(room, thread, emitChangedRows(thread.threadId, rows));
  if (isLoaded(seat)) unloadedSeats.delete(seat.sessionId);
  if (hasClosedCard(seat.sessionId, rows)) emitTranscript(thread.threadId);
}

/**
 * Whether a shown card has disappeared from the session, because the user has answered it in another window or on
 * another device.
 */
function hasClosedCard(sessionId: string, rows: readonly PublishedRow[]): boolean {
  const cardIds = new Set(rows.flatMap(({ row }) => (row.kind === "options" ? row.id : [])));
  const closed = [...openCards].filter(([id, owner]) => owner === sessionId && !cardIds.has(id));
  for (const [id] of closed) openCards.delete(id);
  return closed.length > 0;
}

interface PublishedRow {
  readonly row: ChatMessage;
  readonly shown: () => ChatMessage;
}

/** Emits the changed rows and returns the messages that are new. */
function emitChangedRows(threadId: string, rows: readonly PublishedRow[]): readonly ChatMessage[] {
  const isFirstTime = !published.has(threadId);
  const known = published.get(threadId) ?? new Map<string, ChatMessage>();
  published.set(threadId, known);
  const added: ChatMessage[] = [];
  const changed = rows
    .filter(({ row }) => known.get(row.id) !== row)
    .toSorted((one, other) => one.row.at - other.row.at);
  for (const { row, shown } of changed) {
    const isKnown = known.has(row.id);
    const message = shown();
    known.set(row.id, row);
    if (row.kind === "options" && message.from?.threadId) openCards.set(row.id, message.from.threadId);
    emitFrame({ kind: isKnown ? "message.patch" : "message", threadId, message });
    if (!isKnown) added.push(message);
  }
  // The UI may already have an unfinished version of an added message, from a response or an earlier transcript. It
  // then ignores the "message" frame, so also emit a frame that replaces that version.
  if (isFirstTime || isBetweenKnown(added, rows)) emitTranscript(threadId);
  else for (const message of added) emitFrame({ kind: "message.patch", threadId, message });
  return added;
}

/**
 * Whether a new message belongs before a known one with the same timestamp, such as reasoning that the first load
 * lacked. The UI cannot determine that order, because it sorts by time.
 */
function isBetweenKnown(added: readonly ChatMessage[], rows: readonly PublishedRow[]): boolean {
  const newIds = new Set(added.map(({ id }) => id));
  return rows.some(({ row }, index) => {
    const next = rows[index + 1]?.row;
    return newIds.has(row.id) && next?.at === row.at && !newIds.has(next.id);
  });
}

/** Emits all messages of a thread in their correct order, if it is the open thread of its group chat. */
export function emitTranscript(threadId: string): void {
  const room = findRoomThread(threadId)?.room;
  if (room?.threadId === threadId) emitFrame({ kind: "group", group: serializeRoomWithMessages(room) });
}

function markUnread(room: RoomRecord, thread: RoomThread, added: readonly ChatMessage[]): void {
  const replies = added.filter(({ from }) => !unloadedSeats.has(from?.threadId ?? ""));
  const isAnswered = replies.some((row) => row.role === "bot" && row.kind === "text" && row.text.trim() !== "");
  if (isAnswered) setRoomUnread(room, thread);
}

/**
 * Marks the group chat as unread when a reply is complete. The user may have opened the chat during the reply, which
 * marked it as read, and left before the end. If the chat is still visible, the UI marks it as read again. Only the
 * page on which the user read the chat does this: the mark is synced, and other devices don't know what is open here.
 */
export function markFinishedReplyUnread({ room, thread }: RoomThreadPlace): void {
  if (readSinceReply.has(room.id)) setRoomUnread(room, thread);
}

function setRoomUnread({ id, unread, threadId }: RoomRecord, thread: RoomThread): void {
  if (threadId !== thread.threadId || cloudRoomsEnabled()) return;
  readSinceReply.delete(id);
  if (unread) return;
  changeRoom(id, { unread: true });
  emitGroupFrame(id);
}

export function markRoomRead({ id, unread }: RoomRecord): void {
  readSinceReply.add(id);
  if (unread) changeRoom(id, { unread: false });
}

/** Whether the user has read the group chat on this page since the last new reply. */
export function isReadHere(roomId: string): boolean {
  return readSinceReply.has(roomId);
}
