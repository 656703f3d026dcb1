import { z } from "zod";

/** The records of the platform's cloud rooms, which several people and their bots share. */

const text = z.string().catch("");
const optionalText = z.string().optional().catch(undefined);
const nullableText = z.string().nullable().catch(null);
const count = z.number().catch(0);

/** An entry in a list of rooms. */
export const roomSummarySchema = z.object({
  room_id: z.string(),
  /** The id of the bot to which the room belongs. */
  project_id: text,
  project_name: text,
  /** The room's slug. */
  name: text,
  topic: nullableText,
  /** The number of the room's newest message; 0 for an empty room. */
  last_seq: count,
  unread: count,
  /** The notification setting. "none" mutes the room on all devices. */
  notify: text,
  /** The ids of the bots that are members of the room. */
  member_project_ids: z.array(z.string()).optional().catch(undefined),
  member_count: z.number().optional().catch(undefined),
  archived_at: nullableText,
});

export type RoomSummary = z.infer<typeof roomSummarySchema>;

/** Who responds to messages without mentions in a group chat. Null means the first bot. */
const responder = z
  .union([
    z.object({ kind: z.literal("everyone") }),
    z.object({ kind: z.literal("mentions") }),
    z.object({ kind: z.literal("member"), sessionId: z.string().min(1) }),
  ])
  .nullable()
  .catch(null);

export type CloudRoomResponder = z.infer<typeof responder>;

/** Returns null for any value that is not a valid responder. */
export function parseDefaultResponder(value: unknown): CloudRoomResponder {
  return responder.parse(value);
}

/** A member of a room: a person, or the session in which a bot works for the room. */
export const cloudRoomMemberSchema = z.object({
  member_id: text,
  kind: z.enum(["person", "session"]),
  user_id: optionalText,
  session_id: optionalText,
  /** The bot that owns the session. */
  project_id: optionalText,
  /** The person's name, or the session's label (see `parseSessionLabel`). */
  label: text,
  /** The name that the bot was given for this room; missing if it uses its normal name, `bot_name`. */
  name: optionalText,
  bot_name: optionalText,
  display_name: nullableText,
  joined_at: text,
  /** Whether the session was deleted. */
  deleted: z.boolean().catch(false),
  /** The status of the session's computer. */
  status: text,
  /** The bot's notification setting. With "none" and "mentions", the bot does not answer messages without mentions. */
  notify: text,
});

export type CloudRoomMember = z.infer<typeof cloudRoomMemberSchema>;

const noRun = { speaking_session_id: null, queued_session_ids: [], speaker_is_asking: false, reply_to_seq: null };

export const cloudRoomSchema = z.object({
  room_id: z.string(),
  project_id: text,
  name: text,
  topic: nullableText,
  archived_at: nullableText,
  last_seq: count,
  /**
   * The type of the room. In a "group", bots take turns answering messages without mentions; in a "room", they answer
   * only mentions.
   */
  mode: z.enum(["room", "group"]).catch("room"),
  responder,
  /** Instructions that every bot receives with each message. */
  instructions: nullableText,
  members: z.array(cloudRoomMemberSchema).catch([]),
  run: z
    .object({
      speaking_session_id: nullableText,
      queued_session_ids: z.array(z.string()).catch([]),
      /** Whether the speaking bot is waiting for its owner to answer a request. Not every platform reports this. */
      speaker_is_asking: z.boolean().catch(false),
      /** The number of the message in whose thread the speaking bot answers; null for the main conversation. */
      reply_to_seq: z.number().nullable().catch(null),
    })
    .catch(noRun),
  can_write: z.boolean().catch(true),
});

export type CloudRoom = z.infer<typeof cloudRoomSchema>;

export function isGroupChatRoom({ mode }: Pick<CloudRoom, "mode">): boolean {
  return mode === "group";
}

/** Whether a bot is answering or waiting for its turn. */
export function isRoomRunActive({ run }: Pick<CloudRoom, "run">): boolean {
  return run.speaking_session_id !== null || run.queued_session_ids.length > 0;
}

export const roomMessageSchema = z.object({
  message_id: text,
  /** The message's number in the room, from 1. Replies in threads share the numbering. */
  seq: z.number(),
  created_at: text,
  text,
  sender_kind: z.enum(["session", "member"]).catch("member"),
  sender_label: text,
  sender_session_id: optionalText,
  sender_user_id: optionalText,
  reply_count: count,
  last_reply_at: optionalText,
});

export type RoomMessage = z.infer<typeof roomMessageSchema>;

/** A page of messages in ascending order, with the number of the room's newest message. */
export const roomMessagesSchema = z.object({ messages: z.array(roomMessageSchema).catch([]), last_seq: count });

export type RoomMessages = z.infer<typeof roomMessagesSchema>;

/** Someone who may join a project's rooms. */
export const roomPersonSchema = z.object({ user_id: z.string(), email: optionalText, name: optionalText });

export type RoomPerson = z.infer<typeof roomPersonSchema>;

/** Returns the bots that may answer a message without mentions, in the order in which they joined. */
export function roomAnswerCandidates(
  members: readonly CloudRoomMember[],
): readonly (CloudRoomMember & { readonly session_id: string })[] {
  return members
    .flatMap((member) => {
      const { kind, session_id, deleted, status, notify } = member;
      const isCandidate = kind === "session" && !deleted && status !== "failed" && !SILENT.includes(notify);
      return isCandidate && session_id ? { ...member, session_id } : [];
    })
    .toSorted(compareByJoining);
}

const SILENT = ["none", "mentions"];

type Joined = Pick<CloudRoomMember, "joined_at" | "member_id">;

/** Compares two members by the time at which they joined, and by id if they joined at the same time. */
export function compareByJoining(one: Joined, other: Joined): number {
  return compareTexts(one.joined_at, other.joined_at) || compareTexts(one.member_id, other.member_id);
}

function compareTexts(one: string, other: string): number {
  return one < other ? -1 : Number(one > other);
}

/**
 * Returns the session of the bot that alone answers messages without mentions; undefined if everyone or nobody does.
 */
export function roomLeadSessionId({
  responder: chosen,
  members,
}: Pick<CloudRoom, "responder" | "members">): string | undefined {
  if (chosen?.kind === "everyone" || chosen?.kind === "mentions") return undefined;
  const candidates = roomAnswerCandidates(members);
  const lead = candidates.find(({ session_id }) => session_id === chosen?.sessionId) ?? candidates[0];
  return lead?.session_id;
}
