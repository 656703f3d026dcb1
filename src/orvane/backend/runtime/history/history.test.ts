// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { subscribeToFrames } from "../../events/page-events";
import { type BotRecord, createBotRecord } from "../bots/bot-record";
import { setBots } from "../bots/registry";
import { type FakePlatform, startFakePlatform } from "../fake-platform";
import { addRoom, requireRoom } from "../group-chats/group-chat-list";
import { activeRoomThread, createRoom, newUserMessage } from "../group-chats/group-chat-records";
import { serializeRoomWithMessages } from "../group-chats/publish";
import { isThreadPartial } from "../group-chats/transcript";
import { readBotPrefs } from "../preferences/bot-preferences";
import { serializeBot } from "../serialize/serialize-bot";
import { dropLiveRecord, liveRecordFor, mergeHistory } from "../threads/live-threads";
import { setPinnedRow } from "../threads/row-marks";
import { emitThreadMessages } from "../turns/publish";
import { rewindToRow } from "../turns/rewind";
import { postStopMessage } from "../turns/send/post-message";
import { withoutMarkdown } from "./compact-transcript";
import { loadOlderMessages, loadOlderReplies } from "./older-messages";
import { isHistoryStale, loadThreadHistory } from "./thread-history";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
}));

const transcript = "GET /projects/b/sessions/t/transcript";
const SAVED = `${transcript}?shape=sync&history=true&limit=200`;
const COMPACT = `${transcript}?limit=200&chars=5000`;

const asked = Date.parse("2025-05-01T10:00:00.000Z");
const answered = asked + 1500;

const conversation = [
  { info: { id: "u", role: "user", time: { created: asked } }, parts: [{ id: "1", type: "text", text: "List it" }] },
  {
    info: { id: "a", role: "assistant", time: { created: answered, completed: answered } },
    parts: [
      { id: "2", type: "tool", tool: "bash", state: { status: "completed", input: { command: "ls" } } },
      { id: "3", type: "text", text: "Done" },
    ],
  },
];

const compact = [
  { role: "user", created: new Date(asked).toISOString(), text: "List it" },
  {
    role: "assistant",
    created: new Date(answered).toISOString(),
    text: "Done",
    tools: [{ tool: "bash", status: "completed" }],
  },
];

let platform: FakePlatform;
let bot: BotRecord;
let frames: StreamFrame[];
let leave: () => void;

beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  localStorage.clear();
  bot = {
    ...createBotRecord({ project_id: "b", name: "Ada" }),
    sessions: [{ session_id: "t", name: "Lists", updated_at: "1" }],
    activeThreadId: "t",
  };
  setBots([bot]);
  frames = [];
  leave = subscribeToFrames(({ frame }) => frames.push(frame));
  platform = startFakePlatform({ [SAVED]: { available: true, source: "mirror", messages: conversation } });
});

afterEach(() => {
  dropLiveRecord("t");
  leave();
  vi.unstubAllGlobals();
});

const rowIds = () => serializeBot(bot).messages.map(({ id }) => id);

test("rows get the same ids from the saved history and from the compact transcript", async () => {
  await loadThreadHistory(bot, "t");
  const ids = rowIds();
  expect(ids).toEqual([`t:m${asked}:text`, `t:m${answered}:tool:0`, `t:m${answered}:text`]);
  expect(isHistoryStale(bot, "t")).toBe(false);
  expect(frames).toEqual([]);

  platform.responses[SAVED] = { available: false };
  platform.responses[COMPACT] = { available: true, messages: compact };
  bot.messages.clear();
  dropLiveRecord("t");
  await loadThreadHistory(bot, "t");
  expect(rowIds()).toEqual(ids);
  expect(isHistoryStale(bot, "t")).toBe(true); // the compact transcript is only a fallback
});

test("known rows stay while a history with many photos downloads for minutes", async () => {
  await loadThreadHistory(bot, "t");
  const ids = rowIds();
  vi.useFakeTimers();
  vi.spyOn(AbortSignal, "timeout").mockImplementation((ms) => {
    const limit = new AbortController();
    setTimeout(() => limit.abort(new DOMException("signal timed out", "TimeoutError")), ms);
    return limit.signal;
  });
  platform.responses[COMPACT] = { available: true, messages: compact.slice(1) };
  const answer = fetch;
  vi.stubGlobal("fetch", async (url: string, request: RequestInit = {}) => {
    const response = await answer(url, request);
    if (!url.includes("shape=sync")) return response;
    const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>();
    const writer = writable.getWriter();
    request.signal?.addEventListener("abort", () => void writer.abort(request.signal?.reason));
    const text = new TextEncoder().encode(await response.text());
    setTimeout(() => writer.write(text.slice(0, 100)).catch(() => {}), 50_000);
    setTimeout(
      () =>
        writer.write(text.slice(100)).then(
          () => writer.close(),
          () => {},
        ),
      100_000,
    );
    return new Response(readable);
  });
  const loading = loadThreadHistory(bot, "t");
  await vi.advanceTimersByTimeAsync(110_000);
  vi.useRealTimers();
  await loading;
  expect(platform.requests).not.toContain(COMPACT);
  expect(rowIds()).toEqual(ids);
});

