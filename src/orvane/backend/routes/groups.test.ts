// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { Group } from "@/lib/records/group";
import { OLDER_ROOM_NOTICE, setCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { setBots } from "../runtime/bots/registry";
import { startFakePlatform } from "../runtime/fake-platform";
import { listRooms, ROOMS_KEY, replaceRooms } from "../runtime/group-chats/group-chat-list";
import type { RoomRecord } from "../runtime/group-chats/group-chat-records";
import { registerGroupRoutes } from "./groups";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));
const pullClientState = vi.hoisted(() => vi.fn(async () => true));
const flushClientState = vi.hoisted(() => vi.fn(async () => {}));
vi.mock("../sync/page-sync", async (original) => ({
  ...(await original<object>()),
  pullClientState,
  flushClientState,
}));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => [] }));

registerGroupRoutes();

/** Writes rooms to storage like another window. */
function storeElsewhere(rooms: unknown): void {
  localStorage.setItem(ROOMS_KEY, typeof rooms === "string" ? rooms : JSON.stringify(rooms));
  window.dispatchEvent(new StorageEvent("storage", { key: ROOMS_KEY }));
}

beforeEach(() => {
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  startFakePlatform({});
  replaceRooms([]);
  setBots(["Ann", "Bo"].map((id) => createBotRecord({ project_id: id, name: id })));
});
afterEach(() => setCloudRoomsEnabled(false));

interface GroupAnswer {
  readonly status: number | undefined;
  readonly group: Group;
  readonly error?: string;
}

async function callRoute(method: string, path = "", body?: object): Promise<GroupAnswer> {
  const options = { method, ...(body && { body: JSON.stringify(body) }) };
  const response = await dispatchLocalRoute(new Request(`http://localhost/api/groups${path}`, options));
  return { ...(await response?.json()), status: response?.status };
}

const createGroup = async (fields: object = {}) =>
  (await callRoute("POST", "", { name: " Lab ", memberIds: ["Bo", "gone", "Bo", "Ann"], ...fields })).group;

test("a group keeps only valid settings, and a message without a recipient stays in it", async () => {
  expect(await callRoute("POST", "", { memberIds: ["gone"] })).toMatchObject({ status: 400 });
  const group = await createGroup({ section: " ", setup: { defaultResponder: { kind: "mentions" } } });
  expect(group).toMatchObject({ name: "Lab", memberIds: ["Bo", "Ann"], messages: [], setupSkippedAt: null });
  expect(group.section).toBeUndefined();

  const path = `/${group.id}`;
  const patch = { name: " ", bulletin: "Be kind", section: "Work", defaultResponder: { kind: "nobody" } };
  expect((await callRoute("PATCH", path, patch)).group).toMatchObject({
    ...{ name: "Lab", bulletin: "Be kind", section: "Work", defaultResponder: { kind: "mentions" } },
  });
  expect((await callRoute("PATCH", path, { bulletin: "", section: "  " })).group).toMatchObject({ bulletin: "" });
  expect(listRooms()[0]?.section).toBeUndefined();

  expect((await callRoute("POST", `${path}/messages`, { text: " " })).status).toBe(400);
  const long = "a".repeat(61);
  await callRoute("POST", `${path}/messages`, { text: `<attached-file path="/x/a.txt" />\n${long}` });
  setBots([]);
  expect(await callRoute("POST", `${path}/messages`, { text: "Anybody?" })).toMatchObject({ status: 409 });
  const { messages, tasks } = (await callRoute("GET", path)).group;
  expect(messages).toHaveLength(1);
  expect(tasks[0]?.title).toBe(`${"a".repeat(57)}…`);
});

test("Stop returns what waits at the relay, and the bots do not hear of it later", async () => {
  const { id, threadId } = await createGroup();
  const queued: string[] = [];
  const run = { run: { thread_id: threadId, speaking: { bot_id: "Ann", since: 1 }, queued } };
  const path = `POST /me/room-runs/${encodeURIComponent(threadId)}`;
  const platform = startFakePlatform({
    [`${path}/messages`]: run,
    [`GET /me/room-runs?threads=${encodeURIComponent(threadId)}`]: { runs: [] },
    [`${path}/interrupt`]: { run: { thread_id: threadId, speaking: null } },
  });
  await callRoute("POST", `/${id}/messages`, { text: "@Ann one" });
  queued.push("Ann"); // for the next message, while Ann answers the first one
  await callRoute("POST", `/${id}/messages`, { text: "@Ann two" });
  expect(await callRoute("POST", `/${id}/interrupt`)).toMatchObject({ unsent: [{ threadId, text: "@Ann two" }] });
  expect((await callRoute("GET", `/${id}`)).group.messages).toMatchObject([{ text: "@Ann one" }]);
  const replyToId = (await callRoute("GET", `/${id}`)).group.messages?.[0]?.id;
  await callRoute("POST", `/${id}/messages`, { text: "@Ann three", replyToId });
  const last = platform.requests.findLast((request) => request.startsWith(`${path}/messages`));
  expect(last).toContain("> @Ann one\\n\\n@Ann three");
  expect(last).toContain('"seed":[{');
  expect(last).not.toContain("two");
});

