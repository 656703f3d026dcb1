import type { MiddlewareHandler } from "hono";
import { HTTPException } from "hono/http-exception";
import { hasFeature } from "../projects/features";
import type { Project } from "../projects/project-records";
import type { InProject } from "../projects/project-routes";
import { hasPerson } from "./membership";
import type { Room, RoomRecords } from "./room-records";

export const ROOMS_PATH = "/projects/:projectId/rooms";
export const ROOM_PATH = `${ROOMS_PATH}/:roomId` as const;

/** The variables of a request below `/projects/:projectId/rooms/:roomId`. */
export interface InRoom {
  Variables: InProject["Variables"] & { room: Room };
}

/** Middleware that admits only requests for a bot for which rooms are on. */
export const requireRoomsFeature: MiddlewareHandler<InProject> = async (context, next) => {
  const { project } = context.var;
  if (project.isArchived) throw notFoundError("There is no such bot");
  return hasFeature(project, "agent_rooms") ? next() : context.json(roomsOffError(project), 403);
};

/** Middleware that loads the room named in the path. */
export function requireRoom(rooms: RoomRecords): MiddlewareHandler<InRoom> {
  return async (context, next) => {
    const room = rooms.find(context.req.param("roomId") ?? "");
    if (room?.projectId !== context.var.project.projectId) throw notFoundError("There is no such room");
    context.set("room", room);
    return next();
  };
}

/** Middleware that admits only the people in the room. */
export const requireMember: MiddlewareHandler<InRoom> = async (context, next) => {
  const { room, user } = context.var;
  if (hasPerson(room, user)) return next();
  return context.json({ message: "Join the room first", code: "not_a_member" }, 403);
};

/** Middleware for changes that users may also make for themselves: joining, leaving and taking their own bots out. */
export const requireSelfOrMember: MiddlewareHandler<InRoom> = (context, next) => {
  const { room, user } = context.var;
  const { userId, sessionId } = context.req.param() as { userId?: string; sessionId?: string };
  const ownerId = userId ?? room.seats.find((seat) => seat.sessionId === sessionId)?.ownerId;
  return ownerId === user.userId ? next() : requireMember(context, next);
};

export function roomsOffError({ name }: Pick<Project, "name">): object {
  return { message: `Rooms is off for ${name}`, code: "feature_disabled" };
}

export function nameTakenError(name: string): object {
  return { message: `There is a room called ${name} already`, code: "room_name_taken" };
}

export function notFoundError(message: string): HTTPException {
  return new HTTPException(404, { message });
}
