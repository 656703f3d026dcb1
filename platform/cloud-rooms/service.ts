import { parseDefaultResponder } from "@shared/rooms/cloud-rooms";
import { type Context, Hono, type MiddlewareHandler } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import { accountsOf, belongsToAccount } from "../accounts/memberships";
import type { SignedIn } from "../accounts/signed-in";
import type { User, Users } from "../accounts/users";
import type { Agents } from "../agent/agents";
import type { Platform, Service } from "../platform";
import { hasFeature } from "../projects/features";
import type { InProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import { jsonBody } from "../server/json-body";
import { openRoomAnswers } from "./answers";
import { describeMessage, personLabel, roomDescriber } from "./describe-room";
import { readRoomFaults } from "./faults";
import { openRoomRecords, type Room } from "./room-records";

/** The variables of a request below `/projects/:projectId/rooms/:roomId`. */
interface InRoom {
  Variables: InProject["Variables"] & { room: Room };
}

const MAX_PAGE = 200;
/** How much of the conversation a bot is told about when it joins. */
const SEEN_BY_NEW_BOT = 20;

const slug = z.string().regex(/^[a-z0-9][a-z0-9._/-]{0,63}$/);
const mode = z.enum(["room", "group"]);
const words = z.string().trim().max(20_000);
const optionalWords = words.nullable().transform((text) => text || null);

const newRoom = z.object({ name: slug, topic: optionalWords.default(null), mode: mode.default("group") });
const roomChanges = z
  .object({
    name: slug,
    topic: optionalWords,
    archived: z.boolean(),
    mode,
    responder: z.unknown().transform(parseDefaultResponder),
    instructions: optionalWords,
  })
  .partial();
const newMessage = z.object({ text: words.min(1), reply_to: z.number().int().positive().nullish() });
const newSeat = z.object({ one_per_bot: z.boolean().optional() });
const seatChanges = z.object({ display_name: z.string().trim().max(100).nullable() });

const seq = z.coerce.number().int().positive().optional().catch(undefined);
const pageQuery = z.object({
  after: seq,
  before: seq,
  thread: seq,
  top: z.literal("true").optional().catch(undefined),
  limit: z.coerce.number().int().min(1).max(MAX_PAGE).catch(MAX_PAGE),
});

/**
 * Rooms in which several people and their bots write. The people of a project's account can read and join its rooms;
 * only a room's members post in it or change it. Mount it after `projects`, whose access check covers these routes.
 */
export function openCloudRooms(platform: Platform, users: Users, projects: Projects, agents: Agents): Service {
  const faults = () => readRoomFaults(platform.faults.inForce);
  const rooms = openRoomRecords(platform.records, platform.folder);
  const describe = roomDescriber(projects, users, faults);
  const answers = openRoomAnswers(rooms, projects, agents, (room) => describe.room(room, rooms.log(room.roomId)));
  const routes = new Hono<InProject>();

  const requireRooms: MiddlewareHandler = async (context, next) => {
    if (!faults().roomsUnavailable) return next();
    return context.json({ message: "Rooms are not set up on this platform", code: "rooms_unavailable" }, 503);
  };

  routes.get("/me/rooms", requireRooms, (context) => {
    const { user } = context.var;
    const own = rooms.all().filter((room) => !room.archivedAt && isPerson(room, user) && isReachable(room, user));
    return context.json({ rooms: own.map((room) => summaryOf(room, user)) });
  });

  const all = "/projects/:projectId/rooms";
  const requireFeature: MiddlewareHandler<InProject> = async (context, next) => {
    const { project } = context.var;
    if (project.isArchived) throw notFound("There is no such bot");
    if (!hasFeature(project, "agent_rooms")) return context.json(roomsOff(project.name), 403);
    return next();
  };
  routes.use(`${all}/*`, requireRooms, requireFeature);

  routes.get(all, (context) => {
    const { project, user } = context.var;
    const wantsArchived = context.req.query("archived") === "true";
    const isMine = context.req.query("mine") === "true";
    const name = context.req.query("name");
    const listed = rooms
      .ofProject(project.projectId)
      .filter((room) => (wantsArchived || !room.archivedAt) && (!isMine || isPerson(room, user)))
      .filter((room) => name === undefined || room.name === name);
    return context.json({ rooms: listed.map((room) => summaryOf(room, user)) });
  });

  routes.post(all, jsonBody(newRoom), (context) => {
    const { project, user } = context.var;
    const wanted = context.req.valid("json");
    const holder = findByName(project.projectId, wanted.name);
    // Clients learn from `archived_at` that the name belongs to an archived room.
    if (holder?.archivedAt) return context.json(summaryOf(holder, user));
    if (holder) return context.json(nameTaken(wanted.name), 409);
    const room = rooms.add({ projectId: project.projectId, ...wanted });
    return context.json(summaryOf(addPerson(room, user, user), user), 201);
  });

  routes.get(`${all}/people`, (context) => {
    const { project } = context.var;
    const wanted = context.req.query("q")?.toLowerCase() ?? "";
    const people = users
      .all()
      .filter((user) => belongsToAccount(user, project.ownerId))
      .map((user) => ({ user_id: user.userId, email: user.email, name: personLabel(user) }))
      .filter(({ email, name }) => email.includes(wanted) || name.toLowerCase().includes(wanted));
    return context.json({ people });
  });

  const one = `${all}/:roomId` as const;
  const requireRoom: MiddlewareHandler<InRoom> = async (context, next) => {
    const room = rooms.find(context.req.param("roomId") ?? "");
    if (room?.projectId !== context.var.project.projectId) throw notFound("There is no such room");
    context.set("room", room);
    return next();
  };
  const requireMember: MiddlewareHandler<InRoom> = async (context, next) => {
    const { room, user } = context.var;
    if (isPerson(room, user)) return next();
    return context.json({ message: "Join the room first", code: "not_a_member" }, 403);
  };
  const inRoom = new Hono<InRoom>();
  inRoom.use(`${one}/*`, requireRoom);

  inRoom.get(one, (context) => {
    const { room } = context.var;
    return context.json(describe.room(room, rooms.log(room.roomId)));
  });

  inRoom.patch(one, requireMember, jsonBody(roomChanges), async (context) => {
    const { room, user } = context.var;
    const { archived, ...changes } = context.req.valid("json");
    const { name } = changes;
    if (name && ![undefined, room.roomId].includes(findByName(room.projectId, name)?.roomId)) {
      return context.json(nameTaken(name), 409);
    }
    if (changes.mode && changes.mode !== room.mode && !canPromptAll(context)) {
      const message = "Only an admin can change this while other people's bots are in the room";
      return context.json({ message, code: "cannot_prompt_members" }, 403);
    }
    const archivedAt = archived ? (room.archivedAt ?? new Date().toISOString()) : null;
    const changed = rooms.change(room.roomId, () => ({ ...changes, ...(archived !== undefined && { archivedAt }) }));
    if (archived) await answers.stop(room.roomId);
    return context.json(summaryOf(changed ?? room, user));
  });

  inRoom.delete(one, requireMember, async (context) => {
    await removeRoom(context.var.room.roomId);
    return context.json({});
  });

  inRoom.post(`${one}/stop`, requireMember, async (context) =>
    context.json({ running_session_id: (await answers.stop(context.var.room.roomId)) ?? null }),
  );

  inRoom.get(`${one}/messages`, (context) => {
    const { top, ...query } = pageQuery.parse(context.req.query());
    const log = rooms.log(context.var.room.roomId);
    const messages = log.page({ ...query, top: top !== undefined });
    return context.json({ messages: messages.map((message) => describeMessage(message, log)), last_seq: log.lastSeq });
  });

  inRoom.post(`${one}/messages`, requireMember, jsonBody(newMessage), (context) => {
    const { room, user } = context.var;
    const { text, reply_to: repliesTo } = context.req.valid("json");
    if (room.archivedAt) return context.json({ message: "This room is archived", code: "room_archived" }, 409);
    if (!faults().canWriteInRooms) return context.json({ message: "You can only read this room" }, 403);
    const log = rooms.log(room.roomId);
    const target = repliesTo ? log.find(repliesTo) : undefined;
    if (repliesTo && !target) throw notFound("There is no such message");
    const message = log.post({
      text,
      replyTo: target ? (target.replyTo ?? target.seq) : null,
      sender: { kind: "member", userId: user.userId, label: personLabel(user) },
    });
    const { isPaused } = answers.answer(room, message);
    return context.json({ ...describeMessage(message, log), ...(isPaused && { paused: true }) }, 201);
  });

  inRoom.post(`${one}/read`, requireMember, jsonBody(z.object({ seq: z.number().optional() })), (context) => {
    const { room, user } = context.var;
    const { lastSeq } = rooms.log(room.roomId);
    markRead(room, user, Math.min(lastSeq, context.req.valid("json").seq ?? lastSeq));
    return context.json({});
  });

  const seatPath = `${one}/members/sessions/:sessionId` as const;

  inRoom.put(seatPath, requireMember, jsonBody(newSeat), (context) => {
    const { room, user } = context.var;
    const sessionId = context.req.param("sessionId");
    const thread = projects.findThread(sessionId);
    const bot = thread && projects.findForUser(thread.projectId, user);
    if (!bot || thread.ownerId !== user.userId) throw notFound("There is no such session");
    if (!hasFeature(bot, "agent_rooms")) return context.json(roomsOff(bot.name), 403);
    if (room.seats.some((seat) => seat.sessionId === sessionId)) return context.json({});
    const isSeated = room.seats.some((seat) => seat.projectId === bot.projectId && projects.findThread(seat.sessionId));
    if (context.req.valid("json").one_per_bot && isSeated) {
      return context.json({ message: `${bot.name} is in the room already`, code: "bot_already_seated" }, 409);
    }
    const seat = {
      memberId: crypto.randomUUID(),
      sessionId,
      projectId: bot.projectId,
      ownerId: user.userId,
      botName: bot.name,
      displayName: null,
      joinedAt: new Date().toISOString(),
      seenSeq: Math.max(0, rooms.log(room.roomId).lastSeq - SEEN_BY_NEW_BOT),
    };
    rooms.change(room.roomId, ({ seats }) => ({ seats: [...seats, seat] }));
    return context.json({});
  });

  inRoom.patch(seatPath, requireMember, jsonBody(seatChanges), (context) => {
    const { room } = context.var;
    const { sessionId } = requireSeat(context);
    const displayName = context.req.valid("json").display_name || null;
    rooms.change(room.roomId, ({ seats }) => ({
      seats: seats.map((seat) => (seat.sessionId === sessionId ? { ...seat, displayName } : seat)),
    }));
    return context.json({});
  });

  inRoom.delete(seatPath, requireMember, async (context) => {
    await removeSeats(context.var.room, [requireSeat(context).sessionId]);
    return context.json({});
  });

  const personPath = `${one}/members/people/:userId` as const;
  /** Anyone in the account may join or leave; only a member adds or removes others. */
  const requireSelfOrMember: MiddlewareHandler<InRoom> = (context, next) =>
    context.req.param("userId") === context.var.user.userId ? next() : requireMember(context, next);

  inRoom.put(personPath, requireSelfOrMember, (context) => {
    const { room, project, user } = context.var;
    const person = users.byId(context.req.param("userId"));
    if (!person || !belongsToAccount(person, project.ownerId)) throw notFound("There is no such person");
    addPerson(room, person, user);
    return context.json({});
  });

  inRoom.delete(personPath, requireSelfOrMember, (context) => {
    const userId = context.req.param("userId");
    rooms.change(context.var.room.roomId, ({ people }) => ({
      people: people.filter((person) => person.userId !== userId),
    }));
    return context.json({});
  });

  routes.route("/", inRoom);
  return {
    api: new Hono<SignedIn>().route("/", routes),
    async removeMember(userId, ownerId) {
      const left = rooms.all().filter(({ projectId }) => projects.ownerIdOf(projectId) === ownerId);
      await Promise.all(left.map((room) => removeUser(room, userId)));
    },
    async eraseUser(userId) {
      for (const room of rooms.all()) {
        if (projects.ownerIdOf(room.projectId) === userId) await removeRoom(room.roomId);
        else {
          await removeUser(room, userId);
          rooms.log(room.roomId).redact(userId, "Deleted account");
        }
      }
      return [];
    },
    stop: answers.close,
  };

  function isPerson({ people }: Room, { userId }: User): boolean {
    return people.some((person) => person.userId === userId);
  }

  function isReachable({ projectId }: Room, user: User): boolean {
    return projects.findForUser(projectId, user)?.isArchived === false;
  }

  function summaryOf(room: Room, user: User): object {
    return describe.summary(room, rooms.log(room.roomId), user);
  }

  function findByName(projectId: string, name: string): Room | undefined {
    return rooms.ofProject(projectId).find((room) => room.name === name);
  }

  /** Someone who joins has seen the room; someone who is added finds its messages unread. */
  function addPerson(room: Room, person: User, by: User): Room {
    if (isPerson(room, person)) return room;
    const member = { memberId: crypto.randomUUID(), userId: person.userId, joinedAt: new Date().toISOString() };
    const joined = rooms.change(room.roomId, ({ people }) => ({ people: [...people, member] })) ?? room;
    return person.userId === by.userId ? markRead(joined, person, rooms.log(room.roomId).lastSeq) : joined;
  }

  function markRead(room: Room, { userId }: User, seq: number): Room {
    if (seq <= (room.readSeqs[userId] ?? 0)) return room;
    return rooms.change(room.roomId, ({ readSeqs }) => ({ readSeqs: { ...readSeqs, [userId]: seq } })) ?? room;
  }

  /** Whether the user may decide when the room's bots answer: admins may, others only for their own threads. */
  function canPromptAll({ var: { room, project, user } }: Context<InRoom>): boolean {
    const role = accountsOf(user).find(({ ownerId }) => ownerId === project.ownerId)?.role;
    const owners = room.seats.flatMap(({ sessionId }) => projects.findThread(sessionId)?.ownerId ?? []);
    return role !== "member" || owners.every((ownerId) => ownerId === user.userId);
  }

  function requireSeat(context: Context<InRoom>): Room["seats"][number] {
    const seat = context.var.room.seats.find(({ sessionId }) => sessionId === context.req.param("sessionId"));
    if (!seat) throw notFound("This bot is not in the room");
    return seat;
  }

  async function removeSeats({ roomId }: Room, sessionIds: readonly string[]): Promise<void> {
    rooms.change(roomId, ({ seats }) => ({ seats: seats.filter(({ sessionId }) => !sessionIds.includes(sessionId)) }));
    await Promise.all(sessionIds.map((sessionId) => answers.dismiss(roomId, sessionId)));
  }

  async function removeUser(room: Room, userId: string): Promise<void> {
    const seats = room.seats.filter(({ ownerId }) => ownerId === userId);
    rooms.change(room.roomId, ({ people, readSeqs: { [userId]: _, ...readSeqs } }) => ({
      people: people.filter((person) => person.userId !== userId),
      readSeqs,
    }));
    await removeSeats(
      room,
      seats.map(({ sessionId }) => sessionId),
    );
  }

  async function removeRoom(roomId: string): Promise<void> {
    await answers.stop(roomId);
    rooms.remove(roomId);
  }
}

function nameTaken(name: string): object {
  return { message: `There is a room called ${name} already`, code: "room_name_taken" };
}

function roomsOff(botName: string): object {
  return { message: `Rooms is off for ${botName}`, code: "feature_disabled" };
}

function notFound(message: string): HTTPException {
  return new HTTPException(404, { message });
}