test("a message to a thread that another device has deleted is returned for the thread that is then open", async () => {
  const { id, threadId } = await createGroup();
  const open = (await callRoute("POST", `/${id}/tasks`)).group.threadId;
  flushClientState.mockImplementationOnce(async () =>
    replaceRooms(
      listRooms().map((room) => ({ ...room, threads: room.threads.filter((one) => one.threadId === open) })),
    ),
  );
  expect(await callRoute("POST", `/${id}/messages`, { threadId, text: "Tea?" })).toMatchObject({
    unsent: [{ threadId: open, text: "Tea?" }],
  });
});

test("a reply stays below its question if this device's clock is ahead of the platform's", async () => {
  const { id, threadId } = await createGroup();
  const speaking = { bot_id: "Ann", since: Date.now() - 60_000 };
  startFakePlatform({
    [`POST /me/room-runs/${encodeURIComponent(threadId)}/messages`]: { run: { thread_id: threadId, speaking } },
  });
  await callRoute("POST", `/${id}/messages`, { text: "@Ann hello" });
  expect((await callRoute("GET", `/${id}`)).group.messages).toMatchObject([{ text: "@Ann hello", at: speaking.since }]);
});

test("once cloud rooms are on, a group can be read and deleted, and nothing else", async () => {
  const { id, threadId } = await createGroup();
  setCloudRoomsEnabled(true);
  const changes = [
    ["POST", ""],
    ["PATCH", `/${id}`],
    ["PATCH", `/${id}/setup`],
    ["POST", `/${id}/messages`],
    ["POST", `/${id}/tasks`],
    ["PATCH", `/${id}/tasks/${threadId}`],
    ["DELETE", `/${id}/tasks/${threadId}`],
  ] as const;
  for (const [method, path] of changes) {
    expect(await callRoute(method, path, { text: "hi" })).toMatchObject({ status: 409, error: OLDER_ROOM_NOTICE });
  }
  expect((await callRoute("GET", `/${id}`)).status).toBe(200);
  expect((await callRoute("POST", `/${id}/tasks/${threadId}`)).status).toBe(200);
  const removeGroup = () => callRoute("DELETE", `/${id}`);
  expect([await removeGroup(), await removeGroup()]).toMatchObject([{ status: 200 }, { status: 200 }]); // two windows delete the same room
  expect((await callRoute("GET", `/${id}`)).status).toBe(404);
});

test("two windows that both change the groups lose nothing", async () => {
  const { id, threadId } = await createGroup({ setup: { defaultResponder: { kind: "mentions" } } });
  const gone = await createGroup();
  const stored: RoomRecord[] = JSON.parse(localStorage.getItem(ROOMS_KEY) ?? "[]");
  const theirs = { id: "theirs", role: "user", kind: "text", text: "from there", at: 1 };
  const elsewhere = stored
    .filter((room) => room.id !== gone.id)
    .map((room) => ({
      ...room,
      name: "Renamed",
      threads: room.threads.map((t) => ({ ...t, userMessages: [theirs] })),
    }));
  const later = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 60_000); // a just created group chat would stay
  onTestFinished(() => later.mockRestore());
  localStorage.setItem(ROOMS_KEY, JSON.stringify(elsewhere)); // this window has not received the storage event yet
  expect((await callRoute("POST", `/${id}/messages`, { text: "from here", threadId })).status).toBe(200);
  expect(listRooms()).toMatchObject([{ id, name: "Renamed", threads: [{ title: "from here" }] }]);
  const messages = listRooms()[0]?.threads[0]?.userMessages ?? [];
  expect(messages.map((row) => row.kind === "text" && row.text)).toEqual(["from there", "from here"]);
});

test("instructions that another window or device has changed are not overwritten unseen", async () => {
  const { id } = await createGroup();
  await callRoute("PATCH", `/${id}`, { bulletin: "Theirs", bulletinBefore: "" });
  expect((await callRoute("PATCH", `/${id}`, { bulletin: "Mine", bulletinBefore: "" })).status).toBe(409);
  expect(listRooms()[0]?.bulletin).toBe("Theirs");
  expect((await callRoute("PATCH", `/${id}`, { bulletin: "Mine", bulletinBefore: "Theirs" })).status).toBe(200);
  pullClientState.mockImplementationOnce(async () => {
    storeElsewhere(listRooms().map((room) => ({ ...room, bulletin: "From the phone" })));
    return true;
  });
  expect((await callRoute("PATCH", `/${id}`, { bulletin: "Next", bulletinBefore: "Mine" })).status).toBe(409);
});

test("storage that is damaged later does not delete the groups in use", async () => {
  const { id } = await createGroup();
  storeElsewhere("{");
  await callRoute("PATCH", `/${id}`, { name: "Kept" });
  expect(JSON.parse(localStorage.getItem(ROOMS_KEY) ?? "")).toMatchObject([{ id, name: "Kept" }]);
});

test("stored entries without an id or threads are skipped", () => {
  storeElsewhere([7, { id: "x" }, { id: "y", threads: [] }, { id: "z", threads: [{ title: "no id" }] }]);
  expect(listRooms()).toEqual([]);
});
