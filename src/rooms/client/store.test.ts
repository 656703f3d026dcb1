// @vitest-environment happy-dom
import type { RoomMessage, RoomSummary } from "@shared/rooms/cloud-rooms";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import type { AppStore } from "@/store/app-store";
import { deleteRoom, setRoomArchived } from "../room-list/room-changes";
import { notifyOfMentions } from "./notifications";
import { pollCloudRooms } from "./polling";
import { readRoomPrefs, setRoomNotifyMode, toggleRoomPin, updateRoomPrefs } from "./preferences";
import { archivedRooms, cloudRooms } from "./store";

vi.mock("@/lib/session/identity", () => ({ currentIdentity: () => ({ userId: "ana-1234567", email: "ana@x.org" }) }));

const room = (room_id: string, more: Partial<RoomSummary> = {}) => ({ room_id, name: room_id, last_seq: 1, ...more });

/** Responses by path, or an error status with its code. */
let api: Record<string, object | [status: number, code?: string]>;
let requests: string[];
const stops: (() => void)[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  api = { "": { rooms: [], enabled: false } };
  vi.stubGlobal("fetch", async (url: string) => {
    const path = url.replace("/api/cloud-rooms", "");
    requests.push(path);
    const answer = api[path] ?? [404];
    if (!Array.isArray(answer)) return Response.json(answer);
    const [status, code] = answer;
    return Response.json({ error: "Refused", code }, { status });
  });
});
afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a failed refresh keeps the rooms, unless the platform no longer offers them", async () => {
  api[""] = { rooms: [room("a", { unread: 2 }), room("b", { unread: 3 })], enabled: true };
  cloudRooms.setViewing("a");
  await Promise.all([cloudRooms.refresh(), cloudRooms.refresh()]);
  expect(requests).toHaveLength(1);
  expect(cloudRooms.getState().rooms).toMatchObject([{ unread: 0 }, { unread: 3 }]);
  const { rooms } = cloudRooms.getState();
  await cloudRooms.refresh();
  expect(cloudRooms.getState().rooms).toBe(rooms);

  api[""] = [500];
  await cloudRooms.refresh();
  expect(cloudRooms.getState()).toMatchObject({ status: "ready", error: "Refused", enabled: true, rooms });
  expect(cloudRoomsEnabled()).toBe(true);

  updateRoomPrefs((prefs) => setRoomNotifyMode(toggleRoomPin(prefs, "a"), "a", "off"));
  cloudRooms.removeRoom("a");
  expect(cloudRooms.getState().rooms).toMatchObject([{ room_id: "b" }]);
  expect(readRoomPrefs()).toEqual({ pinned: [], notify: {} });

  for (const [answer, status] of [
    [[404], "not-offered"],
    [[503, "rooms_unavailable"], "unavailable"],
  ] as const) {
    api[""] = [...answer];
    await cloudRooms.refresh();
    expect(cloudRooms.getState()).toMatchObject({ status, enabled: false, rooms: [] });
    expect(cloudRoomsEnabled()).toBe(false);
  }
  cloudRooms.setViewing(null);
});

test("a colleague's archived room is joined to restore or delete it, and no other room", async () => {
  let isMember = false;
  const changes: string[] = [];
  vi.stubGlobal("fetch", async (url: string, { method = "GET" }: RequestInit = {}) => {
    if (method === "GET") return Response.json({ rooms: [] });
    changes.push(`${method} ${url.replace("/api/cloud-rooms/p/r", "")}`.trim());
    isMember ||= method === "PUT";
    return isMember ? Response.json({}) : Response.json({ code: "not_a_member" }, { status: 403 });
  });
  const archived = { project_id: "p", room_id: "r", archived_at: "2026-01-02" };
  await expect(deleteRoom({ ...archived, archived_at: null })).rejects.toThrow();
  expect(changes.splice(0)).toEqual(["DELETE"]);
  for (const [change, method] of [
    [() => setRoomArchived(archived, false), "PATCH"],
    [() => deleteRoom(archived), "DELETE"],
  ] as const) {
    isMember = false;
    await change();
    expect(changes.splice(0)).toEqual([method, "PUT /people/ana-1234567", method]);
  }
});

test.each([
  ["", [], {}],
  ["{", [], {}],
  ['{"pinned":["a","a","",1],"notify":{"a":"off","b":"all"}}', ["a"], { a: "off" }],
])("stored preferences %s", (text, pinned, notify) => {
  localStorage.setItem("orvanebot.cloudRooms.prefs.v1", text);
  expect(readRoomPrefs()).toEqual({ pinned, notify });
});

test("the list is polled where rooms are offered, even before the first one, less often in a hidden window, and otherwise only on focus", async () => {
  const visibility = vi.spyOn(document, "visibilityState", "get").mockReturnValue("visible");
  api[""] = [404];
  stops.push(pollCloudRooms());
  await vi.advanceTimersByTimeAsync(60_000);
  dispatchEvent(new Event("focus"));
  expect(requests).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(240_000);
  api[""] = { rooms: [], enabled: false };
  dispatchEvent(new Event("focus"));
  await vi.advanceTimersByTimeAsync(30_000);
  expect(requests).toHaveLength(4);
  visibility.mockReturnValue("hidden");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests).toHaveLength(6);
  visibility.mockRestore();
});

