import { ignored } from "@shared/errors/ignored";
import { parseDefaultResponder, type RoomSummary, roomSummarySchema } from "@shared/rooms/cloud-rooms";
import { isValidRoomSlug } from "@shared/rooms/room-slug";
import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { optionalText } from "../platform/lenient-fields";
import { undefinedIfNotFound } from "../platform/not-found";
import { errorResponse, HttpError, jsonResponse } from "../router/responses";
import {
  type RouteContext,
  registerDelete,
  registerGet,
  registerPatch,
  registerPost,
  registerPut,
} from "../router/router";
import { botIdOf } from "../runtime/bots/bot-record";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { findBot, findBotByThread, listBots } from "../runtime/bots/registry";
import { postRoomMessage } from "../runtime/rooms/post-message";
import {
  reloadThreadsOf,
  removeSeat,
  runSeatCleanup,
  scheduleSeatCleanup,
  seatBotsInCloudRoom,
} from "../runtime/rooms/room-seats";
import { followSpeaker, stopThreadTurn } from "../runtime/rooms/room-turn";
import { roomsApiOf } from "../runtime/rooms/rooms-api";
import { botsLackingRooms, enableRooms } from "../runtime/rooms/rooms-feature";
import { respondWith, roomsErrorResponse } from "../runtime/rooms/rooms-response";
import { trackStop, waitForStops } from "../runtime/rooms/stops-in-progress";
import { roomList } from "./cloud-room-list";

const ids = z
  .array(z.unknown())
  .catch([])
  .transform((listed) => [...new Set(listed.filter((id) => typeof id === "string"))]);
const mode = z.enum(["room", "group"]);
const newRoom = z.object({ name: optionalText, topic: optionalText, botIds: ids, mode: mode.catch("group") });
const archivedList = z.object({ rooms: z.array(roomSummarySchema) });
const createdRoom = z.looseObject({ room_id: z.string(), name: z.string(), archived_at: z.string().nullish() });
const stoppedRoom = z.object({ running_session_id: z.string().nullable().catch(null) });

const roomTexts = z.object({ topic: optionalText, instructions: optionalText });

/**
 * Throws a 409 if someone else has changed a text since the user started to edit it. `topicBefore` and
 * `instructionsBefore` are the texts that the user saw then.
 */
function rejectConflictingEdit(current: z.infer<typeof roomTexts>, fields: Readonly<Record<string, unknown>>): void {
  for (const name of ["topic", "instructions"] as const) {
    const [before, now = ""] = [fields[`${name}Before`], current[name]?.trim()];
    if (typeof before !== "string" || before.trim() === now || fields[name] === now) continue;
    const change = now ? `changed the ${name} to “${now}”` : `removed the ${name}`;
    throw new HttpError(`Somebody has ${change}. Save again to replace that.`, 409);
  }
}

/** Routes for single cloud rooms, which several people and their bots share. */
export function registerCloudRoomRoutes(): void {
  scheduleSeatCleanup();
  registerRoomRoutes();
  registerMessageRoutes();
  registerMemberRoutes();
}

