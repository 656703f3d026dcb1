import { type Context, Hono } from "hono";
import { z } from "zod";
import { belongsToAccount } from "../accounts/memberships";
import type { Users } from "../accounts/users";
import { hasFeature } from "../projects/features";
import type { Projects } from "../projects/service";
import { jsonBody } from "../server/json-body";
import type { Membership } from "./membership";
import {
  type InRoom,
  notFoundError,
  ROOM_PATH,
  requireMember,
  requireSelfOrMember,
  roomsOffError,
} from "./room-access";
import type { Seat } from "./room-records";

const newSeat = z.object({ one_per_bot: z.boolean().optional() });
const seatChanges = z.object({ display_name: z.string().trim().max(100).nullable() });

const SEAT_PATH = `${ROOM_PATH}/members/sessions/:sessionId` as const;
const PERSON_PATH = `${ROOM_PATH}/members/people/:userId` as const;

/** Routes for the people and bots in a room. */
export function memberRoutes(membership: Membership, users: Users, projects: Projects): Hono<InRoom> {
  const routes = new Hono<InRoom>();

  routes.put(SEAT_PATH, requireMember, jsonBody(newSeat), (context) => {
    const { room, user } = context.var;
    const sessionId = context.req.param("sessionId");
    const thread = projects.findThread(sessionId);
    const bot = thread && projects.findForUser(thread.projectId, user);
    if (!bot || thread.ownerId !== user.userId) throw notFoundError("There is no such session");
    const { projectId, name: botName } = bot;
    if (!hasFeature(bot, "agent_rooms")) return context.json(roomsOffError(bot), 403);
    if (room.seats.some((seat) => seat.sessionId === sessionId)) return context.json({});
    const isSeated = room.seats.some((seat) => seat.projectId === projectId && projects.findThread(seat.sessionId));
    if (context.req.valid("json").one_per_bot && isSeated) {
      return context.json({ message: `${botName} is in the room already`, code: "bot_already_seated" }, 409);
    }
    membership.addSeat(room, { sessionId, projectId, ownerId: user.userId, botName });
    return context.json({});
  });

  routes.patch(SEAT_PATH, requireMember, jsonBody(seatChanges), (context) => {
    const { sessionId } = requireSeat(context);
    membership.renameSeat(context.var.room, sessionId, context.req.valid("json").display_name || null);
    return context.json({});
  });

  routes.delete(SEAT_PATH, requireSelfOrMember, async (context) => {
    await membership.removeSeats(context.var.room, [requireSeat(context)]);
    return context.json({});
  });

  routes.put(PERSON_PATH, requireSelfOrMember, (context) => {
    const { room, project, user } = context.var;
    const person = users.byId(context.req.param("userId"));
    if (!person || !belongsToAccount(person, project.ownerId)) throw notFoundError("There is no such person");
    membership.addPerson(room, person, user);
    return context.json({});
  });

  routes.delete(PERSON_PATH, requireSelfOrMember, (context) => {
    membership.removePerson(context.var.room, context.req.param("userId"));
    return context.json({});
  });

  return routes;
}

function requireSeat(context: Context<InRoom>): Seat {
  const seat = context.var.room.seats.find(({ sessionId }) => sessionId === context.req.param("sessionId"));
  if (!seat) throw notFoundError("This bot is not in the room");
  return seat;
}
