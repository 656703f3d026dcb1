import { beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { createBotRecord } from "../bots/bot-record";
import { createLiveThread, type LiveThread } from "../threads/live-threads";
import { projectLiveMessages } from "./project-thread";

const bot = createBotRecord({ project_id: "b", name: "Ada" });

let live: LiveThread;
beforeEach(() => {
  bot.busy.clear();
  live = createLiveThread(bot, "t");
});

interface Said {
  readonly id: string;
  readonly at: number;
  readonly by?: "user" | "assistant";
  readonly until?: number;
  readonly finish?: string;
  readonly error?: object;
  readonly parts?: readonly unknown[];
}

function addMessage({ id, at, by = "assistant", until, parts = [{ type: "text", text: id }], ...info }: Said): void {
  const listed = parts.map((part, index) => ({ id: `${id}-${index}`, ...(part ?? {}) }));
  live.conversation.mergeRuntimeMessages([
    { info: { id, role: by, time: { created: at, completed: until }, ...info }, parts: listed },
  ]);
}

const idsOf = (rows: readonly ChatMessage[]) => rows.map(({ id }) => id.replace(/^t:m/, ""));
const textsOf = (rows: readonly ChatMessage[]) => rows.map((row) => (row.kind === "text" ? row.text : row.kind));
const isChain = (rows: readonly ChatMessage[]) =>
  rows.every((row, index) => row.parentId === (rows[index - 1]?.id ?? null));

function sentRow(number: number, text: string): TextMessage {
  return { id: `t:m${number}:text`, role: "user", kind: "text", text, at: number, parentId: null, sendId: text };
}

test("a message's rows are chained in order, with ids derived from its creation time", () => {
  const bash = { type: "tool", tool: "bash", state: { status: "running", input: { command: "ls" } } };
  const parts = [{ type: "text", text: "a" }, bash, { type: "text", text: "b" }, { type: "reasoning", text: "hm" }];
  addMessage({
    id: "u",
    at: 5,
    by: "user",
    parts: [{ type: "text", text: "note", synthetic: true }, ...parts.slice(0, 1)],
  });
  addMessage({ id: "a", at: 5, until: 9, parts });
  const rows = projectLiveMessages(live);
  expect(idsOf(rows)).toEqual(["5:text", "6:text", "6:tool:0", "6:text:1", "6:reasoning:a-3"]);
  expect(isChain(rows)).toBe(true);
  expect(rows.some((row) => row.turnTerminal)).toBe(false);
});

test.each([
  { until: 9, closes: true },
  { until: 9, finish: "tool-calls", closes: false },
  { until: undefined, closes: false },
])("a message that ends with text closes its turn: $closes", ({ closes, ...said }) => {
  addMessage({ id: "a", at: 5, ...said });
  expect(projectLiveMessages(live)[0]?.turnTerminal ?? false).toBe(closes);
});

test("a failed message shows its error, a stopped one shows Stopped, and malformed parts are skipped", () => {
  const parts = [{ type: "text" }, { type: "step" }, { type: "tool", tool: 5 }, null];
  addMessage({ id: "a", at: 1, error: { name: "MessageAbortedError" }, parts });
  addMessage({ id: "b", at: 2, error: { name: "Refused", data: { message: "No such model" } }, parts });
  const texts = textsOf(projectLiveMessages(live));
  expect(texts[0]).toBe("Stopped");
  expect(texts[1]).toMatch(/^⚠ No such model/);
});

test("a waiting question has a card, an answered one does not", () => {
  const input = { questions: [{ header: "Drink", question: "Tea?", options: [{ label: "Yes" }, { label: "No" }] }] };
  const ask = (status: string) => ({ type: "tool", tool: "question", state: { status, input } });
  addMessage({ id: "a", at: 1, parts: [ask("running")] });
  const card = projectLiveMessages(live).find((row) => row.kind === "options")?.card;
  expect(card).toEqual({ title: "Drink", subtitle: "Tea?", options: ["Yes", "No", "Skip"], requestId: "tool:a-0" });
  addMessage({ id: "a", at: 1, parts: [ask("completed")] });
  expect(projectLiveMessages(live).map(({ kind }) => kind)).toEqual(["activity"]);
});

test("a server gets a preview link once the runtime is known", () => {
  const state = { status: "completed", input: { command: "vite --port 5173 &" } };
  addMessage({ id: "a", at: 1, parts: [{ type: "tool", tool: "bash", state }] });
  const preview = () => projectLiveMessages(live).map((row) => row.kind === "activity" && row.tool.preview)[0];
  expect(preview()).toBeUndefined();
  live.opencodeSessionId = "s";
  vi.spyOn(live.handle, "previewUrl").mockReturnValue("http://p5173");
  expect(preview()).toEqual({ url: "http://p5173", label: "localhost:5173" });
});

test("a message is a steer only if sent while the bot worked, and is seen once the bot continues", () => {
  addMessage({ id: "u1", at: 1, by: "user" });
  addMessage({ id: "a1", at: 2, until: 10, finish: "tool-calls" });
  addMessage({ id: "u2", at: 9, by: "user" });
  addMessage({ id: "u3", at: 11, by: "user" });
  const turnMarks = () =>
    projectLiveMessages(live).flatMap((row) =>
      row.kind === "text" && row.role === "user"
        ? `${row.text} ${row.steered ? (row.steerAck ? "seen" : "steered") : ""}`
        : [],
    );
  expect(turnMarks()).toEqual(["u1 ", "u2 steered", "u3 "]);
  bot.busy.add("t");
  expect(turnMarks()).toEqual(["u1 ", "u2 steered", "u3 steered"]);
  // The bot's computer stops before the bot has read them.
  addMessage({ id: "a2", at: 12, until: 12, error: { name: "InterruptedError" }, parts: [] });
  expect(turnMarks()).toEqual(["u1 ", "u2 steered", "u3 steered"]);
  addMessage({ id: "a3", at: 13, until: 14 });
  bot.busy.clear();
  expect(turnMarks()).toEqual(["u1 ", "u2 seen", "u3 seen"]);
});

test("local rows stay where they were added, and later rows chain to them", () => {
  const card = { id: "ask:1", role: "bot", kind: "text", text: "May I?", at: 3 } as const;
  addMessage({ id: "a", at: 1, parts: [{ type: "text", text: "one" }] });
  live.conversation.addLocalRow(card);
  addMessage({
    id: "a",
    at: 1,
    parts: [
      { type: "text", text: "one" },
      { type: "text", text: "two" },
    ],
  });
  addMessage({ id: "b", at: 2 });
  const rows = projectLiveMessages(live);
  expect(textsOf(rows)).toEqual(["one", "May I?", "two", "b"]);
  expect(isChain(rows)).toBe(true);
  live.conversation.replaceLocalRow("ask:1", { ...card, text: "Thanks" });
  expect(textsOf(projectLiveMessages(live))).toContain("Thanks");
});

test("a pending message stays at the end until the runtime echoes it, then keeps its page-local id", () => {
  addMessage({ id: "a", at: 1 });
  const { conversation } = live;
  const first = conversation.nextThreadMessageIndex([]);
  const second = conversation.nextThreadMessageIndex([]);
  conversation.notePendingUserMessage(sentRow(first, "hello"));
  conversation.notePendingUserMessage(sentRow(second, "hello again"));
  addMessage({ id: "b", at: 50, parts: [{ type: "text", text: "still busy" }] });
  addMessage({ id: "u2", at: 60, by: "user", parts: [{ type: "text", text: "Note.\nhello  again" }] });
  expect(idsOf(projectLiveMessages(live))).toEqual(["1:text", "50:text", "3:text", "2:text"]);
  expect(conversation.storedId("t:m3:text")).toBe("t:m60:text");
  expect(conversation.shownId("t:m60:text")).toBe("t:m3:text");
  addMessage({ id: "u1", at: 55, by: "user", parts: [{ type: "text", text: "hello" }] });
  const rows = projectLiveMessages(live);
  expect(idsOf(rows)).toEqual(["1:text", "50:text", "2:text", "3:text"]);
  expect(isChain(rows)).toBe(true);
});

test("a new message stays pending when one that was sent before a reload arrives", () => {
  const { conversation } = live;
  conversation.restorePendingUserMessage(sentRow(0, "Tea?"), []); // the thread's rows have not loaded yet
  conversation.notePendingUserMessage(sentRow(conversation.nextThreadMessageIndex([]), "Milk?"));
  addMessage({ id: "u", at: 60, by: "user", parts: [{ type: "text", text: "Tea?" }] });
  expect(textsOf(projectLiveMessages(live))).toEqual(["Tea?", "Milk?"]);
});

test("an edit keeps the old version as a side branch, even if the runtime still lists it", () => {
  addMessage({ id: "u1", at: 1, by: "user" });
  addMessage({ id: "a1", at: 2 });
  const side = projectLiveMessages(live);
  live.conversation.rewind("t:m1:text", side);
  addMessage({ id: "a1", at: 2 });
  addMessage({ id: "u2", at: 9, by: "user" });
  const rows = projectLiveMessages(live);
  expect(textsOf(rows)).toEqual(["u1", "a1", "u2"]);
  expect(rows.at(-1)?.parentId).toBeNull();
});

test("a message that failed before its thread was loaded is shown with its error, after earlier replies", () => {
  live.conversation.addLocalRow(sentRow(2, "unsent"));
  live.conversation.addLocalRow({ id: "t:m2:error", role: "bot", kind: "text", text: "Not sent", at: 9 });
  for (const at of [1, 5, 12]) addMessage({ id: `${at}`, at });
  live.conversation.placeFirstRows();
  expect(textsOf(projectLiveMessages(live))).toEqual(["1", "5", "unsent", "Not sent", "12"]);
});

test("a part that arrives before its message is kept, and history does not truncate streaming text", () => {
  const { conversation } = live;
  conversation.upsertPart({ id: "p", messageID: "a", type: "text", text: "one two" });
  expect(textsOf(projectLiveMessages(live))).toEqual(["one two"]);
  addMessage({ id: "a", at: 4, parts: [{ id: "p", type: "text", text: "one" }] });
  conversation.appendText("a", "p", " three");
  expect(projectLiveMessages(live)).toMatchObject([{ id: "t:m4:text", text: "one two three" }]);
  addMessage({ id: "a", at: 4, until: 5, parts: [{ id: "p", type: "text", text: "one" }] });
  addMessage({ id: "a", at: 4, parts: [] });
  expect(projectLiveMessages(live)).toMatchObject([{ text: "one", turnTerminal: true, endedAt: 5 }]);
});

test("a text delta changes one row, and the result equals a full projection", () => {
  for (let at = 0; at < 20; at += 2) {
    addMessage({ id: `u${at}`, at, by: "user" });
    addMessage({
      id: `a${at}`,
      at: at + 1,
      until: at + 2,
      parts: [
        { type: "tool", tool: "read" },
        { type: "text", text: "x" },
      ],
    });
  }
  addMessage({
    id: "last",
    at: 30,
    parts: [
      { type: "reasoning", text: "hm" },
      { type: "text", text: "so" },
    ],
  });
  const before = projectLiveMessages(live);
  live.conversation.appendText("last", "last-1", " far");
  const after = projectLiveMessages(live);
  expect(after.filter((row, index) => row !== before[index])).toMatchObject([{ text: "so far" }]);

  const fresh = createLiveThread(bot, "t");
  const history = live.conversation.messages.map(({ info, parts }) => ({ info, parts: [...parts.values()] }));
  fresh.conversation.mergeRuntimeMessages(history);
  expect(projectLiveMessages(fresh)).toEqual(after);
});