function registerRoomRoutes(): void {
  registerPost("/api/cloud-rooms/features", async ({ body }) => {
    await ensureBotsLoaded();
    return jsonResponse(await enableRooms(ids.parse((await body()).botIds)));
  });

  registerGet("/api/cloud-rooms/archived", () =>
    respondWith(async () => {
      await ensureBotsLoaded();
      return listArchivedRooms();
    }),
  );

  registerGet("/api/cloud-rooms/:projectId/all", ({ params }) =>
    respondWith(() => roomsApiOf(params.projectId).list()),
  );

  registerGet("/api/cloud-rooms/:projectId/people", ({ params, url }) =>
    respondWith(() => roomsApiOf(params.projectId).people(url.searchParams.get("q") ?? undefined)),
  );

  registerPost("/api/cloud-rooms/:projectId", createRoom);

  registerGet("/api/cloud-rooms/:projectId/:roomId", async ({ params: { projectId, roomId } }) => {
    void runSeatCleanup(roomId);
    return respondWith(async () => {
      const room = await roomsApiOf(projectId).get(roomId);
      followSpeaker(room);
      return { room };
    });
  });

  registerPatch("/api/cloud-rooms/:projectId/:roomId", async ({ params: { projectId, roomId }, body }) => {
    const fields = await body();
    const name = optionalText.parse(fields.name)?.trim();
    if ("name" in fields && !isValidRoomSlug(name ?? "")) return invalidNameResponse();
    const changes = {
      ...("name" in fields && { name }),
      ...("topic" in fields && { topic: optionalText.parse(fields.topic)?.trim() || null }),
      ...(typeof fields.archived === "boolean" && { archived: fields.archived }),
      ...(mode.safeParse(fields.mode).success && { mode: fields.mode }),
      ...("responder" in fields && { responder: parseDefaultResponder(fields.responder) }),
      ...("instructions" in fields && { instructions: optionalText.parse(fields.instructions)?.trim() || null }),
    };
    return respondWith(async () => {
      if ("topicBefore" in fields || "instructionsBefore" in fields) {
        rejectConflictingEdit(roomTexts.parse(await roomsApiOf(projectId).get(roomId)), fields);
      }
      return roomsApiOf(projectId).update(roomId, changes);
    });
  });

  registerDelete("/api/cloud-rooms/:projectId/:roomId", ({ params: { projectId, roomId } }) =>
    respondWith(() => undefinedIfNotFound(roomsApiOf(projectId).delete(roomId))),
  );

  registerPost("/api/cloud-rooms/:projectId/:roomId/stop", ({ params: { projectId, roomId } }) => {
    const stopSpeaker = async () => {
      await ensureBotsLoaded();
      const stopped = await undefinedIfNotFound(roomsApiOf(projectId).stop(roomId));
      const { running_session_id } = stoppedRoom.parse(stopped ?? {});
      if (running_session_id) await stopThreadTurn(running_session_id);
      return { ok: true, running_session_id };
    };
    return respondWith(() => trackStop(roomId, stopSpeaker()));
  });
}

function registerMessageRoutes(): void {
  registerGet("/api/cloud-rooms/:projectId/:roomId/messages", ({ params: { projectId, roomId }, url }) => {
    const numberIn = (name: string) => parsePositiveInteger(Number(url.searchParams.get(name) || Number.NaN));
    const query = {
      top: url.searchParams.get("top") === "1",
      thread: numberIn("thread"),
      after: numberIn("after"),
      before: numberIn("before"),
      limit: numberIn("limit"),
    };
    return respondWith(() => roomsApiOf(projectId).messages(roomId, query));
  });

  registerPost("/api/cloud-rooms/:projectId/:roomId/messages", async ({ params: room, body, attempt }) => {
    const fields = await body();
    const text = optionalText.parse(fields.text)?.trim();
    if (!text) return errorResponse("Write something first");
    const message = { text, reply_to: parsePositiveInteger(fields.reply_to) ?? null };
    const lastSeq = fields.last_seq === 0 ? 0 : parsePositiveInteger(fields.last_seq);
    await waitForStops(room.roomId);
    return respondWith(() => postRoomMessage(room, message, lastSeq, attempt), 201);
  });

  registerPost("/api/cloud-rooms/:projectId/:roomId/read", async ({ params: { projectId, roomId }, body }) => {
    const seq = parsePositiveInteger((await body()).seq);
    return respondWith(() => roomsApiOf(projectId).markRead(roomId, seq));
  });
}

/** Routes for a cloud room's members: people, and the threads ("sessions") in which bots reply. */
function registerMemberRoutes(): void {
  registerPost("/api/cloud-rooms/:projectId/:roomId/bots", async ({ params: { projectId, roomId }, body }) => {
    await ensureBotsLoaded();
    const fields = await body();
    const botId = optionalText.parse(fields.botId) ?? "";
    if (!findBot(botId)) return errorResponse("No such bot", 404);
    const refusal = roomsOffResponse(botId);
    if (refusal) return refusal;
    try {
      const roomName =
        optionalText.parse(fields.roomName) || createdRoom.parse(await roomsApiOf(projectId).get(roomId)).name;
      const [problem] = await seatBotsInCloudRoom({ projectId, roomId }, roomName, [botId]);
      return problem ? errorResponse(problem.error, 502) : jsonResponse({ ok: true });
    } catch (failure) {
      return roomsErrorResponse(failure);
    }
  });

  const person = "/api/cloud-rooms/:projectId/:roomId/people/:userId";
  registerPut(person, ({ params: { projectId, roomId, userId } }) =>
    respondWith(() => roomsApiOf(projectId).addPerson(roomId, userId)),
  );
  registerDelete(person, ({ params: { projectId, roomId, userId } }) =>
    respondWith(() => undefinedIfNotFound(roomsApiOf(projectId).removePerson(roomId, userId))),
  );

  const session = "/api/cloud-rooms/:projectId/:roomId/sessions/:sessionId";
  registerPut(session, ({ params: { projectId, roomId, sessionId } }) => {
    const bot = findBotByThread(sessionId);
    const refusal = bot && roomsOffResponse(botIdOf(bot));
    if (refusal) return refusal;
    return respondWith(() =>
      roomsApiOf(projectId)
        .addSession(roomId, sessionId)
        .finally(() => void reloadThreadsOf(sessionId)),
    );
  });
  registerDelete(session, ({ params: { projectId, roomId, sessionId } }) =>
    respondWith(() => removeSeat({ projectId, roomId }, sessionId).finally(() => void reloadThreadsOf(sessionId))),
  );
  registerPatch(session, async ({ params: { projectId, roomId, sessionId }, body }) => {
    const name = optionalText.parse((await body()).name)?.trim() || null;
    return respondWith(() => roomsApiOf(projectId).renameSession(roomId, sessionId, name));
  });
}

