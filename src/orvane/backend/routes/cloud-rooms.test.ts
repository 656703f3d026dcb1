// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { findBot, setBots } from "../runtime/bots/registry";
import { type FakePlatform, startFakePlatform } from "../runtime/fake-platform";
import { readSeatChecks, rememberSeatCheck } from "../runtime/rooms/seat-checks";
import { serializeBot } from "../runtime/serialize/serialize-bot";
import { getLiveRecord } from "../runtime/threads/live-threads";
import { registerCloudRoomListRoute } from "./cloud-room-list";
import { registerCloudRoomRoutes } from "./cloud-rooms";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => [] }));

vi.useFakeTimers({ toFake: ["setTimeout", "Date"] });
registerCloudRoomListRoute();
registerCloudRoomRoutes();

let platform: FakePlatform;

beforeEach(() => {
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  localStorage.clear();
  platform = startFakePlatform({});
  const flags = { Juno: true, Milo: true, Off: false };
  setBots(
    Object.entries(flags).map(([id, agent_rooms]) =>
      createBotRecord({ project_id: id, name: id, experimental: { agent_rooms } }),
    ),
  );
});
afterEach(() => vi.clearAllTimers());

async function callRoute(method: string, path = "", body?: object, attemptId?: string) {
  const headers = attemptId && { headers: { [ATTEMPT_HEADER]: attemptId } };
  const options = { method, ...headers, ...(body && { body: JSON.stringify(body) }) };
  const response = await dispatchLocalRoute(new Request(`http://localhost/api/cloud-rooms${path}`, options));
  return { status: response?.status, ...(await response?.json()) };
}

const ROOMS = "/projects/Juno/rooms";
const seatRecord = (session_id: string, joined_at: string, more = {}) => ({
  ...{ kind: "session", project_id: "Milo", session_id, joined_at, member_id: session_id },
  ...more,
});

test.each<[method: string, path: string, body: object | undefined, request: string]>([
  ["GET", "/r/messages?limit=0&after=abc&top=true", undefined, `GET ${ROOMS}/r/messages`],
  ["GET", "/r/messages?limit=9&before=3&top=1", undefined, `GET ${ROOMS}/r/messages?before=3&limit=9&top=true`],
  [
    "POST",
    "/r/messages",
    { text: " hi ", reply_to: 0, last_seq: 0 },
    `POST ${ROOMS}/r/messages {"text":"hi","reply_to":null}`,
  ],
  ["POST", "/r/read", { seq: 1.5 }, `POST ${ROOMS}/r/read {}`],
  [
    ...(["PATCH", "/r"] as const),
    { topic: " ", mode: "x", archived: 1, responder: { kind: "x" } },
    `PATCH ${ROOMS}/r {"topic":null,"responder":null}`,
  ],
  ["PATCH", "/r/sessions/s", { name: " " }, `PATCH ${ROOMS}/r/members/sessions/s {"display_name":null}`],
])("%s %s forwards only valid fields", async (method, path, body, request) => {
  await callRoute(method, `/Juno${path}`, body);
  expect(platform.requests).toEqual([request]);
});

test.each([
  [{ name: "Design Team" }, { status: 400, code: "invalid_name" }],
  [{ name: "a".repeat(65) }, { status: 400, code: "invalid_name" }],
  [
    { name: "lab", botIds: ["Off", "gone"] },
    { status: 409, code: "rooms_off", bots: [{ id: "Off", name: "Off" }] },
  ],
  [{ name: "old" }, { status: 409, code: "name_archived", error: expect.stringContaining("called old.") }],
])("a room is not created from %o", async (wanted, answer) => {
  platform.responses[`POST ${ROOMS}`] = { room_id: "r", name: "old", archived_at: "2026-01-01" };
  expect(await callRoute("POST", "/Juno", wanted)).toMatchObject(answer);
  expect(platform.requests.filter((request) => request.includes("members"))).toEqual([]);
});

test.each([
  ["POST", "/bots", { botId: "Off" }],
  ["PUT", "/sessions/s", undefined],
] as const)("%s %s names a bot for which Rooms is off", async (method, path, body) => {
  Object.assign(findBot("Off") ?? {}, { sessions: [{ session_id: "s" }] });
  const refusal = { status: 409, code: "rooms_off", bots: [{ id: "Off", name: "Off" }] };
  expect(await callRoute(method, `/Juno/r${path}`, body)).toMatchObject(refusal);
  expect(platform.requests).toEqual([]);
});

