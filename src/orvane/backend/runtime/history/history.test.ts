// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { StreamFrame } from "@/lib/records/frame";
import { addReader } from "../../events/page-events";
import { type BotRecord, createBotRecord } from "../bots/bot-record";
import { setBots } from "../bots/registry";
import { type FakePlatform, startFakePlatform } from "../fake-platform";
import { readBotPrefs } from "../preferences/bot-preferences";
import { serializeBot } from "../serialize/serialize-bot";
import { dropLiveRecord, liveRecordFor } from "../threads/live-threads";
import { pinRow } from "../threads/row-marks";
import { postStopMessage } from "../turns/send/post-message";
import { withoutMarkdown } from "./compact-transcript";
import { loadThreadHistory, needsReading } from "./thread-history";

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
  leave = addReader(({ frame }) => frames.push(frame));
  platform = startFakePlatform({ [SAVED]: { available: true, source: "mirror", messages: conversation } });
});

afterEach(() => {
  dropLiveRecord("t");
  leave();
  vi.unstubAllGlobals();
});

const rowIds = () => serializeBot(bot).messages.map(({ id }) => id);

test("a thread's rows have the same ids in every form of its history, after every reading", async () => {
  await loadThreadHistory(bot, "t");
  const ids = rowIds();
  expect(ids).toEqual([`t:m${asked}:text`, `t:m${answered}:tool:0`, `t:m${answered}:text`]);
  expect(needsReading(bot, "t")).toBe(false);
  expect(frames).toEqual([]);

  platform.answers[SAVED] = { available: false };
  platform.answers[COMPACT] = { available: true, messages: compact };
  bot.messages.clear();
  dropLiveRecord("t");
  await loadThreadHistory(bot, "t");
  expect(rowIds()).toEqual(ids);
  expect(needsReading(bot, "t")).toBe(true); // the short form only stands in
});

test("a history that cannot be read never passes for an empty thread, and is read at the next opening", async () => {
  platform.answers[SAVED] = 500;
  platform.answers[COMPACT] = { available: false, reason: "session is stopped", messages: [] };
  await expect(loadThreadHistory(bot, "t")).rejects.toThrow();
  expect(serializeBot(bot).messages).toMatchObject([{ text: expect.stringContaining("could not be read") }]);
  expect(needsReading(bot, "t")).toBe(true);

  platform.answers[SAVED] = { available: true, source: "mirror", messages: conversation };
  await loadThreadHistory(bot, "t");
  expect(rowIds()).toHaveLength(3);
  expect(frames.map(({ kind }) => kind)).toEqual(["message", "message", "message", "thread"]);

  platform.answers[SAVED] = 500;
  await expect(loadThreadHistory(bot, "t")).rejects.toThrow();
  expect(rowIds()).toHaveLength(3);
});

test("what is written into a thread that could not be read does not pass for all of it, and keeps its place", async () => {
  platform.answers[SAVED] = platform.answers[COMPACT] = 500;
  await expect(loadThreadHistory(bot, "t")).rejects.toThrow();
  const { id } = postStopMessage(bot, "t", "stop");
  expect(serializeBot(bot).messages).toMatchObject([
    { id: "unreadable:t" },
    { text: "stop", parentId: "unreadable:t" },
  ]);
  expect(needsReading(bot, "t")).toBe(true);

  platform.answers[SAVED] = { available: true, source: "mirror", messages: conversation };
  await loadThreadHistory(bot, "t");
  expect(rowIds()).toEqual([`t:m${asked}:text`, `t:m${answered}:tool:0`, `t:m${answered}:text`, id]);
});

test("a new thread without a title has no transcript, and is simply empty", async () => {
  bot.sessions = [{ session_id: "t" }];
  platform.answers[SAVED] = { available: false };
  platform.answers[COMPACT] = { available: false, messages: [] };
  expect(await loadThreadHistory(bot, "t")).toEqual([]);
});

test("an answer that came while the page was closed makes the thread unread; the first reading does not", async () => {
  platform.answers[SAVED] = { available: true, source: "mirror", messages: conversation.slice(0, 1) };
  await loadThreadHistory(bot, "t");
  expect(needsReading(bot, "t")).toBe(true);
  platform.answers[SAVED] = { available: true, source: "mirror", messages: conversation };
  await loadThreadHistory(bot, "t");
  expect(serializeBot(bot)).toMatchObject({ unread: true, tasks: [{ unread: true }] });
});

test("what the page was sending when it closed stays at the end until it has arrived, with its pin", async () => {
  const row = (number: number, text: string) =>
    ({ id: `t:m${number}:text`, role: "user", kind: "text", text, at: asked, sendId: text }) as const;
  const live = liveRecordFor(bot, "t");
  for (const sent of [row(7, "List it"), row(8, "And then?")]) live.conversation.noteSent(sent);
  pinRow(bot, "t", "t:m7:text");
  await loadThreadHistory(bot, "t");
  expect(rowIds().at(0)).toBe("t:m7:text");
  expect(rowIds().at(-1)).toBe("t:m8:text");
  expect(rowIds()).toHaveLength(4);
  expect(readBotPrefs("b").threadPins).toEqual({ t: `t:m${asked}:text` });
});

test("a thread that is open live is left alone", async () => {
  bot.live.add("t");
  expect(await loadThreadHistory(bot, "t")).toEqual([]);
  expect(platform.requests).toEqual([]);
});

test("a transcript is told without the marks of markdown", () => {
  expect(withoutMarkdown("## Plan\n\n1. Tea\n- Cake ```sh\nls``` # no-heading")).toBe(
    "Plan • Tea\n• Cake ls no-heading",
  );
});