test("a history that fails to load is not shown as empty, and is retried on the next open", async () => {
  platform.responses[SAVED] = 500;
  platform.responses[COMPACT] = { available: false, reason: "session is stopped", messages: [] };
  await expect(loadThreadHistory(bot, "t")).rejects.toThrow();
  expect(serializeBot(bot).messages).toMatchObject([{ text: expect.stringContaining("could not be read") }]);
  expect(isHistoryStale(bot, "t")).toBe(true);

  platform.responses[SAVED] = { available: true, source: "mirror", messages: conversation };
  await loadThreadHistory(bot, "t");
  expect(rowIds()).toHaveLength(3);
  expect(frames.map(({ kind }) => kind)).toEqual(["message", "message", "message", "thread"]);

  platform.responses[SAVED] = 500;
  await expect(loadThreadHistory(bot, "t")).rejects.toThrow();
  expect(rowIds()).toHaveLength(3);
});

test("a message posted after a failed load is shown below the error and keeps its position", async () => {
  platform.responses[SAVED] = platform.responses[COMPACT] = 500;
  await expect(loadThreadHistory(bot, "t")).rejects.toThrow();
  const { id } = postStopMessage(bot, "t", "stop");
  expect(serializeBot(bot).messages).toMatchObject([
    { id: "unreadable:t" },
    { text: "stop", parentId: "unreadable:t" },
  ]);
  expect(isHistoryStale(bot, "t")).toBe(true);

  platform.responses[SAVED] = { available: true, source: "mirror", messages: conversation };
  await loadThreadHistory(bot, "t");
  expect(rowIds()).toEqual([`t:m${asked}:text`, `t:m${answered}:tool:0`, `t:m${answered}:text`, id]);
});

const questions = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    info: { id: `u${index}`, role: "user", time: { created: asked + index } },
    parts: [{ id: `p${index}`, type: "text", text: `${index}` }],
  }));

test("a later load includes all messages since the first one, also if they are more than a page", async () => {
  const messages = questions(650);
  const page = { available: true, source: "mirror" };
  platform.responses[SAVED] = { ...page, messages: messages.slice(40, 240) };
  await loadThreadHistory(bot, "t");
  platform.responses[SAVED] = { ...page, messages: messages.slice(450) };
  platform.responses[`${SAVED}&before=u450`] = { ...page, messages: messages.slice(250, 450) };
  platform.responses[`${SAVED}&before=u250`] = { ...page, messages: messages.slice(50, 250) };
  await loadThreadHistory(bot, "t");
  expect(rowIds()).toEqual(messages.slice(40).map(({ info }) => `t:m${info.time.created}:text`));
});

test("older messages load before the known ones, until the first message is reached", async () => {
  const messages = questions(250);
  const page = { available: true, source: "mirror" };
  platform.responses[SAVED] = { ...page, messages: messages.slice(50) };
  await loadThreadHistory(bot, "t");
  const newest = rowIds();
  await expect(loadOlderMessages(bot, "t")).rejects.toThrow();
  expect(serializeBot(bot).hasMore).toBe(true);

  platform.responses[`${SAVED}&before=u50`] = { ...page, messages: messages.slice(0, 50) };
  const older = (await loadOlderMessages(bot, "t")).map(({ id }) => id);
  expect(older).toHaveLength(50);
  expect(rowIds()).toEqual([...older, ...newest]);
  expect(serializeBot(bot).hasMore).toBe(false);
  expect(frames).toMatchObject([{ kind: "message.patch", message: { id: newest[0], parentId: older.at(-1) } }]);

  // After a reload, only the rows from the boot cache are known.
  dropLiveRecord("t");
  bot.messages.set("t", serializeBot(bot).messages.slice(-200));
  expect(serializeBot(bot).hasMore).toBe(true);
  expect((await loadOlderMessages(bot, "t")).map(({ id }) => id)).toEqual(older);
  expect(rowIds()).toEqual([...older, ...newest]);
});

