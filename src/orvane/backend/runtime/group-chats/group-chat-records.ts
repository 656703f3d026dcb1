import type { RoomResponder } from "@shared/rooms/responders";
import { z } from "zod";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { withoutPromptMarks } from "@/lib/attachments/paste";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { nonEmptyText } from "../../platform/lenient-fields";

/*
 * A group chat is stored as a `RoomRecord`, and the platform's relay calls it a room, too. Names with "room" in this
 * folder therefore mean group chats. The rooms that users call so are in `runtime/rooms/`.
 */

const time = z.number().nullable().catch(null);
const flag = z.boolean().catch(false);
const times = z.record(z.string(), z.number()).catch({});

export const responderSchema: z.ZodType<RoomResponder> = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("everyone") }),
  z.object({ kind: z.literal("mentions") }),
  z.object({ kind: z.literal("member"), botId: z.string() }),
]);

const messageSchema = z.custom<ChatMessage>(
  (value) => z.object({ id: z.string(), role: z.string(), kind: z.string(), at: z.number() }).safeParse(value).success,
);

const seatSchema = z.object({ botId: z.string(), sessionId: z.string() });

/** A thread of a group chat: one conversation. */
const threadFields = z.object({
  threadId: z.string().min(1),
  // Earlier versions stored "New thread" as the title of an untitled thread.
  title: z
    .string()
    .catch("")
    .transform((title) => (title === "New thread" ? "" : title)),
  createdAt: z.number().catch(0),
  /** The id of the session in which each member works for this thread, by bot id. */
  seats: z.record(z.string(), z.string()).catch({}),
  /** The user's messages, and local notes such as errors. */
  userMessages: lenientListSchema(messageSchema),
  /** The time of the newest message that each bot has received, by bot id. */
  relayedUpTo: times,
  /** Replaced seats. Their messages stay in the conversation. */
  retiredSeats: lenientListSchema(seatSchema),
  /**
   * "server" if the platform's relay knows the conversation in this thread. Otherwise, the next request to the relay
   * must include it.
   */
  relay: z.literal("server").optional().catch(undefined),
  /**
   * The id of the user's message at which the relay's copy of the conversation begins to differ from this thread. For
   * example, the relay lacks a message that addresses no bot, and keeps one that was returned to the composer. The next
   * request to the relay must then include the conversation.
   */
  unrelayedId: z.string().optional().catch(undefined),
  /** The ids of bots with a new seat. Their next prompt must contain the conversation so far. */
  catchUpFor: lenientListSchema(z.string()),
  /** The ids of messages that were returned to the composer. Another device's copy must not restore them. */
  withdrawnIds: z.array(z.string()).optional().catch(undefined),
  pinnedMessageId: nonEmptyText,
});

/** Preserves fields that a newer app version has added, so that syncing does not remove them from other devices. */
const threadSchema: z.ZodType<z.infer<typeof threadFields>> = threadFields.loose();

const roomFields = z.object({
  id: z.string().min(1),
  name: z.string().catch("Room"),
  /** The members' bot ids in the user's order. They may include deleted bots. */
  memberIds: lenientListSchema(z.string()),
  defaultResponder: responderSchema.catch({ kind: "everyone" }),
  bulletin: z.string().catch(""),
  /** The name of the group chat's team. */
  section: nonEmptyText,
  createdAt: z.number().catch(0),
  setupCompletedAt: time,
  setupSkippedAt: time,
  /** The id of the open thread. */
  threadId: z.string().catch(""),
  threads: lenientListSchema(threadSchema).refine((threads) => threads.length > 0),
  unread: flag,
  /** When threads were deleted, by thread id. Another device's copy must not restore them. */
  deletedThreads: times,
});

export const roomSchema: z.ZodType<z.infer<typeof roomFields>> = roomFields.loose();

/**
 * A conversation that several of the user's bots share. It is stored on this device and synced to the user's other
 * devices.
 */
export type RoomRecord = Readonly<z.infer<typeof roomSchema>>;
export type RoomThread = Readonly<z.infer<typeof threadSchema>>;

const MAX_TITLE_LENGTH = 60;

/** Marks the ids of local notes. Notes are neither stored nor synced, so a reload removes them. */
const NOTE_MARK = ":err:";

export interface NewRoom extends Partial<Pick<RoomRecord, "defaultResponder" | "bulletin" | "section">> {
  readonly name: string;
  readonly memberIds: readonly string[];
  /** Whether the group chat was created with settings, and needs no setup screen. */
  readonly isSetUp?: boolean;
}

