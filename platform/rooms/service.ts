import { mentionSlug } from "@shared/rooms/mention-tokens";
import { sessionDisplayName } from "@shared/rooms/session-label";
import { Hono, type MiddlewareHandler } from "hono";
import { z } from "zod";
import { belongsToAccount } from "../accounts/memberships";
import type { SignedIn } from "../accounts/signed-in";
import type { Users } from "../accounts/users";
import type { Agents } from "../agent/agents";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import type { Push } from "../push/service";
import { jsonBody } from "../server/json-body";
import { personLabel, roomDescriber } from "./describe-room";
import { readRoomFaults } from "./faults";
import { memberRoutes } from "./member-routes";
import { hasPerson, openMembership } from "./membership";
import type { LoggedMessage } from "./message-log";
import { nameTakenError, ROOM_PATH, ROOMS_PATH, requireRoom, requireRoomsFeature } from "./room-access";
import { openRoomRecords, optionalRoomText, type Room, type RoomRecords, roomMode, roomName } from "./room-records";
import { roomRoutes } from "./room-routes";
import { openRoomTurns } from "./turns";

const newRoom = z.object({ name: roomName, topic: optionalRoomText.default(null), mode: roomMode.default("group") });

export interface CloudRooms extends Service {
  /** Whether the thread is a bot's seat in a room that has, or once had, members besides the thread's owner. */
  isSharedInRoom(sessionId: string): boolean;
  /** Whether a thread that is shared in a room runs on this computer. */
  isComputerShared(computerId: string): boolean;
}

/**
 * Rooms in which several people and their bots write. The people of a project's account can read and join its rooms;
 * only a room's members post in it or change it. Mount it after `projects`, whose access check covers these routes.
 */
export function openCloudRooms(
  platform: Platform,
  users: Users,
  projects: Projects,
  agents: Agents,
  push: Pick<Push, "notify">,
  onThreadShared: (sessionId: string) => void,
  longestTurnMs?: number,
): CloudRooms {
  const faults = () => readRoomFaults(platform.faults.inForce);
  const records = openRoomRecords(platform.records, platform.folder, notifyPeople);
  const rooms: RoomRecords = {
    ...records,
    change(roomId, changes) {
      const before = records.all().flatMap(sharedSessions);
      const changed = records.change(roomId, changes);
      for (const id of changed ? sharedSessions(changed) : []) if (!before.includes(id)) onThreadShared(id);
      return changed;
    },
  };
  const describe = roomDescriber(rooms, projects, users, agents, faults);
  const turns = openRoomTurns(rooms, projects, users, agents, describe.room, longestTurnMs);
  const membership = openMembership(rooms, turns, projects);
  const routes = new Hono<InProject>();

  const requireRooms: MiddlewareHandler = async (context, next) => {
    if (!faults().roomsUnavailable) return next();
    return context.json({ message: "Rooms are not set up on this platform", code: "rooms_unavailable" }, 503);
  };

  routes.get("/me/rooms", requireRooms, (context) => {
    const { user } = context.var;
    const own = rooms.all().filter((room) => {
      const isReachable = projects.findForUser(room.projectId, user)?.isArchived === false;
      return isReachable && !room.archivedAt && hasPerson(room, user);
    });
    return context.json({ rooms: own.map((room) => describe.summary(room, user)) });
  });

  routes.use(`${ROOMS_PATH}/*`, requireRooms, requireRoomsFeature);

  routes.get(ROOMS_PATH, (context) => {
    const { project, user } = context.var;
    const { archived, mine, name } = context.req.query();
    const listed = rooms
      .ofProject(project.projectId)
      .filter((room) => archived === "true" || !room.archivedAt)
      .filter((room) => mine !== "true" || hasPerson(room, user))
      .filter((room) => name === undefined || room.name === name);
    return context.json({ rooms: listed.map((room) => describe.summary(room, user)) });
  });

  routes.post(ROOMS_PATH, jsonBody(newRoom), (context) => {
    const { project, user } = context.var;
    const wanted = context.req.valid("json");
    const holder = rooms.findByName(project.projectId, wanted.name);
    // Clients learn from `archived_at` that the name belongs to an archived room.
    if (holder?.archivedAt) return context.json(describe.summary(holder, user));
    if (holder) return context.json(nameTakenError(wanted.name), 409);
    const room = rooms.add({ projectId: project.projectId, ...wanted });
    return context.json(describe.summary(membership.addPerson(room, user, user), user), 201);
  });

  routes.get(`${ROOMS_PATH}/people`, (context) => {
    const { project } = context.var;
    const wanted = context.req.query("q")?.toLowerCase() ?? "";
    const people = users
      .all()
      .filter((user) => belongsToAccount(user, project.ownerId))
      .map((user) => ({ user_id: user.userId, email: user.email, name: personLabel(user) }))
      .filter(({ email, name }) => email.includes(wanted) || name.toLowerCase().includes(wanted));
    return context.json({ people });
  });

  routes.use(`${ROOM_PATH}/*`, requireRoom(rooms));
  routes.route("/", roomRoutes({ rooms, membership, turns, describe, faults }));
  routes.route("/", memberRoutes(membership, users, projects));

  return {
    api: new Hono<SignedIn>().route("/", routes),
    isSharedInRoom: (sessionId) => rooms.all().flatMap(sharedSessions).includes(sessionId),
    isComputerShared: (computerId) =>
      rooms
        .all()
        .flatMap(sharedSessions)
        .some((id) => projects.findThread(id)?.computerId === computerId),
    async eraseBot(projectId) {
      await Promise.all(rooms.ofProject(projectId).map(removeRoom));
    },
    async removeMember(userId, ownerId) {
      const left = rooms.all().filter(({ projectId }) => projects.ownerIdOf(projectId) === ownerId);
      await Promise.all(left.map((room) => membership.removeUser(room, userId)));
    },
    async eraseUser(userId) {
      for (const room of rooms.all()) {
        if (projects.ownerIdOf(room.projectId) === userId) {
          await removeRoom(room);
        } else {
          await membership.removeUser(room, userId);
          rooms.log(room.roomId).redact(userId, "Deleted account");
        }
      }
      return [];
    },
    stop: turns.close,
  };

  async function removeRoom({ roomId }: Room): Promise<void> {
    await turns.stop(roomId);
    rooms.remove(roomId);
  }

  function notifyPeople({ projectId, roomId, name, people }: Room, { sender, text, replyTo }: LoggedMessage): void {
    const { roomNotify } = faults();
    const concerned = people.flatMap(({ userId }) => {
      const user = users.byId(userId);
      const isSender = sender.kind === "member" && sender.userId === userId;
      if (!user || isSender || roomNotify[userId] === "none") return [];
      const isMentioned = text.includes(`@${mentionSlug(personLabel(user))}`);
      return roomNotify[userId] === "mentions" && !isMentioned ? [] : userId;
    });
    const thread = replyTo === null ? "" : String(replyTo);
    const from = sender.kind === "session" ? sessionDisplayName(sender.label).name : sender.label;
    push.notify(concerned, `${from} in #${name}`, { kind: "room_message", projectId, roomId, thread });
  }
}

/** The threads of a room's bots that have, or once had, other people than their owners in the room. */
function sharedSessions({ seats, people, readSeqs }: Room): readonly string[] {
  // Include people who have left, because the bot may still be working on a message of theirs.
  const everyone = [...people.map(({ userId }) => userId), ...Object.keys(readSeqs)];
  return seats.flatMap(({ sessionId, ownerId }) => (everyone.some((userId) => userId !== ownerId) ? sessionId : []));
}
