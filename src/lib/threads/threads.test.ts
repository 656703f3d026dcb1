// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import type { Task } from "@/lib/records/task";
import { activeBranch } from "./active-branch";
import { lastTurnFailed } from "./presence";
import { activeBotPresence, allThreadEntries, botThreadEntries } from "./thread-entries";
import { orderThreads } from "./thread-order";
import { readThreadScope, saveThreadScope, scopeThreads } from "./thread-scope";
import { visibleThreads } from "./visible-threads";

function task(threadId: string, fields: Partial<Task> = {}): Task {
  return { threadId, title: threadId, createdAt: 1, updatedAt: 1, busy: false, activity: "idle", ...fields };
}

function bot(id: string, fields: Partial<Bot>): Bot {
  return { id, name: id.toUpperCase(), threadId: "", tasks: [], busy: false, unread: false, ...fields } as Bot;
}

const joinedIds = (threads: readonly { threadId: string }[]) => threads.map(({ threadId }) => threadId).join(" ");

const many = [..."123456789"].map((id) => task(id));

test.each([
  { name: "the first six", threads: many, shown: "1 2 3 4 5 6" },
  { name: "the open one too", threads: many, open: "8", shown: "1 2 3 4 5 6 8" },
  {
    name: "archived ones only while unread",
    threads: [task("a", { archivedAt: 1 }), task("b", { archivedAt: 1, unread: true }), ...many],
    shown: "b 1 2 3 4 5 6",
  },
  { name: "all when asked to", threads: many, view: { showAll: true }, shown: "1 2 3 4 5 6 7 8 9" },
  {
    name: "what a search finds by title or folder",
    threads: [task("Plan A"), task("x", { projectId: "f", archivedAt: 1 }), task("y", { projectId: "gone" })],
    view: { query: " PLAN ", folders: [{ id: "f", name: "Planning" }] },
    shown: "Plan A x",
  },
])("a list shows $name", ({ threads, open = null, view, shown }) => {
  expect(joinedIds(visibleThreads(threads, open, view))).toBe(shown);
});

test("sorts threads by urgency and preserves the order of ties", () => {
  const threads = [
    task("open"),
    task("idle"),
    task("unread 1", { unread: true }),
    task("unread 2", { unread: true }),
    { ...task("queued"), queued: true },
    task("busy", { busy: true }),
    task("waiting", { activity: "waiting-on-you", busy: true }),
  ];
  expect(joinedIds(orderThreads(threads, "open"))).toBe("waiting busy queued unread 1 unread 2 open idle");
});

test("a scope hides neither the open thread nor one that is waiting for the user", () => {
  const threads = [
    task("mine"),
    task("open"),
    task("waiting", { activity: "waiting-on-you" }),
    task("shared", { ownership: "shared" }),
  ];
  const { inScope, openNow } = scopeThreads(threads, "shared", "open");
  expect([joinedIds(inScope), joinedIds(openNow)]).toEqual(["shared", "open waiting"]);
});

test("an invalid stored scope falls back to the default", () => {
  saveThreadScope("list", "shared");
  localStorage.setItem("orvane.threadScope.other", "everything");
  expect([readThreadScope("list"), readThreadScope("other")]).toEqual(["shared", "mine"]);
});

const textMessage = (text: string, role: "user" | "bot" = "bot"): ChatMessage => ({
  id: text,
  role,
  at: 1,
  kind: "text",
  text,
});
const toolMessage = (name: string): ChatMessage => ({ id: name, role: "bot", at: 1, kind: "activity", tool: { name } });

test.each([
  {
    name: "a failed step",
    messages: [textMessage("go", "user"), toolMessage("error:timeout"), toolMessage("bash")],
    failed: true,
  },
  {
    name: "a failed step, then an answer",
    messages: [toolMessage("error:timeout"), textMessage("done")],
    failed: false,
  },
  { name: "a warning", messages: [textMessage("  ⚠ Could not reach")], failed: true },
  {
    name: "a warning, then a new question",
    messages: [textMessage("⚠ no"), textMessage("again", "user")],
    failed: false,
  },
  {
    name: "a warning, listed before a message sent mid-turn",
    messages: [textMessage("⚠ no"), { ...textMessage("hurry", "user"), steered: true }],
    failed: true,
  },
  { name: "nothing", messages: [], failed: false },
])("after $name the turn counts as failed: $failed", ({ messages, failed }) => {
  expect(lastTurnFailed(messages)).toBe(failed);
});

test("attention entries are sorted by urgency and exclude automation runs and hidden bots", () => {
  const waiting = task("w", { activity: "waiting-on-you" });
  const bots = [
    bot("a", { tasks: [task("q"), task("idle"), task("run", { ownership: "automated", unread: true })] }),
    bot("b", { tasks: [waiting] }),
    bot("c", { tasks: [waiting], hidden: true }),
    bot("d", { threadId: "new", unread: true }),
    bot("e", { tasks: [waiting] }),
  ];
  const tasks = [task("idle"), { ...task("g"), waitingBotId: "a" }];
  const groups = [{ name: "Lab", threadId: "idle", busyBotId: "d", tasks } as Partial<Group> as Group];
  const pendingQueued = { q: [{ queueId: "1", text: "later" }], idle: [] };
  expect(
    activeBotPresence({ bots, groups, pendingQueued }).map(({ bot, threadId }) => `${bot.name} ${threadId}`),
  ).toEqual(["A g", "B w", "E w", "D idle"]);
  const entries = allThreadEntries({ bots, groups, pendingQueued }, "e");
  expect(entries.map(({ botName, task }) => `${botName} ${task.threadId}`)).toEqual([
    "A · Lab g",
    "B w",
    "A q",
    "D new",
  ]);
  expect(botThreadEntries(bot("f", { unread: true }), {})).toEqual([]);
});

test.each([
  { name: "a branch", leaf: "c", shown: "a c" },
  { name: "one pass through a cycle of parents", leaf: "x", shown: "y x" },
  { name: "everything without a known leaf", leaf: "gone", shown: "a b c x y" },
])("the visible messages are $name", ({ leaf, shown }) => {
  const parents = { a: null, b: "a", c: "a", x: "y", y: "x" };
  const messages = Object.entries(parents).map(([id, parentId]) => ({ ...textMessage(id), parentId }));
  expect(
    activeBranch({ messages, activeLeafId: leaf })
      .map(({ id }) => id)
      .join(" "),
  ).toBe(shown);
});
