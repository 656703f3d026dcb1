// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { groupDraftId } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { closeAllNotices, shownNotices } from "@/lib/notices/notices";
import { recoverAuth } from "@/lib/session/identity";
import { createAppStore } from "./app-store";
import { fakeBot, fakeGroup, fakeTask, fakeText, installFakeBackend, shownError } from "./fake-backend";
import { sendToGroup } from "./send-to-bot";

let stop: (() => void) | undefined;
beforeEach(() => localStorage.clear());
afterEach(() => {
  stop?.();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Starts a store on a fake backend and waits until it has loaded `bots`. */
async function openStore(...bots: ReturnType<typeof fakeBot>[]) {
  const backend = installFakeBackend();
  const store = createAppStore();
  stop = store.start();
  closeAllNotices();
  const { take, source } = backend;
  source().emit({ kind: "hello", resumed: false }, "0");
  (await take("GET /api/bots?")).respond({ bots });
  (await take("GET /api/instances")).respond({ instances: [] });
  (await take("GET /api/config")).respond({});
  await vi.waitFor(() => expect(store.state().hydrated).toBe(true));
  const bot = () => {
    const [first] = store.state().bots;
    if (!first) throw new Error("There is no bot");
    return first;
  };
  return { ...backend, store, bot, errorShown: () => vi.waitFor(() => expect(shownError()).toBeDefined()) };
}

const sentMessage = (id: string, text: string, sendId: string, parentId: string | null) =>
  fakeText(id, { role: "user", text, sendId, parentId });

test("two quick messages are sent in order, and a rejected one does not affect the other", async () => {
  const { store, take, requests, bot, errorShown } = await openStore(
    fakeBot("b1", { messages: [fakeText("old")], activeLeafId: "old" }),
  );
  const onError = vi.fn();
  store.dispatch({ type: "send", botId: "b1", text: "one", sendId: "s1" });
  store.dispatch({ type: "send", botId: "b1", text: "two", sendId: "s2", onError: onError });
  expect(bot()).toMatchObject({ busy: true, activeLeafId: "optimistic-s2" });
  expect(bot().messages).toHaveLength(3);

  const first = await take("POST /api/bots/b1/messages");
  expect(requests).toEqual([]);
  first.respond({ threadId: "b1-t1", message: sentMessage("m1", "one", "s1", "old") });
  const second = await take("POST /api/bots/b1/messages");
  await vi.waitFor(() => {
    const chain = bot().messages.map(({ id, parentId }) => `${parentId} < ${id}`);
    expect(chain).toEqual(["null < old", "old < m1", "m1 < optimistic-s2"]);
  });

  second.respond({ error: "No room" }, 500);
  await errorShown();
  expect(shownError()).toBe("No room");
  expect(onError).toHaveBeenCalledWith("No room", expect.anything());
  expect(bot()).toMatchObject({ messages: [{ id: "old" }, { id: "m1" }], activeLeafId: "m1" });
});

test("an error names its conversation if the user has left that", async () => {
  const { store, take } = await openStore(fakeBot("b1", { name: "Ada" }), fakeBot("b2"));
  const titles = () => shownNotices.get().notices.map(({ title }) => title);
  store.dispatch({ type: "send", botId: "b1", text: "one" });
  const message = await take("POST /api/bots/b1/messages");
  store.dispatch({ type: "select", id: "b2" });
  message.respond({ error: "No room" }, 500);
  await vi.waitFor(() => expect(titles()).toEqual(["Conversation with Ada"]));
});

test("a message that starts no turn leaves the bot idle", async () => {
  const { store, take, bot } = await openStore(fakeBot("b1"));
  store.dispatch({ type: "send", botId: "b1", text: "stop", sendId: "s1" });
  expect(bot()).toMatchObject({ busy: true, tasks: [{ busy: true }, { busy: false }] });
  const { respond } = await take("POST /api/bots/b1/messages");
  respond({ threadId: "b1-t1", message: sentMessage("m1", "stop", "s1", null), stopped: true });
  await vi.waitFor(() => expect(bot()).toMatchObject({ busy: false, tasks: [{ busy: false }, { busy: false }] }));
});

test("actions for a thread being created reach it in order, even after the user switches away", async () => {
  const old = fakeText("old");
  const { store, take, requests, source, bot } = await openStore(
    fakeBot("b1", { messages: [old], activeLeafId: "old" }),
  );
  store.dispatch({ type: "newTask", botId: "b1" });
  store.dispatch({ type: "newTask", botId: "b1" });
  expect(bot()).toMatchObject({ threadId: "", messages: [] });
  store.dispatch({ type: "send", botId: "b1", text: "one", sendId: "s1" });
  store.dispatch({ type: "interrupt", botId: "b1" });
  source().emit({ kind: "bot", bot: fakeBot("b1", { messages: [old], activeLeafId: "old" }) });
  const making = await take("POST /api/bots/b1/tasks");
  await vi.waitFor(() => expect(bot()).toMatchObject({ threadId: "", busy: true, messages: [{ text: "one" }] }));

  store.dispatch({ type: "switchTask", botId: "b1", threadId: "b1-t2" });
  expect(bot()).toMatchObject({ threadId: "b1-t1", busy: false, messages: [{ id: "old" }] });
  await take("POST /api/bots/b1/tasks/b1-t2");
  expect(requests).toEqual([]);
  making.respond({
    bot: fakeBot("b1", { threadId: "n", tasks: [fakeTask("n"), fakeTask("b1-t1"), fakeTask("b1-t2")] }),
  });
  const message = await take("POST /api/bots/b1/messages");
  expect(message.body).toMatchObject({ threadId: "n", text: "one" });
  expect(requests).toEqual([]);
  message.respond({ threadId: "n", message: sentMessage("m1", "one", "s1", null) });
  expect((await take("POST /api/bots/b1/interrupt")).body).toEqual({ threadId: "n" });
  expect(bot().threadId).toBe("b1-t1");
});

test("a Stop also reaches the turn of a message that is still being accepted", async () => {
  const { store, take, requests } = await openStore(fakeBot("b1"));
  store.dispatch({ type: "send", botId: "b1", threadId: "b1-t1", text: "one", sendId: "s1" });
  const message = await take("POST /api/bots/b1/messages");
  store.dispatch({ type: "interrupt", botId: "b1", threadId: "b1-t1" });
  (await take("POST /api/bots/b1/interrupt")).respond({ ok: true });
  store.dispatch({ type: "send", botId: "b1", threadId: "b1-t1", text: "two", sendId: "s2" });
  message.respond({ threadId: "b1-t1", message: sentMessage("m1", "one", "s1", null) });
  const second = await take("POST /api/bots/b1/interrupt");
  expect(requests).toEqual([]); // no interrupt of the second message is sent
  second.respond({ ok: true });
  await take("POST /api/bots/b1/messages");
});

test("the first messages to a new bot stay visible while its thread is created, and create only one thread", async () => {
  const { store, take, requests, source, bot } = await openStore(fakeBot("b1", { threadId: "", tasks: [] }));
  store.dispatch({ type: "send", botId: "b1", text: "one", sendId: "s1" });
  store.dispatch({ type: "send", botId: "b1", text: "two", sendId: "s2" });
  const { respond } = await take("POST /api/bots/b1/messages");
  source().emit({ kind: "bot", bot: fakeBot("b1", { threadId: "n", tasks: [fakeTask("n")] }) });
  await vi.waitFor(() =>
    expect(bot()).toMatchObject({ threadId: "n", busy: true, messages: [{ text: "one" }, { text: "two" }] }),
  );
  expect(requests).toEqual([]);
  respond({ threadId: "n", message: sentMessage("m1", "one", "s1", null) });
  await take("POST /api/bots/b1/messages");
  await vi.waitFor(() => expect(bot().messages).toMatchObject([{ id: "m1" }, { text: "two", parentId: "m1" }]));
});

test("a rejected change is reverted with an error, and a newer pending change is preserved", async () => {
  const { store, take, bot, errorShown } = await openStore(fakeBot("b1", { name: "Old", title: "Old" }));
  store.dispatch({ type: "updateBot", botId: "b1", patch: { name: "Taken", title: "First", pinned: true } });
  const first = await take("PATCH /api/bots/b1");
  store.dispatch({ type: "updateBot", botId: "b1", patch: { title: "Second" } });
  first.respond({ error: "That name is taken" }, 502);
  (await take("GET /api/bots/b1")).respond({ bot: fakeBot("b1", { name: "Old", title: "First" }) });
  await errorShown();
  expect(shownError()).toBe("That name is taken");
  expect(bot()).toMatchObject({ name: "Old", title: "Second", pinned: undefined });
  expect((await take("PATCH /api/bots/b1")).body).toEqual({ title: "Second" });
});

test("the open thread stays marked unread until the user selects it again", async () => {
  const { store, take, requests, source, bot } = await openStore(fakeBot("b1"));
  const emitUnread = async (name: string) => {
    source().emit({
      kind: "bot",
      bot: fakeBot("b1", { name, unread: true, tasks: [fakeTask("b1-t1", { unread: true })] }),
    });
    await vi.waitFor(() => expect(bot().name).toBe(name));
  };
  store.dispatch({ type: "markUnread", botId: "b1" });
  await take("PATCH /api/bots/b1");
  await emitUnread("Marked");
  expect([bot().unread, requests]).toEqual([true, []]);
  store.dispatch({ type: "select", id: "b1" });
  await emitUnread("Answered");
  expect(bot().unread).toBe(false);
});

test("a link to another thread of a bot leaves the bot's current thread unread", async () => {
  const tasks = [fakeTask("b2-t1", { unread: true }), fakeTask("b2-t2")];
  const { store, take } = await openStore(fakeBot("b1"), fakeBot("b2", { unread: true, tasks }));
  store.selectThread({ threadId: "b2-t2" });
  await take("POST /api/bots/b2/tasks/b2-t2");
  expect(store.state()).toMatchObject({ selectedId: "b2", bots: [{}, { tasks: [{ unread: true }, {}] }] });
});

test("an unread thread that the bot shows before its response arrives is marked as read", async () => {
  const { store, take, source, bot } = await openStore(fakeBot("b1", { threadId: "", tasks: [] }));
  const automated = fakeBot("b1", { unread: true, tasks: [fakeTask("b1-t1", { unread: true })] });
  source().emit({ kind: "bot", bot: { ...automated, threadId: "" } });
  await vi.waitFor(() => expect(bot().unread).toBe(true));
  store.selectThread({ threadId: "b1-t1" });
  const opening = await take("POST /api/bots/b1/tasks/b1-t1");
  source().emit({ kind: "bot", bot: automated });
  await vi.waitFor(() => expect(bot().threadId).toBe("b1-t1"));
  opening.respond({ bot: automated });
  await vi.waitFor(() => expect(bot()).toMatchObject({ openingThreadId: undefined, unread: false }));
  expect(bot().tasks[0]?.unread).toBe(false);
});

test("an unread thread that opens in place of a deleted one is marked as read", async () => {
  const unread = fakeTask("b1-t2", { unread: true });
  const { store, take, source, bot } = await openStore(
    fakeBot("b1", { unread: true, tasks: [fakeTask("b1-t1"), unread] }),
  );
  store.dispatch({ type: "deleteTask", botId: "b1", threadId: "b1-t1" });
  const deletion = await take("DELETE /api/bots/b1/tasks/b1-t1");
  const left = fakeBot("b1", { unread: true, threadId: "b1-t2", tasks: [unread] });
  source().emit({ kind: "bot", bot: left });
  deletion.respond({ bot: left });
  expect((await take("POST /api/bots/b1/read")).body).toEqual({ threadId: "b1-t2" });
  await vi.waitFor(() => expect(bot()).toMatchObject({ unread: false, tasks: [{ unread: false }] }));
});

test("a failed run counts as seen once the user moves the pointer while its thread ends with the error", async () => {
  const tasks = [fakeTask("b1-t1"), fakeTask("b1-t2")];
  const { store, source, take, requests } = await openStore(fakeBot("b1", { tasks }));
  const work = { prompt: "", target: "bot", botId: "b1", runOn: "cloud", manual: false } as const;
  const run = { routineId: "r", routineName: "Tea", status: "failed", threadId: "b1-t2", ...work } as const;
  source().emit({ kind: "routine.run", run: { ...run, id: "run", createdAt: 5, scheduledFor: 5 } });
  source().emit({ kind: "routine.run", run: { ...run, id: "unstarted", createdAt: 9, scheduledFor: 9 } });
  await vi.waitFor(() => expect(store.state().routineRuns).toHaveLength(2));
  expect(requests).toEqual([]);
  store.dispatch({ type: "switchTask", botId: "b1", threadId: "b1-t2" });
  const messages = [fakeText("b1-t2:1:error", { text: "⚠ Out of tea", at: 6 })];
  (await take("POST /api/bots/b1/tasks/b1-t2")).respond({ bot: fakeBot("b1", { threadId: "b1-t2", tasks, messages }) });
  source().emit({ kind: "message", threadId: "b1-t2", message: fakeText("reply", { at: 20 }) });
  await vi.waitFor(() => expect(store.state().bots[0]?.messages).toHaveLength(2));
  const markedAsSeen = () => requests.map(({ route }) => route).filter((route) => route.endsWith("/seen"));
  expect(markedAsSeen()).toEqual([]); // the user may be away from the computer
  window.dispatchEvent(new Event("pointermove"));
  await take("POST /api/routine-runs/run/seen");

  // Another routine continues the thread, so the thread no longer opens at the error.
  source().emit({ kind: "message", threadId: "b1-t2", message: fakeText("prompt", { role: "user", at: 30 }) });
  source().emit({ kind: "routine.run", run: { ...run, id: "earlier", createdAt: 6, scheduledFor: 6 } });
  await vi.waitFor(() => expect(store.state().routineRuns).toHaveLength(3));
  window.dispatchEvent(new Event("pointermove"));
  expect(markedAsSeen()).toEqual([]);
});

test("while another thread of a bot loads, the current one stays unread", async () => {
  const tasks = [fakeTask("b1-t1", { unread: true }), fakeTask("b1-t2")];
  const before = fakeBot("b1", { unread: true, tasks });
  const { store, take, requests, source, bot } = await openStore(before);
  store.dispatch({ type: "coverChat", on: true }); // the phone's list of threads covers the chat
  store.dispatch({ type: "switchTask", botId: "b1", threadId: "b1-t2" });
  store.dispatch({ type: "coverChat", on: false });
  const opening = await take("POST /api/bots/b1/tasks/b1-t2");
  source().emit({ kind: "bot", bot: { ...before, name: "At work" } });
  await vi.waitFor(() => expect(bot().name).toBe("At work"));
  opening.respond({ bot: { ...before, threadId: "b1-t2" } });
  await vi.waitFor(() => expect(bot().openingThreadId).toBeUndefined());
  expect([bot().threadId, bot().tasks[0]?.unread, requests]).toEqual(["b1-t2", true, []]);
});

test("marking a folder as read removes the unread marks of its threads", async () => {
  const tasks = [fakeTask("b1-t1"), fakeTask("b1-t2", { projectId: "f", unread: true })];
  const { store, take, bot } = await openStore(fakeBot("b1", { unread: true, tasks }));
  const onSaved = vi.fn();
  store.dispatch({ type: "markFolderRead", botId: "b1", projectId: "f", onSaved });
  const marking = await take("POST /api/bots/b1/read");
  expect(marking.body).toEqual({ threadId: "b1-t2" });
  marking.respond({ bot: fakeBot("b1", { tasks: [fakeTask("b1-t1"), fakeTask("b1-t2", { projectId: "f" })] }) });
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalled());
  expect(bot()).toMatchObject({ unread: false, tasks: [{}, { unread: false }] });
});

test("a reply stays unread while the sidebar covers the chat", async () => {
  const { store, take, requests, source, bot } = await openStore(fakeBot("b1"));
  store.dispatch({ type: "coverChat", on: true });
  const answered = fakeBot("b1", { unread: true, tasks: [fakeTask("b1-t1", { unread: true })] });
  source().emit({ kind: "bot", bot: answered });
  await vi.waitFor(() => expect(bot().unread).toBe(true));
  expect(requests).toEqual([]);
  store.dispatch({ type: "select", id: "b1" });
  expect([bot().unread, requests]).toEqual([true, []]);
  store.dispatch({ type: "coverChat", on: false });
  await take("POST /api/bots/b1/read");
  await vi.waitFor(() => expect(bot().unread).toBe(false));
});

test("a group's reply stays unread while another page covers it", async () => {
  const { store, take, requests, source } = await openStore(fakeBot("b1"));
  const emitReply = (name: string) => source().emit({ kind: "group", group: fakeGroup("g", { name, unread: true }) });
  const group = () => store.state().groups[0];
  emitReply("One");
  await vi.waitFor(() => expect(group()?.name).toBe("One"));
  store.dispatch({ type: "select", id: "g" });
  await take("POST /api/groups/g/read");
  store.dispatch({ type: "showToday" });
  emitReply("Two");
  await vi.waitFor(() => expect(group()?.name).toBe("Two"));
  expect([group()?.unread, requests]).toEqual([true, []]);
});

test("quick bot changes are batched, and thread changes are sent in order", async () => {
  const { store, take, requests, bot } = await openStore(fakeBot("b1"));
  for (const name of ["A", "An", "Ann"]) store.dispatch({ type: "updateBot", botId: "b1", patch: { name } });
  store.dispatch({ type: "renameTask", botId: "b1", threadId: "b1-t1", title: "One" });
  store.dispatch({ type: "updateTask", botId: "b1", threadId: "b1-t1", patch: { projectId: "f1" } });
  const rename = await take("PATCH /api/bots/b1/tasks/b1-t1");
  expect(requests).toEqual([]);
  rename.respond({ bot: fakeBot("b1", { tasks: [fakeTask("b1-t1", { title: "One" })] }) });
  await take("PATCH /api/bots/b1/tasks/b1-t1");
  expect(bot()).toMatchObject({ name: "Ann", tasks: [{ title: "One", projectId: "f1" }, {}] });
  expect((await take("PATCH /api/bots/b1")).body).toEqual({ name: "Ann" });
});

test("a reload sends pending settings at once, because it ends the page before the debounce", async () => {
  const { store, requests } = await openStore(fakeBot("b1"));
  store.dispatch({ type: "updateBot", botId: "b1", patch: { avatarCrop: "circle" } });
  expect(requests).toEqual([]);
  window.dispatchEvent(new Event("beforeunload"));
  expect(requests.map(({ route }) => route)).toEqual(["PATCH /api/bots/b1"]);
});

test.each([
  { making: 200, shown: "auto", sent: ["POST /api/bots/b1/messages"] },
  { making: 503, shown: undefined, sent: [] },
])(
  "an approval level chosen for a thread being created is saved before its first message ($making)",
  async (expected) => {
    const { store, take, requests, bot, errorShown } = await openStore(fakeBot("b1", { threadId: "", tasks: [] }));
    store.dispatch({ type: "newTask", botId: "b1" });
    store.dispatch({ type: "updateTask", botId: "b1", threadId: "", patch: { approvalMode: "auto" } });
    store.dispatch({ type: "send", botId: "b1", text: "go" });
    expect(bot().newThreadSettings).toEqual({ approvalMode: "auto" });

    const createdThread = (fields = {}) => ({ bot: fakeBot("b1", { threadId: "t", tasks: [fakeTask("t", fields)] }) });
    (await take("POST /api/bots/b1/tasks")).respond(createdThread(), expected.making);
    if (expected.shown) {
      const change = await take("PATCH /api/bots/b1/tasks/t");
      expect([change.body, requests]).toEqual([{ approvalMode: "auto" }, []]);
      change.respond(createdThread(change.body));
    } else await errorShown();
    await vi.waitFor(() => {
      expect(requests.map(({ route }) => route)).toEqual(expected.sent);
      expect([bot().newThreadSettings, bot().tasks[0]?.approvalMode]).toEqual([undefined, expected.shown]);
    });
    const { notices } = shownNotices.get();
    expect(notices.map(({ title }) => title)).toEqual(expected.shown ? [] : ["New thread"]);
  },
);

test("work does not start with a model that could not be saved", async () => {
  const { store, take, requests, bot, errorShown } = await openStore(fakeBot("b1"));
  const selection = { instanceId: "orvane", model: "m2" };
  store.dispatch({ type: "setModel", botId: "b1", selection });
  store.dispatch({ type: "send", botId: "b1", text: "go" });
  (await take("PATCH /api/bots/b1")).respond({ bot: fakeBot("b1") });
  await errorShown();
  expect(shownError()).toBe("The approval level or model could not be saved, so this work was not started");
  expect(requests).toEqual([]);
  expect(bot()).toMatchObject({ busy: false, messages: [], modelSelection: { model: "m1" } });
});

test("a thread is refreshed when it becomes visible, when it is selected again, and after another device has used it", async () => {
  const { store, source, refreshedThreads } = await openStore(fakeBot("b1"), fakeBot("b2"));
  for (const id of ["b2", "b2"]) store.dispatch({ type: "select", id });
  await vi.waitFor(() => expect(refreshedThreads).toEqual(["b1-t1", "b2-t1", "b2-t1"]));
  source().emit({ kind: "bot", bot: fakeBot("b2", { tasks: [fakeTask("b2-t1", { updatedAt: 2 })] }) });
  await vi.waitFor(() => expect(refreshedThreads.slice(3)).toEqual(["b2-t1"]));
});

test("of two quick thread switches, only the second takes effect", async () => {
  const { store, take, bot } = await openStore(fakeBot("b1", { threadId: "b1-t3" }));
  store.dispatch({ type: "switchTask", botId: "b1", threadId: "b1-t1" });
  store.dispatch({ type: "switchTask", botId: "b1", threadId: "b1-t2" });
  const first = await take("POST /api/bots/b1/tasks/b1-t1");
  (await take("POST /api/bots/b1/tasks/b1-t2")).respond({ bot: fakeBot("b1", { threadId: "b1-t2" }) });
  await vi.waitFor(() => expect(bot().threadId).toBe("b1-t2"));
  first.respond({ bot: fakeBot("b1", { threadId: "b1-t1" }) });
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(bot().threadId).toBe("b1-t2");
});

test("a notice says why another thread is open, unless the user deleted the thread in this window", async () => {
  const tasks = ["t1", "t2", "t3"].map((id) => fakeTask(id, { title: `Title ${id}` }));
  const { store, source, take, bot } = await openStore(fakeBot("b1", { threadId: "t1", tasks }));
  const notices = () => shownNotices.get().notices.map(({ text }) => text);
  const shows = (threadId: string) => vi.waitFor(() => expect(bot().threadId).toBe(threadId));
  source().emit({ kind: "bot", bot: fakeBot("b1", { threadId: "t2", tasks: tasks.slice(1) }) }, "1");
  await shows("t2");
  await vi.waitFor(() => expect(notices()).toEqual([expect.stringContaining("Title t2")]));
  closeAllNotices();
  store.dispatch({ type: "deleteTask", botId: "b1", threadId: "t2" });
  (await take("DELETE ")).respond({ bot: fakeBot("b1", { threadId: "t3", tasks: tasks.slice(2) }) });
  await shows("t3");
  expect(notices()).toEqual([]);
});

test("of two quick switches between a group's threads, only the second takes effect", async () => {
  const { store, take } = await openStore(fakeBot("b1"));
  const groupThreadIds = () => store.state().groups.map(({ threadId }) => threadId);
  store.dispatch({ type: "groupPatched", group: fakeGroup("g") });
  store.dispatch({ type: "switchGroupTask", groupId: "g", threadId: "t1" });
  store.dispatch({ type: "switchGroupTask", groupId: "g", threadId: "t2" });
  const first = await take("POST /api/groups/g/tasks/t1");
  (await take("POST /api/groups/g/tasks/t2")).respond({ group: fakeGroup("g", { threadId: "t2" }) });
  await vi.waitFor(() => expect(groupThreadIds()).toEqual(["t2"]));
  first.respond({ group: fakeGroup("g", { threadId: "t1" }) });
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(groupThreadIds()).toEqual(["t2"]);
});

test("choosing the shown thread again cancels a switch that is still loading", async () => {
  const { store, take, bot } = await openStore(fakeBot("b1"));
  store.dispatch({ type: "switchTask", botId: "b1", threadId: "b1-t2" });
  store.dispatch({ type: "select", id: "b1" });
  store.dispatch({ type: "updateProject", botId: "b1", projectId: "p", patch: { name: "Later" } });
  const update = await take("PATCH /api/bots/b1/projects/p");
  (await take("POST /api/bots/b1/tasks/b1-t2")).respond({ bot: fakeBot("b1", { threadId: "b1-t2" }) });
  update.respond({ bot: fakeBot("b1", { projects: [{ id: "p", name: "Later" }] }) });
  await vi.waitFor(() => expect(bot().projects).toHaveLength(1));
  expect(bot().threadId).toBe("b1-t1");
});

test("a session that the platform rejects ends although a request to save settings is waiting for its renewal", async () => {
  const { store, take } = await openStore(fakeBot("b1"));
  store.dispatch({ type: "updateBot", botId: "b1", patch: { approvalMode: "auto" } });
  await take("PATCH /api/bots/b1");
  expect(await recoverAuth()).toBe(false);
});

test("a card reopens when its answer cannot be delivered", async () => {
  const card = { title: "Which?", subtitle: "", options: ["A", "B"], requestId: "r1" };
  const { store, take, bot, errorShown } = await openStore(
    fakeBot("b1", { messages: [{ id: "c", role: "bot", kind: "options", at: 1, card }], activeLeafId: "c" }),
  );
  store.dispatch({ type: "answerCard", botId: "b1", messageId: "c", answer: "A" });
  expect(bot().messages).toMatchObject([{ card: { answered: "A" } }]);
  const { body, respond } = await take("POST /api/threads/b1-t1/respond");
  expect(body).toEqual({ requestId: "r1", behavior: "answer", message: "A" });
  respond({ error: "Gone" }, 404);
  await errorShown();
  expect(bot().messages).toMatchObject([{ card: { answered: undefined } }]);

  // The user has opened another thread meanwhile: the card must be open when they return.
  store.dispatch({ type: "answerCard", botId: "b1", messageId: "c", answer: "A" });
  const lost = await take("POST /api/threads/b1-t1/respond");
  store.dispatch({ type: "switchTask", botId: "b1", threadId: "b1-t2" });
  (await take("POST /api/bots/b1/tasks/b1-t2")).respond({ bot: fakeBot("b1", { threadId: "b1-t2" }) });
  await vi.waitFor(() => expect(bot().threadId).toBe("b1-t2"));
  lost.respond({ error: "No connection" }, 502);
  await vi.waitFor(() => expect(shownError()).toBe("No connection"));
  expect(store.state().decidedRequests).toEqual({});
});

test("a creation that is repeated after a failure is one attempt, the next one is another", async () => {
  const { store, take, bot, errorShown } = await openStore(fakeBot("b1"));
  const duplicate = async () => {
    store.dispatch({ type: "duplicateBot", botId: "b1" });
    (await take("GET /api/bots/b1/soul")).respond({});
    const approvalRules = { computer: "block", send: "ask", delete: "allow" } as const;
    const original = fakeBot("b1", { soul: "Be kind.", title: "Model 1", approvalRules });
    (await take("GET /api/bots/b1")).respond({ bot: original });
  };
  await duplicate();
  const lost = await take("POST /api/bots");
  lost.respond({ error: "No answer" }, 502);
  await errorShown();
  await duplicate();
  const repeated = await take("POST /api/bots");
  repeated.respond({ bot: fakeBot("b2") });
  const profile = await take("PATCH /api/bots/b2");
  expect(profile.body).toMatchObject({ soul: "Be kind." }); // The bot in the store has no soul yet.
  expect(profile.body).not.toHaveProperty("title"); // The title is derived, and must follow the copy's own model.
  expect(profile.body).toHaveProperty("approvalRules", { computer: "block", send: "ask" });
  profile.respond({ bot: fakeBot("b2", { name: "Copy" }) });
  await vi.waitFor(() => expect(bot().name).toBe("Copy"));
  await duplicate();
  const next = await take("POST /api/bots");
  expect(lost.attemptId).toBeTruthy();
  expect(repeated.attemptId).toBe(lost.attemptId);
  expect(next.attemptId).not.toBe(lost.attemptId);
});

test("the profile of a new bot is saved again if its configuration was not ready", async () => {
  const { store, take, bot } = await openStore(fakeBot("b1"));
  const role = { name: "Scout", title: "", description: "", soul: "Be brief." };
  store.dispatch({ type: "newBot", role });
  (await take("POST /api/bots")).respond({ bot: fakeBot("b2") });
  const early = await take("PATCH /api/bots/b2");
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  early.respond({ error: "Not ready" }, 502);
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  (await take("PATCH /api/bots/b2")).respond({ bot: fakeBot("b2", role) });
  await vi.waitFor(() => expect(bot()).toMatchObject(role));
  expect(shownError()).toBeUndefined();
});

test("a bot whose configuration can't be read is not duplicated without it", async () => {
  const { store, take, requests, errorShown } = await openStore(fakeBot("b1"));
  store.dispatch({ type: "duplicateBot", botId: "b1" });
  (await take("GET /api/bots/b1/soul")).respond({ error: "No connection" }, 502);
  await errorShown();
  expect([shownError(), requests]).toEqual(["No connection", []]);
});

test("a new bot or group opens, unless the user has gone elsewhere meanwhile", async () => {
  const { store, take } = await openStore(fakeBot("b1"), fakeBot("b2"));
  const selected = () => store.state().selectedId;
  const onCreated = vi.fn();
  store.dispatch({ type: "newBot", onCreated });
  (await take("POST /api/bots")).respond({ bot: fakeBot("b3") });
  await vi.waitFor(() => expect(selected()).toBe("b3"));
  store.dispatch({ type: "newBot", onCreated });
  store.dispatch({ type: "createGroup", memberIds: ["b1"], onCreated });
  store.dispatch({ type: "select", id: "b1" });
  (await take("POST /api/bots")).respond({ bot: fakeBot("b4") });
  (await take("POST /api/groups")).respond({ group: fakeGroup("g") });
  await vi.waitFor(() => expect(onCreated).toHaveBeenCalledTimes(3));
  expect([selected(), store.state().bots.length, store.state().groups.length]).toEqual(["b1", 4, 1]);
});

test("an older list of engines never replaces a newer one", async () => {
  const { store, take } = await openStore(fakeBot("b1"));
  const instanceIds = () => store.state().instances.map(({ instanceId }) => instanceId);
  const listOf = (id: string) => ({ instances: [{ instanceId: id }] });
  void store.refreshInstances();
  const older = await take("GET /api/instances");
  void store.refreshInstances();
  (await take("GET /api/instances")).respond(listOf("new"));
  await vi.waitFor(() => expect(instanceIds()).toEqual(["new"]));
  older.respond(listOf("old"));
  await new Promise((resolve) => setTimeout(resolve));
  expect(instanceIds()).toEqual(["new"]);

  const check = store.checkInstances();
  (await take("GET /api/instances")).respond({ error: "Offline" }, 503);
  await expect(check).rejects.toThrow("Offline");
});

test("a group chat's message from outside its message box is listed there if the backend rejects it", async () => {
  const { store, take, errorShown } = await openStore(fakeBot("b1"));
  const message = { threadId: "t", text: "Blue", requestText: "Blue" };
  sendToGroup(store.dispatch, "g", message);
  (await take("POST /api/groups/g/messages")).respond({ error: "Offline" }, 503);
  await errorShown();
  const [item] = readDraft(groupDraftId("g", "t")).outbox;
  expect(item).toMatchObject(message);
  expect(item?.awaitedBy).toBeUndefined();
});

test("frames that arrive during a reload are applied after it, in order", async () => {
  const { take, source, bot } = await openStore(fakeBot("b1"));
  source().emit({ kind: "hello", resumed: false }, "10");
  const load = await take("GET /api/bots?");
  source().emit({ kind: "message", threadId: "b1-t1", message: fakeText("x", { text: "x" }) }, "11");
  source().emit({ kind: "message.patch", threadId: "b1-t1", message: fakeText("x", { text: "xy" }) }, "12");
  (await take("GET /api/instances")).respond({ instances: [] });
  (await take("GET /api/config")).respond({});
  load.respond({ bots: [fakeBot("b1", { name: "Fresh" })] });
  await vi.waitFor(() => expect(bot()).toMatchObject({ name: "Fresh", messages: [{ text: "xy" }] }));
});

test.each([{ page: "shown" }, { page: "hidden" }])(
  "600 frames cause one render when the page is $page",
  async ({ page }) => {
    const { store, source, bot } = await openStore(fakeBot("b1"));
    if (page === "hidden") vi.stubGlobal("requestAnimationFrame", () => 0);
    const listener = vi.fn();
    store.subscribe(listener);
    const event = { eventId: "", provider: "", providerInstanceId: "", createdAt: "", turnId: "", itemId: "" };
    source().emit({ kind: "message", threadId: "b1-t1", message: fakeText("x", { text: "" }) });
    for (let length = 1; length < 300; length++) {
      source().emit({ kind: "message.patch", threadId: "b1-t1", message: fakeText("x", { text: "x".repeat(length) }) });
      const delta = {
        ...event,
        type: "content.delta",
        streamKind: "assistant_text",
        delta: "x",
        threadId: "b1-t1",
      } as const;
      source().emit({ kind: "runtime", event: delta });
    }
    expect(listener).not.toHaveBeenCalled();
    await vi.waitFor(() => expect(bot().messages).toMatchObject([{ text: "x".repeat(299) }]));
    expect(listener).toHaveBeenCalledTimes(1);
  },
);