test("a topic that somebody else has changed is replaced only by choice", async () => {
  const room = { room_id: "r", topic: "Theirs" };
  platform.responses[`GET ${ROOMS}/r`] = room;
  platform.responses[`PATCH ${ROOMS}/r`] = (changes: object) => Object.assign(room, changes);
  const refused = await callRoute("PATCH", "/Juno/r", { topic: "Mine", topicBefore: "Old" });
  expect(refused).toMatchObject({ status: 409, error: expect.stringContaining("“Theirs”") });
  expect(await callRoute("PATCH", "/Juno/r", { topic: "Mine", topicBefore: "Theirs" })).toMatchObject({ status: 200 });
  expect(await callRoute("PATCH", "/Juno/r", { topic: "Last" })).toMatchObject({ status: 200 });
  expect(room.topic).toBe("Last");
});

test("trying again after the answer was lost creates one room, and posts one message", async () => {
  const rooms: object[] = [];
  const messages: object[] = [{ seq: 3, text: "hi", sender_user_id: "ann" }];
  Object.assign(platform.responses, {
    [`POST ${ROOMS}`]: (room: object) => rooms.push({ ...room, room_id: "r", project_id: "Juno" }) && 502,
    [`GET ${ROOMS}?name=lab&mine=true`]: () => ({ rooms }),
    [`PATCH ${ROOMS}/r`]: (changes: object) => Object.assign(rooms[0] ?? {}, changes),
    [`POST ${ROOMS}/r/messages`]: ({ text }: { text?: string }) =>
      messages.push({ seq: 4, text, sender_user_id: "ann" }) && 502,
    [`GET ${ROOMS}/r/messages?after=3`]: () => ({ messages: messages.slice(1) }),
  });
  const createRoom = (topic: string) => callRoute("POST", "/Juno", { name: "lab", topic }, "create");
  expect(await createRoom("Beans")).toMatchObject({ status: 502 });
  expect(await createRoom("Tea")).toMatchObject({ status: 201, room: { room_id: "r" } });
  expect(rooms).toMatchObject([{ topic: "Tea" }]);

  // Meanwhile, the lost message has appeared in the room.
  const postMessage = (last_seq: number) => callRoute("POST", "/Juno/r/messages", { text: "hi", last_seq }, "post");
  expect([(await postMessage(3)).status, (await postMessage(4)).status]).toEqual([502, 201]);
  expect(messages).toHaveLength(2);
});

test("an older message with the same text does not pass for one that was sent before the room had loaded", async () => {
  const messages = [{ seq: 1, text: "ok", sender_user_id: "ann" }];
  Object.assign(platform.responses, {
    [`GET ${ROOMS}/r/messages?limit=1`]: () => ({ messages, last_seq: 1 }),
    [`GET ${ROOMS}/r/messages`]: () => ({ messages, last_seq: 1 }),
    [`GET ${ROOMS}/r/messages?after=1`]: () => ({ messages: messages.slice(1), last_seq: 1 }),
    [`POST ${ROOMS}/r/messages`]: 502, // the message never arrived
  });
  const postMessage = () => callRoute("POST", "/Juno/r/messages", { text: "ok" }, "ok");
  expect((await postMessage()).status).toBe(502);
  platform.responses[`POST ${ROOMS}/r/messages`] = () => {
    messages.push({ seq: 2, text: "ok", sender_user_id: "ann" });
    return {};
  };
  expect((await postMessage()).status).toBe(201);
  expect(messages).toHaveLength(2);
});

test("a bot whose new thread is not confirmed joins with that thread", async () => {
  const sessions: object[] = [];
  Object.assign(platform.responses, {
    [`GET ${ROOMS}/r`]: { room_id: "r", name: "lab", members: [] },
    "POST /projects/Milo/sessions": (session: object) => {
      sessions.push({ ...session, session_id: `s${sessions.length}` });
      throw new TypeError("Failed to fetch");
    },
    "GET /projects/Milo/sessions": () => sessions,
    [`PUT ${ROOMS}/r/members/sessions/s0`]: {},
  });
  expect(await callRoute("POST", "/Juno/r/bots", { botId: "Milo", roomName: "lab" })).toMatchObject({ ok: true });
  expect(sessions).toHaveLength(1);
});

test("a bot whose archived rooms do not load is named, and only a complete failure is an error", async () => {
  const archived = { room_id: "r", project_id: "Juno", name: "lab", archived_at: "2026-01-01" };
  platform.responses[`GET ${ROOMS}?archived=true`] = { rooms: [archived] };
  platform.responses["GET /projects/Milo/rooms?archived=true"] = 500;
  const { rooms, missing } = await callRoute("GET", "/archived");
  expect([rooms, missing]).toMatchObject([[{ room_id: "r", project_name: "Juno" }], [{ id: "Milo", name: "Milo" }]]);
  platform.responses[`GET ${ROOMS}?archived=true`] = 500;
  expect((await callRoute("GET", "/archived")).status).toBe(500);
});

