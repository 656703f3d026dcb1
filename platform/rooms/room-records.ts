import { join } from "node:path";
import { isValidRoomSlug } from "@shared/rooms/room-slug";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { type LoggedMessage, MessageLog } from "./message-log";

export const roomName = z.string().refine(isValidRoomSlug, "Use lowercase letters, numbers and . _ / -");
export const roomMode = z.enum(["room", "group"]);
export const ROOM_TEXT_MAX = 20_000;
/** An optional text. An empty one is stored as null. */
export const optionalRoomText = z
  .string()
  .trim()
  .max(ROOM_TEXT_MAX)
  .nullable()
  .transform((text) => text || null);

const personSchema = z.object({ memberId: z.string(), userId: z.string(), joinedAt: z.string() });

const seatSchema = z.object({
  memberId: z.string(),
  sessionId: z.string(),
  /** The bot that owns the session. */
  projectId: z.string(),
  ownerId: z.string(),
  /** The bot's name when it joined, in case it is deleted. */
  botName: z.string(),
  /** The bot's name in this room, if a member has set one. */
  displayName: z.string().nullable(),
  joinedAt: z.string(),
  /** The number of the newest message that the bot has received. */
  seenSeq: z.number(),
  /**
   * The numbers of messages after `seenSeq` that the bot has seen, too. The messages between them may still wait for
   * their turn.
   */
  seenLater: z.array(z.number()).optional(),
});

/** The turn in which a bot responds to the message `seq`. */
const turnSchema = z.object({ sessionId: z.string(), seq: z.number() });

const roomSchema = z.object({
  roomId: z.string(),
  /** The bot that the room belongs to. The people of its account may join. */
  projectId: z.string(),
  name: z.string(),
  topic: z.string().nullable(),
  mode: roomMode,
  responder: z
    .union([
      z.object({ kind: z.enum(["everyone", "mentions"]) }),
      z.object({ kind: z.literal("member"), sessionId: z.string() }),
    ])
    .nullable(),
  instructions: z.string().nullable(),
  createdAt: z.string(),
  archivedAt: z.string().nullable(),
  people: z.array(personSchema),
  seats: z.array(seatSchema),
  /**
   * The number of the last message that each person has read, by user id. Kept for people who have left, because they
   * may join again.
   */
  readSeqs: z.record(z.string(), z.number()),
  speaking: turnSchema.nullable(),
  /** Turns that have lasted so long that other bots have gone on. Their replies follow. */
  late: z.array(turnSchema).optional(),
  queue: z.array(turnSchema),
  /** The number of hand-offs between bots since a person last prompted a bot. */
  handOffs: z.number(),
  /**
   * Whether the bots have used up their hand-offs. They then answer only mentions, until a person mentions one of them.
   */
  isPaused: z.boolean(),
});

export type Room = Readonly<z.infer<typeof roomSchema>>;
export type Seat = Room["seats"][number];
export type Turn = z.infer<typeof turnSchema>;

export interface RoomRecords {
  all(): Room[];
  ofProject(projectId: string): Room[];
  find(roomId: string): Room | undefined;
  /** Finds a room by its name. Includes archived rooms, because their names stay taken. */
  findByName(projectId: string, name: string): Room | undefined;
  add(room: Pick<Room, "projectId" | "name" | "topic" | "mode">): Room;
  /** Changes a room. Returns undefined if the room no longer exists. */
  change(roomId: string, changes: (current: Room) => Partial<Room>): Room | undefined;
  /** Deletes the room with its messages. */
  remove(roomId: string): void;
  /** Returns a room's messages, which are read from disk on first use. */
  log(roomId: string): MessageLog;
}

export function openRoomRecords(
  records: OpenCollection,
  folder: string,
  onPosted: (room: Room, message: LoggedMessage) => void,
): RoomRecords {
  const rooms = records("cloud-rooms", roomSchema);
  const logs = new Map<string, MessageLog>();
  const log = (roomId: string) => {
    const notify = (message: LoggedMessage) => {
      const room = rooms.get(roomId);
      if (room) onPosted(room, message);
    };
    const known = logs.get(roomId) ?? new MessageLog(join(folder, "cloud-rooms", `${roomId}.jsonl`), notify);
    logs.set(roomId, known);
    return known;
  };
  return {
    all: () => rooms.values(),
    ofProject: (projectId) => rooms.values().filter((room) => room.projectId === projectId),
    find: (roomId) => rooms.get(roomId),
    findByName: (projectId, name) => rooms.values().find((room) => room.projectId === projectId && room.name === name),
    add(wanted) {
      const room: Room = {
        roomId: crypto.randomUUID(),
        responder: null,
        instructions: null,
        createdAt: new Date().toISOString(),
        archivedAt: null,
        people: [],
        seats: [],
        readSeqs: {},
        speaking: null,
        queue: [],
        handOffs: 0,
        isPaused: false,
        ...wanted,
      };
      rooms.put(room.roomId, room);
      return room;
    },
    change(roomId, changes) {
      const room = rooms.get(roomId);
      if (!room) return undefined;
      const changed = { ...room, ...changes(room) };
      rooms.put(roomId, changed);
      return changed;
    },
    remove(roomId) {
      log(roomId).delete();
      logs.delete(roomId);
      rooms.remove(roomId);
    },
    log,
  };
}