test("after an edit in a long thread, its older messages still load only when the user scrolls up", async () => {
  const messages = questions(250);
  const page = { available: true, source: "mirror" };
  platform.responses[SAVED] = { ...page, messages: messages.slice(50) };
  await loadThreadHistory(bot, "t");
  const newest = rowIds();
  const live = liveRecordFor(bot, "t");
  rewindToRow(live, newest.at(-3) ?? "");
  expect(serializeBot(bot).hasMore).toBe(true);

  mergeHistory(live, messages.slice(47, 247)); // the newest page now reaches further back
  emitThreadMessages(live);
  expect(rowIds().toSorted()).toEqual(newest);
  platform.responses[`${SAVED}&before=u50`] = { ...page, messages: messages.slice(0, 50) };
  expect(await loadOlderMessages(bot, "t")).toHaveLength(50);
});

test("a new thread without a title has no transcript, and is simply empty", async () => {
  bot.sessions = [{ session_id: "t" }];
  platform.responses[SAVED] = { available: false };
  platform.responses[COMPACT] = { available: false, messages: [] };
  expect(await loadThreadHistory(bot, "t")).toEqual([]);
});

test("a reply that arrived while the page was closed marks the thread unread; the first load does not", async () => {
  platform.responses[SAVED] = { available: true, source: "mirror", messages: conversation.slice(0, 1) };
  await loadThreadHistory(bot, "t");
  expect(isHistoryStale(bot, "t")).toBe(true);
  platform.responses[SAVED] = { available: true, source: "mirror", messages: conversation };
  await loadThreadHistory(bot, "t");
  expect(serializeBot(bot)).toMatchObject({ unread: true, tasks: [{ unread: true }] });
});

test("a pending message stays at the end until it arrives, and keeps its pin", async () => {
  const row = (number: number, text: string) =>
    ({ id: `t:m${number}:text`, role: "user", kind: "text", text, at: asked, sendId: text }) as const;
  const live = liveRecordFor(bot, "t");
  for (const sent of [row(7, "List it"), row(8, "And then?")]) live.conversation.notePendingUserMessage(sent);
  setPinnedRow(bot, "t", "t:m7:text");
  await loadThreadHistory(bot, "t");
  expect(rowIds().at(0)).toBe("t:m7:text");
  expect(rowIds().at(-1)).toBe("t:m8:text");
  expect(rowIds()).toHaveLength(4);
  expect(readBotPrefs("b").threadPins).toEqual({ t: `t:m${asked}:text` });
});

test("loading skips a live thread", async () => {
  bot.live.add("t");
  expect(await loadThreadHistory(bot, "t")).toEqual([]);
  expect(platform.requests).toEqual([]);
});

test("markdown syntax is stripped from a transcript", () => {
  expect(withoutMarkdown("## Plan\n\n1. Tea\n- Cake ```sh\nls``` # no-heading")).toBe(
    "Plan • Tea\n• Cake ls no-heading",
  );
});

test("a group chat starts where its replies are loaded, and shows older questions with their replies", async () => {
  const replies = Array.from({ length: 250 }, (_, index) => ({
    info: { id: `a${index}`, role: "assistant", time: { created: 2 * index + 1, completed: 2 * index + 1 } },
    parts: [{ id: `p${index}`, type: "text", text: `answer ${index}` }],
  }));
  const page = { available: true, source: "mirror" };
  platform.responses[SAVED] = { ...page, messages: replies.slice(50) };
  platform.responses[`${SAVED}&before=a50`] = { ...page, messages: replies.slice(0, 50) };
  await loadThreadHistory(bot, "t");
  const room = createRoom({ name: "Lab", memberIds: ["b"] });
  const thread = { ...activeRoomThread(room), seats: { b: "t" } };
  const userMessages = replies.map((_, index) => newUserMessage(thread, { text: `question ${index}` }, 2 * index));
  addRoom({ ...room, threads: [{ ...thread, userMessages }] });
  const shown = () => serializeRoomWithMessages(requireRoom(room.id));

  expect(shown()).toMatchObject({ hasMore: true, messages: { length: 399, 0: { text: "answer 50" } } });
  expect(isThreadPartial(thread.threadId)).toBe(true);
  await loadOlderReplies(thread.threadId);
  expect(shown()).toMatchObject({ hasMore: false, messages: { length: 500, 0: { text: "question 0" } } });
  expect(frames.at(-1)).toEqual({ kind: "group", group: shown() });
});