test("a bot gets one seat: a deleted one is replaced, and the later of two is given up with its thread", async () => {
  let sessions = 0;
  const room = { room_id: "r", name: "lab", members: [seatRecord("gone", "1", { deleted: true })] };
  Object.assign(platform.responses, {
    [`GET ${ROOMS}/r`]: () => room,
    [`DELETE ${ROOMS}/r/members/sessions/gone`]: () => room.members.splice(0),
    "POST /projects/Milo/sessions": () => ({ session_id: `s${++sessions}`, name: "Room #lab" }),
    [`PUT ${ROOMS}/r/members/sessions/s1`]: () => ({ members: room.members.push(seatRecord("s1", "2")) }),
  });
  const addMilo = () => callRoute("POST", "/Juno/r/bots", { botId: "Milo", roomName: "lab" });
  expect(await Promise.all([addMilo(), addMilo()])).toMatchObject([{ ok: true }, { ok: true }]);
  expect(await addMilo()).toMatchObject({ ok: true });
  const milo = findBot("Milo");
  expect([sessions, milo?.sessions.length, milo?.activeThreadId]).toEqual([1, 1, null]);
  expect(milo && serializeBot(milo).tasks).toMatchObject([{ threadId: "s1", isForRoom: true }]);

  // Another device turns out to have added the bot earlier, so this device must remove the session that it added. The
  // first try fails.
  room.members.push(seatRecord("other", "1"));
  platform.responses["DELETE /projects/Milo/sessions/s1"] = 500;
  await vi.advanceTimersByTimeAsync(5000);
  await vi.waitFor(() => expect(readSeatChecks()).toMatchObject([{ sessionId: "s1", leaving: true }]));
  platform.responses["DELETE /projects/Milo/sessions/s1"] = {};
  await callRoute("GET", "/Juno/r");
  await vi.waitFor(() => expect(readSeatChecks()).toEqual([]));
  expect(findBot("Milo")?.sessions).toEqual([]);

  const week = 7 * 24 * 60 * 60_000;
  rememberSeatCheck({ projectId: "Juno", roomId: "r", botId: "Milo", sessionId: "s", at: Date.now() - week });
  expect(readSeatChecks()).toEqual([]);
});

test("the list follows the user's bot whose turn somebody else caused, and loads no quiet room", async () => {
  const room = { room_id: "r", project_id: "Juno", name: "lab", last_seq: 4, unread: 0 };
  setBots([{ ...createBotRecord({ project_id: "Milo", name: "Milo" }), sessions: [{ session_id: "s" }] }]);
  const run = { speaking_session_id: "s" };
  Object.assign(platform.responses, { "GET /me/rooms": { rooms: [room] }, [`GET ${ROOMS}/r`]: { ...room, run } });
  const refreshRooms = async () => {
    platform.requests.length = 0;
    await callRoute("GET");
    await vi.advanceTimersByTimeAsync(0);
    return platform.requests.filter((request) => request !== "GET /me/rooms");
  };
  expect(await refreshRooms()).toEqual([]);
  room.last_seq = 5;
  expect(await refreshRooms()).toContain(`GET ${ROOMS}/r`);
  expect(getLiveRecord("s")).toBeDefined();
  expect(await refreshRooms()).toContain(`GET ${ROOMS}/r`);
  run.speaking_session_id = null as never;
  await refreshRooms();
  expect(await refreshRooms()).toEqual([]);
});

test("a refusal keeps its status, and rooms are switched on for each bot by itself", async () => {
  platform.responses["PATCH /projects/Off/features"] = {};
  platform.responses["PATCH /projects/Juno/features"] = 403;
  expect(await callRoute("POST", "/features", { botIds: ["Juno", "Off", "Off", 1] })).toMatchObject({
    ...{ enabled: ["Off"], failed: [{ id: "Juno", forbidden: true }] },
  });
  expect(findBot("Off")?.project.experimental).toEqual({ agent_rooms: true });
  platform.responses[`GET ${ROOMS}/r`] = 402;
  expect(await callRoute("GET", "/Juno/r")).toMatchObject({ status: 402, error: "Refused: 402" });
  expect(await callRoute("GET", "/Juno/r2")).toEqual({ status: 404, error: "Refused: 404" });
  platform.responses[`DELETE ${ROOMS}/r`] = () => {
    throw new TypeError("Failed to fetch");
  };
  expect((await callRoute("DELETE", "/Juno/r")).error).toContain("Check your connection");
});
