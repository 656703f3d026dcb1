import { type RoomRun, type RoomRunRequest, roomRunRequest } from "@shared/rooms/relay";
import { Hono } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { Service } from "../platform";
import { jsonBody } from "../server/json-body";
import type { RoundThread } from "./round-records";
import type { RoomRounds, RoundRequest } from "./rounds";

const MAX_THREADS = 50;

/** The room relay. It runs the turns of a user's group chats, also while no page is open. */
export function openRoomRuns(rounds: RoomRounds): Service {
  const api = new Hono<SignedIn>();

  api.post("/me/room-runs/:threadId/messages", jsonBody(roomRunRequest), async (context) => {
    const { user } = context.var;
    const request = context.req.valid("json");
    const own = request.members.filter(({ bot_id }) => rounds.canUseBot(user, bot_id));
    const responders = request.responders.filter((id) => own.some(({ bot_id }) => bot_id === id));
    if (responders.length === 0) {
      return context.json({ message: "None of these bots is yours", code: "no_responder" }, 403);
    }
    const thread = await rounds.start(user, {
      ...roundRequestOf(context.req.param("threadId"), { ...request, members: own }),
      responders,
    });
    return context.json({ run: describeRun(thread) });
  });

  api.post("/me/room-runs/:threadId/interrupt", async (context) => {
    const threadId = context.req.param("threadId");
    const thread = await rounds.interrupt(context.var.user, threadId);
    return context.json({ run: thread ? describeRun(thread) : { ...NO_RUN, thread_id: threadId } });
  });

  api.get("/me/room-runs", (context) => {
    const wanted = (context.req.query("threads") ?? "").split(",").slice(0, MAX_THREADS);
    const threads = wanted.flatMap((threadId) => rounds.find(context.var.user.userId, threadId) ?? []);
    return context.json({ runs: threads.map(describeRun) });
  });

  return { api, stop: rounds.close };
}

const NO_RUN = { seats: {}, notices: [], speaking: null, queued: [] };

function describeRun({ threadId, seats, notices, speaking, queued }: RoundThread): RoomRun {
  return {
    thread_id: threadId,
    seats,
    notices: notices.map(({ id, botId, text, at }) => ({ id, ...(botId && { bot_id: botId }), text, at })),
    speaking: speaking && { bot_id: speaking.botId, since: speaking.since },
    queued,
  };
}

function roundRequestOf(threadId: string, request: RoomRunRequest): Omit<RoundRequest, "responders"> {
  const { room, members, message, seed } = request;
  return {
    threadId,
    room: { name: room.name, bulletin: room.bulletin },
    members: members.map(({ bot_id: id, name, model, hidden }) => ({ id, name, model, hidden })),
    seats: Object.fromEntries(members.flatMap(({ bot_id, session_id }) => (session_id ? [[bot_id, session_id]] : []))),
    message,
    seed: seed?.map(({ id, from, text, at }) => ({
      id,
      ...(from && { botId: from.bot_id, name: from.name }),
      text,
      at,
    })),
    seenUpTo: request.relayed_up_to,
  };
}