const message = (seq: number, text: string, more: Partial<RoomMessage> = {}) => ({
  ...{ message_id: `${seq}`, seq, text, sender_kind: "member", sender_label: "Bob", sender_user_id: "bob" },
  ...more,
});

test("only new mentions notify, by any name, the newest three of a room, and none from a room that is off or open", async () => {
  const shown: string[] = [];
  const notifications: FakeNotification[] = [];
  class FakeNotification {
    static permission = "granted";
    onclick = () => {};
    close = vi.fn();
    constructor(title: string, { body }: NotificationOptions) {
      shown.push(`${title}: ${body}`);
      notifications.push(this);
    }
  }
  vi.stubGlobal("Notification", FakeNotification);
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const state = { activeView: "room", cloudRoom: { roomId: "open" } };
  const dispatch = vi.fn();
  stops.push(notifyOfMentions({ state: () => state, dispatch } as unknown as AppStore));
  const ids = ["talk", "open", "off", "silent"];
  const roomListWith = (last_seq: number) => ({
    enabled: true,
    rooms: ids.map((id) =>
      room(id, { project_id: "p", last_seq, unread: 1, notify: id === "silent" ? "none" : "all" }),
    ),
  });
  updateRoomPrefs((prefs) => setRoomNotifyMode(prefs, "off", "off"));
  api[""] = roomListWith(10);
  await cloudRooms.refresh();
  const messages = [
    message(11, "@everyone one"),
    message(12, "@Ana ask @12345678"),
    message(13, "@ana-1234 **three**"),
    message(14, "`@all` x@all https://x.org/@all @ana-12"),
    message(15, "@all mine", { sender_user_id: "ana-1234567" }),
    message(16, "@here\n four", { sender_kind: "session", sender_label: '12345678 "Milo"' }),
  ];
  for (const id of ids) api[`/p/${id}/messages?limit=50&after=10`] = { messages, last_seq: 16 };
  const members = [
    { kind: "person", user_id: "ana-1234567", label: "Ana Lopez" },
    { kind: "session", session_id: "12345678-9", label: '12345678 "Tea"', bot_name: "Milo" },
  ];
  api["/p/talk"] = { room: { room_id: "talk", members } };
  api[""] = roomListWith(16);
  await cloudRooms.refresh();
  await vi.waitFor(() => expect(shown).toHaveLength(3));
  expect(shown).toEqual([
    "#talk · Bob: @Ana Lopez ask @Milo",
    "#talk · Bob: @Ana Lopez three",
    "#talk · Milo: @here four",
  ]);
  expect(requests.filter((path) => path.includes("messages"))).toHaveLength(1);

  notifications[0]?.onclick();
  expect(dispatch).toHaveBeenCalledWith({
    ...{ type: "openCloudRoom", target: { projectId: "p", roomId: "talk", thread: null } },
  });
  for (const { close } of notifications) expect(close).toHaveBeenCalled();

  Object.assign(state, { isChatCovered: true }); // as code mode does
  api["/p/open/messages?limit=50&after=16"] = { messages: [message(17, "@all five")], last_seq: 17 };
  api[""] = roomListWith(17);
  await cloudRooms.refresh();
  await vi.waitFor(() => expect(shown.at(-1)).toBe("#open · Bob: @all five"));

  // Somebody has mentioned the user and then added them to the room.
  api["/p/new/messages?limit=50&after=0"] = { messages: [message(1, "@ana six")], last_seq: 1 };
  api[""] = { enabled: true, rooms: [...roomListWith(17).rooms, room("new", { project_id: "p", unread: 1 })] };
  await cloudRooms.refresh();
  await vi.waitFor(() => expect(shown.at(-1)).toBe("#new · Bob: @ana@x.org six"));

  // One mention was read on another device, another was shown by a second tab.
  const count = shown.length;
  const [sender, receiver] = [1, 2].map(() => new BroadcastChannel("orvanebot.roomNotifications"));
  await new Promise((resolve) => {
    if (receiver) receiver.onmessage = resolve;
    sender?.postMessage({ roomId: "open", seq: 18 });
  });
  sender?.close();
  receiver?.close();
  for (const id of ["talk", "open"]) {
    api[`/p/${id}/messages?limit=50&after=17`] = { messages: [message(18, "@all seven")], last_seq: 18 };
  }
  const [talk, open] = roomListWith(18).rooms;
  requests = [];
  api[""] = { enabled: true, rooms: [{ ...talk, unread: 0 }, open] };
  await cloudRooms.refresh();
  await vi.advanceTimersByTimeAsync(100);
  expect([requests.filter((path) => path.includes("messages")), shown.length]).toEqual([[], count]);
});

test("a room that somebody else archives moves to the archived rooms", async () => {
  api = { "": { rooms: [room("a"), room("b")], enabled: true }, "/archived": { rooms: [], missing: [] } };
  await cloudRooms.refresh();
  await cloudRooms.refreshArchived();
  api = { "": { rooms: [room("a")], enabled: true }, "/archived": { rooms: [room("b")], missing: [] } };
  await cloudRooms.refresh();
  await vi.advanceTimersByTimeAsync(0);
  expect(archivedRooms.loaded.value?.rooms).toMatchObject([{ room_id: "b" }]);
});