export function createRoom({ name, memberIds, isSetUp, ...settings }: NewRoom, now = Date.now()): RoomRecord {
  const id = `room-${now.toString(36)}-${Math.random().toString(36).slice(2, 8)}`;
  const thread = newRoomThread(id, now);
  return {
    id,
    name: name.trim() || "Room",
    memberIds: [...new Set(memberIds)],
    defaultResponder: settings.defaultResponder ?? { kind: "everyone" },
    bulletin: settings.bulletin ?? "",
    section: settings.section || undefined,
    createdAt: now,
    setupCompletedAt: isSetUp ? now : null,
    setupSkippedAt: null,
    threadId: thread.threadId,
    threads: [thread],
    unread: false,
    deletedThreads: {},
  };
}

let threadsCreated = 0;

export function newRoomThread(roomId: string, now = Date.now()): RoomThread {
  threadsCreated += 1;
  return {
    threadId: `room:${roomId}:${now.toString(36)}${threadsCreated.toString(36)}`,
    title: "",
    createdAt: now,
    seats: {},
    userMessages: [],
    relayedUpTo: {},
    retiredSeats: [],
    catchUpFor: [],
  };
}

export function newUserMessage(
  thread: RoomThread,
  fields: Pick<TextMessage, "text" | "sendId" | "replyToId">,
  at = Date.now(),
): TextMessage {
  const id = `${thread.threadId}:u${thread.userMessages.length}:${at.toString(36)}`;
  return { ...fields, id, role: "user", kind: "text", at };
}

/** Creates a local note, such as an error. `key` identifies it within the thread. */
export function newNote(
  { threadId }: RoomThread,
  fields: Pick<TextMessage, "text" | "from">,
  at = Date.now(),
  key: string = crypto.randomUUID(), // several notes can have the same time
): TextMessage {
  return { ...fields, id: threadId + NOTE_MARK + key, role: "bot", kind: "text", at, turnTerminal: true };
}

export function isNote({ id }: Pick<ChatMessage, "id">): boolean {
  return id.includes(NOTE_MARK);
}

export function activeRoomThread({ threadId, threads }: RoomRecord): RoomThread {
  const thread = threads.find((candidate) => candidate.threadId === threadId) ?? threads[0];
  if (!thread) throw new Error("A room without threads");
  return thread;
}

/**
 * Returns the copy of a group chat from another window or device, but with the thread that is open here as the open
 * one, if it still exists. Opening a thread elsewhere must not replace the one in which the user is writing.
 */
export function withOpenThreadOf(own: RoomRecord | undefined, copy: RoomRecord): RoomRecord {
  const isKept = copy.threads.some(({ threadId }) => threadId === own?.threadId);
  return own && isKept ? { ...copy, threadId: own.threadId } : copy;
}

/** Names an untitled thread after its first message. */
export function withAutoTitle(thread: RoomThread): RoomThread {
  if (thread.title !== "") return thread;
  const first = thread.userMessages.find((message) => message.role === "user" && messageText(message) !== "");
  const text = first ? withoutPromptMarks(messageText(first)).replace(/\s+/g, " ").trim() : "";
  if (!text) return thread;
  const title = text.length <= MAX_TITLE_LENGTH ? text : `${text.slice(0, MAX_TITLE_LENGTH - 3).trimEnd()}…`;
  return { ...thread, title };
}

/** A message's text without its attachments. Empty for other kinds of messages. */
export function messageText(message: ChatMessage): string {
  return message.kind === "text" ? extractAttachmentTags(message.sourceText ?? message.text).display : "";
}

/** All seats that the thread uses or has used. */
export function seatsOf({ seats, retiredSeats }: RoomThread): readonly { botId: string; sessionId: string }[] {
  return [...retiredSeats, ...Object.entries(seats).map(([botId, sessionId]) => ({ botId, sessionId }))];
}

export function seatIdsOf(thread: RoomThread): readonly string[] {
  return seatsOf(thread).map(({ sessionId }) => sessionId);
}

/** Parses a list and drops invalid entries. Returns an empty list for any other value. */
function lenientListSchema<Entry>(entry: z.ZodType<Entry>) {
  return z
    .array(z.unknown())
    .catch([])
    .transform((entries) => entries.flatMap((value) => entry.safeParse(value).data ?? []));
}
