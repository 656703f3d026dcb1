import { parseDefaultResponder } from "@shared/rooms/cloud-rooms";
import { Hono } from "hono";
import { z } from "zod";
import { jsonBody } from "../server/json-body";
import { describeMessage, personLabel, type RoomDescriber } from "./describe-room";
import type { RoomFaults } from "./faults";
import type { Membership } from "./membership";
import { type InRoom, nameTakenError, notFoundError, ROOM_PATH, requireMember } from "./room-access";
import { optionalRoomText, ROOM_TEXT_MAX, type RoomRecords, roomMode, roomName } from "./room-records";
import type { RoomTurns } from "./turns";

const MAX_PAGE = 200;

const roomChanges = z
  .object({
    name: roomName,
    topic: optionalRoomText,
    archived: z.boolean(),
    mode: roomMode,
    responder: z.unknown().transform(parseDefaultResponder),
    instructions: optionalRoomText,
  })
  .partial();
const newMessage = z.object({ text: z.string().trim().min(1), reply_to: z.number().int().positive().nullish() });
const readMark = z.object({ seq: z.number().optional() });

const seq = z.coerce.number().int().positive().optional().catch(undefined);
const pageQuery = z.object({
  after: seq,
  before: seq,
  thread: seq,
  top: z.literal("true").optional().catch(undefined),
  limit: z.coerce.number().int().min(1).max(MAX_PAGE).catch(MAX_PAGE),
});

interface RoomServices {
  readonly rooms: RoomRecords;
  readonly membership: Membership;
  readonly turns: RoomTurns;
  readonly describe: RoomDescriber;
  readonly faults: () => RoomFaults;
}

export function roomRoutes({ rooms, membership, turns, describe, faults }: RoomServices): Hono<InRoom> {
  const routes = new Hono<InRoom>();

  routes.get(ROOM_PATH, (context) => context.json(describe.room(context.var.room)));

  routes.patch(ROOM_PATH, requireMember, jsonBody(roomChanges), async (context) => {
    const { room, project, user } = context.var;
    const { archived, ...changes } = context.req.valid("json");
    const { name, mode = room.mode } = changes;
    const holder = name && rooms.findByName(room.projectId, name);
    if (name && holder && holder.roomId !== room.roomId) return context.json(nameTakenError(name), 409);
    if (mode !== room.mode && !membership.canPromptAll(room, project, user)) {
      const message = "Only an admin can change this while other people's bots are in the room";
      return context.json({ message, code: "cannot_prompt_members" }, 403);
    }
    const archivedAt = archived ? (room.archivedAt ?? new Date().toISOString()) : null;
    const changed = rooms.change(room.roomId, () => ({ ...changes, ...(archived !== undefined && { archivedAt }) }));
    if (archived) await turns.stop(room.roomId);
    return context.json(describe.summary(changed ?? room, user));
  });

  routes.delete(ROOM_PATH, requireMember, async (context) => {
    const { roomId } = context.var.room;
    const stopped = turns.stop(roomId);
    rooms.remove(roomId); // do not wait for the stop: a message posted meanwhile would start another turn
    await stopped;
    return context.json({});
  });

  routes.post(`${ROOM_PATH}/stop`, requireMember, async (context) => {
    const { room, user } = context.var;
    return context.json({ running_session_id: (await turns.stop(room.roomId, user)) ?? null });
  });

  routes.get(`${ROOM_PATH}/messages`, (context) => {
    const { top, ...query } = pageQuery.parse(context.req.query());
    const log = rooms.log(context.var.room.roomId);
    const messages = log.page({ ...query, top: top !== undefined });
    return context.json({ messages: messages.map((message) => describeMessage(message, log)), last_seq: log.lastSeq });
  });

  routes.post(`${ROOM_PATH}/messages`, requireMember, jsonBody(newMessage), (context) => {
    const { room, user } = context.var;
    const { text, reply_to: repliesTo } = context.req.valid("json");
    if (room.archivedAt) return context.json({ message: "This room is archived", code: "room_archived" }, 409);
    if (!faults().canWriteInRooms) return context.json({ message: "You can only read this room" }, 403);
    if (text.length > ROOM_TEXT_MAX) {
      const [limit, length] = [ROOM_TEXT_MAX, text.length].map((count) => count.toLocaleString("en"));
      return context.json({ message: `A message can have ${limit} characters. Yours has ${length}.` }, 400);
    }
    const log = rooms.log(room.roomId);
    const target = repliesTo ? log.find(repliesTo) : undefined;
    if (repliesTo && !target) throw notFoundError("There is no such message");
    const message = log.post({
      text,
      replyTo: target ? (target.replyTo ?? target.seq) : null,
      sender: { kind: "member", userId: user.userId, label: personLabel(user) },
    });
    const { isPaused } = turns.respondTo(membership.addMentioned(room, user, text), message);
    return context.json({ ...describeMessage(message, log), ...(isPaused && { paused: true }) }, 201);
  });

  routes.post(`${ROOM_PATH}/read`, requireMember, jsonBody(readMark), (context) => {
    membership.markRead(context.var.room, context.var.user, context.req.valid("json").seq);
    return context.json({});
  });

  return routes;
}
