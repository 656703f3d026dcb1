// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { afterEach, expect, test, vi } from "vitest";
import { type FakePlatform, startFakePlatform } from "../fake-platform";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
}));

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Imports the modules afresh, as after a page load. */
async function loadPage() {
  vi.resetModules();
  const { createBotRecord } = await import("../bots/bot-record");
  (await import("../bots/registry")).setBots([createBotRecord({ project_id: "bo", name: "Bo" })]);
  return {
    ...(await import("./group-chat-list")),
    ...(await import("./group-chat-records")),
    ...(await import("./send-to-group-chat")),
  };
}

test.each([
  { minutes: 1, handOvers: 2, rows: ["Hi"] },
  { minutes: 10, handOvers: 1, rows: ["Hi", "⚠ This message was not sent"] },
])("a page that starts $minutes minutes after a crash sends an unsent message or says so", async (later) => {
  vi.spyOn(console, "warn").mockReturnValue();
  const page = await loadPage();
  const room = page.createRoom({ name: "Lab", memberIds: ["bo"] });
  const thread = page.activeRoomThread(room);
  const path = `POST /me/room-runs/${encodeURIComponent(thread.threadId)}/messages`;
  const handOvers = ({ requests }: FakePlatform) => requests.filter((request) => request.startsWith(path));
  const platform = startFakePlatform({ [path]: () => new Promise(() => {}) });
  page.addRoom(room);
  void page.sendToGroupChat(room, thread, { text: "Hi", sendId: room.id });
  await vi.waitFor(() => expect(handOvers(platform)).toHaveLength(1));

  localStorage.clear(); // the browser has not flushed localStorage to disk yet
  platform.responses[path] = { run: { thread_id: thread.threadId } };
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + later.minutes * 60_000 });
  const next = await loadPage();
  await next.resumeGroupChatSends();
  const messages = next.findRoom(room.id)?.threads[0]?.userMessages;
  expect(messages?.map((row) => row.kind === "text" && row.text)).toEqual(later.rows);

  await (await loadPage()).resumeGroupChatSends();
  expect(handOvers(platform)).toHaveLength(later.handOvers);
  const idOf = (request = "") => JSON.parse(request.slice(path.length)).message.id;
  expect(new Set(handOvers(platform).map(idOf)).size).toBe(1);
});

test("a message survives a crash long after it was sent, and a deleted group chat does not come back", async () => {
  const page = await loadPage();
  const room = page.createRoom({ name: "Lab", memberIds: ["bo"] });
  const thread = page.activeRoomThread(room);
  const path = `POST /me/room-runs/${encodeURIComponent(thread.threadId)}/messages`;
  const platform = startFakePlatform({ [path]: { run: { thread_id: thread.threadId } } });
  page.addRoom(room);
  await page.sendToGroupChat(room, thread, { text: "Hi", sendId: room.id });
  vi.useFakeTimers({ now: Date.now(), toFake: ["Date", "setTimeout"] });
  vi.advanceTimersByTime(10 * 60_000);
  vi.useRealTimers();

  localStorage.clear();
  const next = await loadPage();
  await next.resumeGroupChatSends();
  expect(next.findRoom(room.id)?.threads[0]?.userMessages).toMatchObject([{ text: "Hi" }]);
  // After the crash, only the platform knows the bots' answers.
  expect(platform.requests.at(-1)).toContain(encodeURIComponent(thread.threadId));

  next.replaceRooms([]); // another device has deleted the group chat
  const last = await loadPage();
  await last.resumeGroupChatSends();
  expect(last.findRoom(room.id)).toBeUndefined();
});