/** Names the bot if cloud rooms are disabled for it, so that the UI can offer to enable them. */
function roomsOffResponse(botId: string): Response | undefined {
  const bots = botsLackingRooms([botId]);
  if (bots.length === 0) return undefined;
  return jsonResponse({ error: "Rooms is off for this bot", code: "rooms_off", bots }, 409);
}

async function createRoom({ params: { projectId }, body, attempt }: RouteContext<"projectId">): Promise<Response> {
  await ensureBotsLoaded();
  const wanted = newRoom.parse(await body());
  const name = wanted.name?.trim() ?? "";
  if (!isValidRoomSlug(name)) return invalidNameResponse();
  const botIds = wanted.botIds.filter(findBot);
  const bots = botsLackingRooms([projectId, ...botIds]);
  if (bots.length > 0) {
    return jsonResponse({ error: "Rooms is off for some of these bots", code: "rooms_off", bots }, 409);
  }
  try {
    const rooms = roomsApiOf(projectId);
    const fields = { topic: wanted.topic?.trim() || null, mode: wanted.mode };
    const room = await attempt.create(
      `room ${name}`,
      async () => createdRoom.parse(await rooms.create({ name, ...fields })),
      async () => {
        const known = roomList.parse(await rooms.list({ name, mine: true })).rooms.find((mine) => mine.name === name);
        // The user may have changed the form since the first try. A room that has messages is not the one that the
        // first try created.
        if (known?.last_seq === 0 && !known.archived_at) await rooms.update(known.room_id, fields);
        return known;
      },
    );
    if (room.archived_at) {
      const error = `An archived room is already called ${room.name}. Pick another name.`;
      return jsonResponse({ error, code: "name_archived" }, 409);
    }
    const userId = currentIdentity()?.userId;
    if (userId) await rooms.addPerson(room.room_id, userId).catch(ignored("the user can join in the room that opens"));
    const seatProblems = await seatBotsInCloudRoom({ projectId, roomId: room.room_id }, room.name, botIds);
    return jsonResponse({ room, seatProblems }, 201);
  } catch (failure) {
    return roomsErrorResponse(failure);
  }
}

/** The archived rooms, most recently archived first, and the bots whose rooms could not be loaded. */
async function listArchivedRooms() {
  const bots = listBots().filter(({ project }) => project.experimental?.agent_rooms === true);
  const lists = await Promise.allSettled(
    bots.map(async (bot) => {
      const { rooms } = archivedList.parse(await roomsApiOf(botIdOf(bot)).list({ archived: true }));
      return rooms.flatMap((room) => (room.archived_at ? { ...room, project_name: bot.project.name } : []));
    }),
  );
  const [failure] = lists.flatMap((list) => (list.status === "rejected" ? list : []));
  if (failure && lists.every(({ status }) => status === "rejected")) throw failure.reason;
  const missing = bots.filter((_, index) => lists[index]?.status === "rejected");
  const archivedAt = ({ archived_at }: RoomSummary) => Date.parse(archived_at ?? "");
  return {
    rooms: lists
      .flatMap((list) => (list.status === "fulfilled" ? list.value : []))
      .sort((one, other) => archivedAt(other) - archivedAt(one)),
    missing: missing.map((bot) => ({ id: botIdOf(bot), name: bot.project.name })),
  };
}

function invalidNameResponse(): Response {
  const error = "Use lowercase letters, numbers and . _ / - (up to 64)";
  return jsonResponse({ error, code: "invalid_name" }, 400);
}

function parsePositiveInteger(value: unknown): number | undefined {
  return typeof value === "number" && Number.isInteger(value) && value > 0 ? value : undefined;
}
