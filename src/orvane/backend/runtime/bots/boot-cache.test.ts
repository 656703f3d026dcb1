import "fake-indexeddb/auto";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { startFakePlatform } from "../fake-platform";
import { projectLiveMessages } from "../projection/project-thread";
import { dropLiveRecord, liveRecordFor, mergeHistory } from "../threads/live-threads";
import { restoreBootCache, saveBootCache } from "./boot-cache";
import { createBotRecord } from "./bot-record";
import { listBots, prependBot, requireBot, setBots } from "./registry";
import { createActiveThread } from "./thread-sessions";

const identity = vi.hoisted(() => ({ userId: "ann" }));
vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => identity,
  getToken: async () => "token",
  refreshAccounts: async () => {},
}));

beforeEach(() => {
  identity.userId = "ann";
  vi.spyOn(console, "info").mockReturnValue();
  // End the timers of each test, because a tab that saves the cache later would change the next test's data.
  const timers: NodeJS.Timeout[] = [];
  const { setTimeout: start } = globalThis;
  const started = vi.spyOn(globalThis, "setTimeout").mockImplementation((...call) => {
    const timer = start(...call);
    timers.push(timer);
    return timer;
  });
  return () => {
    started.mockRestore();
    timers.forEach(clearTimeout);
  };
});

test("the cache restores bots only for the user who saved it", async () => {
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const rows = Array.from(
    { length: 250 },
    (_, at) =>
      ({ id: `r${at}`, parentId: at > 0 ? `r${at - 1}` : null, role: "bot", kind: "text", text: "", at }) as const,
  );
  const heavy: ChatMessage = {
    id: "heavy",
    parentId: "r249",
    role: "bot",
    kind: "activity",
    at: 250,
    tool: { name: "bash", output: "x".repeat(1_000_000) },
  };
  bot.messages.set("t", [...rows, heavy]);
  bot.busy.add("t");
  setBots([bot]);
  await saveBootCache();
  expect(await restoreBootCache()).toBe(false);

  setBots([]);
  identity.userId = "ben";
  expect(await restoreBootCache()).toBe(false);
  identity.userId = "ann";
  expect(await restoreBootCache()).toBe(true);
  const restored = requireBot("b").messages.get("t");
  expect(restored).toHaveLength(200);
  expect(restored?.[0]?.id).toBe("r51");
  expect(JSON.stringify(restored).length).toBeLessThan(200_000);
  expect(requireBot("b").busy.size).toBe(0);
});

test("a save writes only the threads that changed", async () => {
  const put = vi.spyOn(IDBObjectStore.prototype, "put");
  onTestFinished(() => put.mockRestore());
  const writtenThreadKeys = () => put.mock.calls.flatMap(([, key]) => (String(key).startsWith("thread/") ? [key] : []));
  const row = (id: string): ChatMessage => ({ id, role: "bot", kind: "text", text: id, at: 1 });
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  for (const thread of ["one", "two"]) bot.messages.set(thread, [row(thread)]);
  setBots([bot]);
  await saveBootCache();
  expect(writtenThreadKeys()).toEqual(["thread/one", "thread/two"]);

  put.mockClear();
  bot.messages.set("two", [row("two"), row("three")]);
  bot.messages.delete("one");
  await saveBootCache();
  expect(writtenThreadKeys()).toEqual(["thread/two"]);

  setBots([]);
  await restoreBootCache();
  expect([...requireBot("b").messages]).toEqual([["two", [row("two"), row("three")]]]);
});

test("a message that the user sends while the cache is saved is not stored as if it had been delivered", async () => {
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  bot.messages.set("racing", []);
  setBots([bot]);
  const saving = saveBootCache();
  const live = liveRecordFor(bot, "racing");
  live.conversation.notePendingUserMessage({ id: "racing:m1:text", role: "user", kind: "text", text: "Tea?", at: 1 });
  bot.messages.set("racing", projectLiveMessages(live));
  await saving;
  dropLiveRecord("racing");
  setBots([]);
  await restoreBootCache();
  expect(requireBot("b").messages.get("racing")).toEqual([]);
});

test("rows are cached under the ids they will have after a reload", async () => {
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const live = liveRecordFor(bot, "t");
  live.conversation.notePendingUserMessage({
    id: "t:m1:text",
    role: "user",
    kind: "text",
    text: "Tea?",
    at: 1,
    sendId: "s",
  });
  live.conversation.mergeRuntimeMessages([
    { info: { id: "u", role: "user", time: { created: 7 } }, parts: [{ id: "1", type: "text", text: "Tea?" }] },
    { info: { id: "a", role: "assistant", time: { created: 8 } }, parts: [{ id: "2", type: "text", text: "Yes" }] },
  ]);
  bot.messages.set("t", projectLiveMessages(live));
  expect(bot.messages.get("t")).toMatchObject([{ id: "t:m1:text" }, { parentId: "t:m1:text" }]);
  setBots([bot]);
  await saveBootCache();
  setBots([]);
  await restoreBootCache();
  expect(requireBot("b").messages.get("t")).toMatchObject([{ id: "t:m7:text" }, { parentId: "t:m7:text" }]);
});

test("local rows and pending messages keep their positions after a reload", async () => {
  const history = [
    { info: { id: "u", role: "user", time: { created: 7 } }, parts: [{ id: "1", type: "text", text: "Tea?" }] },
    { info: { id: "a", role: "assistant", time: { created: 8 } }, parts: [{ id: "2", type: "text", text: "Yes" }] },
    { info: { id: "v", role: "user", time: { created: 10 } }, parts: [{ id: "3", type: "text", text: "Now" }] },
  ];
  const card = (id: string, answered?: string): ChatMessage => {
    return {
      id,
      role: "bot",
      kind: "options",
      at: 9,
      card: { title: id, subtitle: "", options: [], ...(answered && { answered }) },
    };
  };
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const live = liveRecordFor(bot, "kept");
  mergeHistory(live, history.slice(0, 2));
  live.conversation.addLocalRow({ id: "kept:m9:text", role: "user", kind: "text", text: "stop", at: 9, sendId: "s" });
  live.conversation.addLocalRow({ id: "kept:m9:error", role: "bot", kind: "text", text: "Not sent", at: 9 });
  live.conversation.addLocalRow(card("decided", "Allow"));
  live.conversation.addLocalRow(card("open"));
  mergeHistory(live, history);
  live.conversation.notePendingUserMessage({
    id: "kept:m11:text",
    role: "user",
    kind: "text",
    text: "Now",
    at: 11,
    sendId: "s2",
  });
  bot.messages.set("kept", projectLiveMessages(live));
  setBots([bot]);
  await saveBootCache();

  setBots([]);
  dropLiveRecord("kept");
  await restoreBootCache();
  const next = liveRecordFor(requireBot("b"), "kept");
  mergeHistory(next, history);
  const ids = projectLiveMessages(next).map(({ id }) => id);
  expect(ids).toEqual([
    "kept:m7:text",
    "kept:m8:text",
    "kept:m9:text",
    "kept:m9:error",
    "decided",
    "kept:m10:text",
    "kept:m11:text",
  ]);
});

test("the version that an edit has replaced, and all replies to it, survive a reload of a long thread", async () => {
  const message = (id: string, role: string, created: number) => {
    return { info: { id, role, time: { created } }, parts: [{ id: `${id}1`, type: "text", text: id }] };
  };
  const replies = (from: number, count: number) =>
    Array.from({ length: count }, (_, index) => message(`${from + index}`, "assistant", from + index));
  const old = [message("Tea?", "user", 7), ...replies(8, 1200)];
  const edited = replies(2000, 250);
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const live = liveRecordFor(bot, "edited");
  mergeHistory(live, old);
  const [question] = projectLiveMessages(live);
  live.conversation.rewind(question?.id ?? "", projectLiveMessages(live));
  mergeHistory(live, edited);
  const rows = projectLiveMessages(live);
  bot.messages.set("edited", rows);
  setBots([bot]);
  await saveBootCache();

  setBots([]);
  dropLiveRecord("edited");
  await restoreBootCache();
  const next = liveRecordFor(requireBot("b"), "edited");
  mergeHistory(next, edited);
  expect(projectLiveMessages(next)).toEqual(rows);
  expect([rows[0], rows[1201]].map((row) => row?.id)).toEqual(["edited:m7:text", "edited:m2000:text"]);
});

test("an edit that did not reach the agent before the page closed duplicates no rows after a reload", async () => {
  const message = (id: string, role: string, created: number) => {
    return { info: { id, role, time: { created } }, parts: [{ id: `${id}1`, type: "text", text: id }] };
  };
  const history = [message("Tea?", "user", 7), message("Yes", "assistant", 8)];
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const live = liveRecordFor(bot, "begun");
  mergeHistory(live, history);
  live.conversation.addLocalRow({ id: "begun:m9:text", role: "user", kind: "text", text: "Not sent", at: 9 });
  const rows = projectLiveMessages(live);
  bot.messages.set("begun", rows);
  const edited = {
    id: "begun:m10:text",
    role: "user",
    kind: "text",
    text: "Coffee?",
    at: 10,
    replaces: "Tea?",
  } as const;
  live.edit = { row: edited, seen: new Set([7, 8]) };
  setBots([bot]);
  await saveBootCache();

  setBots([]);
  dropLiveRecord("begun");
  await restoreBootCache();
  const next = liveRecordFor(requireBot("b"), "begun");
  mergeHistory(next, history);
  next.conversation.discardPendingUser(edited.id);
  expect(projectLiveMessages(next)).toEqual(rows);
});

test("a message whose echo was cached before it was matched is not pending after a reload", async () => {
  const history = [
    { info: { id: "u", role: "user", time: { created: 7 } }, parts: [{ id: "1", type: "text", text: "Tea?" }] },
    { info: { id: "v", role: "user", time: { created: 10 } }, parts: [{ id: "2", type: "text", text: "Now" }] },
  ];
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const live = liveRecordFor(bot, "echo");
  mergeHistory(live, history.slice(0, 1));
  const rows = projectLiveMessages(live);
  live.conversation.notePendingUserMessage(
    { id: "echo:m9:text", role: "user", kind: "text", text: "Now", at: 9 },
    rows,
  );
  // Simulates another window that has loaded the thread.
  bot.messages.set("echo", [...rows, { id: "echo:m10:text", role: "user", kind: "text", text: "Now", at: 10 }]);
  setBots([bot]);
  await saveBootCache();

  setBots([]);
  dropLiveRecord("echo");
  await restoreBootCache();
  const next = liveRecordFor(requireBot("b"), "echo");
  expect(next.conversation.sent).toHaveLength(1);
  mergeHistory(next, history);
  // The row must keep the id that it has in the cache. With another id, it would look like an edited version.
  expect(projectLiveMessages(next).map(({ id }) => id)).toEqual(["echo:m7:text", "echo:m10:text"]);
  expect(next.conversation.sent).toEqual([]);
});

test("of two equal messages, the one that never arrived is still pending after a reload", async () => {
  const message = (id: string, created: number) => {
    return { info: { id, role: "user", time: { created } }, parts: [{ id: `${id}1`, type: "text", text: "Go on" }] };
  };
  const sent = (at: number) => ({ id: `equal:m${at}:text`, role: "user", kind: "text", text: "Go on", at }) as const;
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const live = liveRecordFor(bot, "equal");
  const history = [message("old", 7), message("new", 20)];
  mergeHistory(live, history.slice(0, 1));
  for (const at of [8, 9]) live.conversation.notePendingUserMessage(sent(at), projectLiveMessages(live));
  mergeHistory(live, history);
  bot.messages.set("equal", projectLiveMessages(live));
  setBots([bot]);
  await saveBootCache();

  setBots([]);
  dropLiveRecord("equal");
  await restoreBootCache();
  const next = liveRecordFor(requireBot("b"), "equal");
  mergeHistory(next, history);
  projectLiveMessages(next);
  expect(next.conversation.sent.map(({ row }) => row.id)).toEqual(["equal:m9:text"]);
});

test("a restore does not replace bots that were loaded in the meantime", async () => {
  setBots([]);
  const restoring = restoreBootCache();
  prependBot(createBotRecord({ project_id: "new", name: "New" }));
  expect(await restoring).toBe(false);
  expect(listBots()).toHaveLength(1);
});

test("a new thread is the active one after a reload", async () => {
  startFakePlatform({ "POST /projects/b/sessions": { session_id: "new" } });
  onTestFinished(() => void vi.unstubAllGlobals());
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  setBots([Object.assign(bot, { sessions: [{ session_id: "old" }], activeThreadId: "old" })]);
  await createActiveThread(bot);
  setBots([]);
  await restoreBootCache();
  expect(requireBot("b").activeThreadId).toBe("new");
});

test("a tab keeps what another tab has sent and the runtime has not echoed, until that tab has seen the echo", async () => {
  /** Simulates a browser tab with its own copy of the modules. */
  async function openTab() {
    vi.resetModules();
    const {
      saveBootCache: save,
      restoreBootCache: restore,
      readSendsOfOtherTabs: readSends,
      takeOverSend: takeOver,
    } = await import("./boot-cache");
    const { setBots: show, requireBot: find } = await import("./registry");
    const { liveRecordFor: recordFor } = await import("../threads/live-threads");
    const bot = createBotRecord({ project_id: "b", name: "Ada" });
    bot.messages.set("tabs", []);
    show([bot]);
    return { save, restore, readSends, takeOver, show, find, conversation: recordFor(bot, "tabs").conversation };
  }
  async function sentAfterRestart() {
    const { restore, show } = await openTab();
    show([]);
    await restore();
    const { getLiveRecord } = await import("../threads/live-threads");
    return getLiveRecord("tabs")?.conversation.sent.map(({ row }) => row.text) ?? [];
  }
  const closed = await openTab();
  const other = await openTab();
  closed.conversation.notePendingUserMessage({ id: "tabs:m5:text", role: "user", kind: "text", text: "Tea?", at: 5 });
  await closed.save();
  await other.save();
  expect(await sentAfterRestart()).toEqual(["Tea?"]);

  closed.conversation.matchSentWithEcho("tabs:m5:text", "u");
  await closed.save();
  await other.save();
  expect(await sentAfterRestart()).toEqual([]);

  // Both tabs give their next message the same row id.
  const pending = (text: string) =>
    ({ id: "tabs:m6:text", role: "user", kind: "text", text, at: 6, sendId: text }) as const;
  closed.conversation.notePendingUserMessage(pending("Cake?"));
  await closed.save();
  other.conversation.notePendingUserMessage(pending("Milk?"));
  await other.save();
  expect(await sentAfterRestart()).toEqual(["Cake?", "Milk?"]);
  const { getLiveRecord } = await import("../threads/live-threads");
  expect(new Set(getLiveRecord("tabs")?.conversation.sent.map(({ row }) => row.id)).size).toBe(2);

  // A new tab must not send a message that another tab is sending, nor restore it after the user has stopped it there.
  // It sends the message only if that other tab closes.
  const later = await openTab();
  later.show([]);
  await later.restore();
  closed.conversation.releasePendingUser("tabs:m6:text");
  await closed.save();
  await later.save();
  const [left, ...others] = await later.readSends();
  if (!left) throw new Error("No message is left");
  expect([left.row.text, others]).toEqual(["Milk?", []]);
  expect(await sentAfterRestart()).toEqual(["Milk?"]);
  const takeOver = () => later.takeOver(later.find("b"), left)?.row.text;
  expect([takeOver(), takeOver()]).toEqual(["Milk?", undefined]);
});

/** Simulates a browser tab with its own copy of the modules. */
async function openTab() {
  vi.resetModules();
  const [cache, registry, threads] = await Promise.all([
    import("./boot-cache"),
    import("./registry"),
    import("../threads/live-threads"),
  ]);
  return { ...cache, ...registry, ...threads };
}

test("a message in a thread that another tab does not know is still pending after two restarts", async () => {
  const sender = await openTab();
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  bot.messages.set("unknown", []);
  sender.setBots([bot]);
  const row = { id: "unknown:m5:text", role: "user", kind: "text", text: "Tea?", at: 5, sendId: "tea" } as const;
  sender.liveRecordFor(bot, "unknown").conversation.notePendingUserMessage(row);
  await sender.saveBootCache();
  const other = await openTab();
  other.setBots([createBotRecord({ project_id: "b", name: "Ada" })]);
  await other.saveBootCache();

  for (const _restart of [1, 2]) {
    const tab = await openTab();
    await tab.restoreBootCache();
    expect([...tab.requireBot("b").messages.keys()]).toContain("unknown"); // `resumeSends` goes through these
    expect(tab.getLiveRecord("unknown")?.conversation.sent).toMatchObject([{ row }]);
    await tab.saveBootCache();
  }
});

test("a message that was stopped in the tab that was sending it is not sent by another one", async () => {
  let isSending = true;
  const request = async (_name: string, { ifAvailable }: LockOptions, work: (lock: object | null) => unknown) =>
    work(ifAvailable && isSending ? null : {});
  vi.stubGlobal("navigator", { locks: { request } });
  const requests: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    requests.push(url);
    return Response.json([]);
  });
  onTestFinished(() => void vi.unstubAllGlobals());

  const sender = await openTab();
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  bot.messages.set("stopped", []);
  sender.setBots([bot]);
  const { conversation } = sender.liveRecordFor(bot, "stopped");
  const pending = (text: string, number: number) =>
    ({ id: `stopped:m${number}:text`, role: "user", kind: "text", text, at: Date.now(), sendId: text }) as const;
  conversation.notePendingUserMessage(pending("Tea?", 5));
  await sender.saveBootCache();
  const other = await openTab();
  await other.restoreBootCache();
  const { resumeSends } = await import("../turns/send/resume-sends");
  resumeSends();
  await pause();

  conversation.releasePendingUser("stopped:m5:text"); // the user presses Stop
  await sender.saveBootCache();
  isSending = false;
  resumeSends();
  await pause();
  expect(requests).toEqual([]);

  conversation.notePendingUserMessage(pending("Cake?", 6));
  await sender.saveBootCache(); // the tab then crashes
  resumeSends();
  await vi.waitFor(() => expect(requests).not.toEqual([]));
});

test("a reload resumes the message to a new bot, although another tab that does not know the bot saved the cache last", async () => {
  const projects = ["new", "old"].map((id) => ({ project_id: id, name: id, status: "active" }));
  const requests: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    requests.push(url);
    return Response.json(url.endsWith("/projects") ? projects : []);
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const sender = await openTab();
  const bot = createBotRecord({ project_id: "new", name: "new" });
  bot.messages.set("t", []);
  sender.setBots([bot]);
  const message = { id: "t:m5:text", role: "user", kind: "text", text: "Tea?", at: Date.now(), sendId: "s" } as const;
  sender.liveRecordFor(bot, "t").conversation.notePendingUserMessage(message);
  await sender.saveBootCache();
  const other = await openTab();
  other.setBots([createBotRecord({ project_id: "old", name: "old" })]);
  await other.saveBootCache();

  await openTab();
  const { resumeSendsToNewBots } = await import("../turns/send/resume-sends");
  await resumeSendsToNewBots();
  await vi.waitFor(() => expect(requests.join(" ")).toContain("/projects/new/sessions/t"));
});

test("the first message of a thread shows once, also after a reload, although this computer's clock is ahead", async () => {
  const tab = await openTab();
  const { addUserMessage } = await import("../turns/send/post-message");
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  bot.messages.set("new", []);
  bot.readAt.set("new", "");
  tab.setBots([bot]);
  addUserMessage(bot, "new", "Tea?");
  await tab.saveBootCache();
  const later = await openTab();
  await later.restoreBootCache();
  for (const live of [tab.getLiveRecord("new"), later.getLiveRecord("new")]) {
    const info = { id: "u", role: "user", time: { created: 7 } };
    live?.conversation.mergeRuntimeMessages([{ info, parts: [{ id: "1", type: "text", text: "Tea?" }] }]);
    expect(live && projectLiveMessages(live)).toHaveLength(1);
  }
});

test("a message that could not be sent stays after a restart, although another tab has saved the cache since", async () => {
  const tab = await openTab();
  const session = { session_id: "failed", status: "running" };
  const bot = { ...createBotRecord({ project_id: "b", name: "Ada" }), sessions: [session] };
  bot.messages.set("failed", []);
  tab.setBots([bot]);
  await tab.saveBootCache();
  const other = await openTab();
  await other.restoreBootCache();

  const localRow = (text: string) => ({ id: `failed:m5:${text}`, role: "user", kind: "text", text, at: 5 }) as const;
  const rowsAfterRestart = async () => {
    const later = await openTab();
    await later.restoreBootCache();
    return later
      .requireBot("b")
      .keptRows.get("failed")
      ?.map(({ row }) => row.kind === "text" && row.text);
  };
  tab.liveRecordFor(bot, "failed").conversation.addLocalRow(localRow("Tea?"));
  await tab.saveBootCache();
  await other.saveBootCache();
  expect(await rowsAfterRestart()).toEqual(["Tea?"]);

  tab.liveRecordFor(bot, "failed").conversation.replaceLocalRow("failed:m5:Tea?", localRow("Milk?"));
  await tab.saveBootCache();
  await other.saveBootCache();
  expect(await rowsAfterRestart()).toEqual(["Milk?"]);

  const note = { id: "note:6", role: "bot", kind: "text", text: "A rule allowed it", at: 6 } as const;
  for (const { conversation } of [
    tab.liveRecordFor(bot, "failed"),
    other.liveRecordFor(other.requireBot("b"), "failed"),
  ])
    conversation.addLocalRow(note); // both tabs have received the same event
  await tab.saveBootCache();
  await other.saveBootCache();
  expect(await rowsAfterRestart()).toEqual([note.text, "Milk?"]);

  const third = await openTab();
  await third.restoreBootCache();
  tab.liveRecordFor(bot, "failed").conversation.replaceLocalRow("failed:m5:Milk?"); // the user retries
  await tab.saveBootCache();
  await other.saveBootCache();
  expect(await rowsAfterRestart()).toEqual([note.text]);

  const next = { ...note, id: "note:7", text: "Another rule allowed it" };
  third.liveRecordFor(third.requireBot("b"), "failed").conversation.addLocalRow(next);
  await third.saveBootCache(); // this tab still shows the message
  tab.liveRecordFor(bot, "failed").conversation.addLocalRow(next);
  await tab.saveBootCache();
  expect(await rowsAfterRestart()).toEqual([note.text, next.text]);
});

test("a message that could not be sent in a new thread stays after restarts, although another tab does not know the thread", async () => {
  const tab = await openTab();
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  tab.setBots([bot]);
  await tab.saveBootCache();
  const other = await openTab();
  await other.restoreBootCache();

  const session = { session_id: "fresh", status: "running" };
  const row = { id: "fresh:m5:text", role: "user", kind: "text", text: "Tea?", at: 5 } as const;
  bot.sessions = [session];
  bot.messages.set("fresh", []);
  tab.liveRecordFor(bot, "fresh").conversation.addLocalRow(row);
  await tab.saveBootCache();
  await other.saveBootCache();

  const later = await openTab();
  await later.restoreBootCache();
  await later.saveBootCache(); // before the platform has listed the thread
  later.requireBot("b").sessions = [session];
  await later.saveBootCache();
  const last = await openTab();
  await last.restoreBootCache();
  expect(last.requireBot("b").keptRows.get("fresh")).toEqual([{ row }]);

  last.requireBot("b").sessions = []; // the thread was deleted
  await last.saveBootCache();
  const afterDeletion = await openTab();
  await afterDeletion.restoreBootCache();
  expect(afterDeletion.requireBot("b").keptRows.has("fresh")).toBe(false);
});

test("a message that was sent again does not return as unsent, although the disk was full for a moment", async () => {
  const tab = await openTab();
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  bot.sessions = [{ session_id: "full", status: "running" }];
  bot.messages.set("full", []);
  tab.setBots([bot]);
  const { conversation } = tab.liveRecordFor(bot, "full");
  conversation.addLocalRow({ id: "full:m5:text", role: "user", kind: "text", text: "Tea?", at: 5 });
  await tab.saveBootCache();

  conversation.replaceLocalRow("full:m5:text"); // the user retries
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new Error("The disk is full");
  });
  await tab.saveBootCache();
  put.mockRestore();
  await tab.saveBootCache();
  const later = await openTab();
  await later.restoreBootCache();
  expect(later.requireBot("b").keptRows.get("full") ?? []).toEqual([]);
});

test("replaced versions survive a reload, although other tabs that did not follow the edit have saved the cache since", async () => {
  const message = (id: string, role: string, created: number) => {
    return { info: { id, role, time: { created } }, parts: [{ id: `${id}1`, type: "text", text: id }] };
  };
  const old = [message("Tea?", "user", 7), message("Yes", "assistant", 8)];
  const edited = [message("Coffee?", "user", 17), message("No", "assistant", 18)];
  const editor = await openTab();
  const bot = { ...createBotRecord({ project_id: "b", name: "Ada" }), sessions: [{ session_id: "versions" }] };
  editor.setBots([bot]);
  await editor.saveBootCache();
  const unaware = await openTab(); // this tab never loads the thread
  await unaware.restoreBootCache();

  const live = editor.liveRecordFor(bot, "versions");
  editor.mergeHistory(live, old);
  bot.messages.set("versions", projectLiveMessages(live));
  await editor.saveBootCache();
  const idle = await openTab(); // this one keeps the rows from before the edit
  await idle.restoreBootCache();
  const reader = await openTab(); // this one loads the history after the edit
  await reader.restoreBootCache();

  live.conversation.rewind("versions:m7:text", projectLiveMessages(live));
  editor.mergeHistory(live, edited);
  const rows = projectLiveMessages(live);
  bot.messages.set("versions", rows);
  const readerBot = reader.requireBot("b");
  const read = reader.liveRecordFor(readerBot, "versions");
  reader.mergeHistory(read, edited);
  readerBot.messages.set("versions", projectLiveMessages(read));

  for (const other of [unaware, idle, reader]) {
    await editor.saveBootCache();
    await other.saveBootCache();
    const later = await openTab();
    await later.restoreBootCache();
    const next = later.liveRecordFor(later.requireBot("b"), "versions");
    later.mergeHistory(next, edited);
    expect.soft(projectLiveMessages(next)).toEqual(rows);
  }

  const last = await openTab();
  await last.restoreBootCache();
  expect(last.requireBot("b").messages.get("versions")).toEqual(rows); // also if its computer sleeps
  last.requireBot("b").sessions = []; // the thread was deleted
  await last.saveBootCache();
  const afterDeletion = await openTab();
  await afterDeletion.restoreBootCache();
  expect(afterDeletion.requireBot("b").replacedRows.has("versions")).toBe(false);
});

test("after a reload, a thread keeps the model that it has last used, also before its history has loaded", async () => {
  const tab = await openTab();
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  bot.messages.set("t", []);
  tab.setBots([bot]);
  const info = { id: "a", role: "assistant", time: { created: 1 }, providerID: "maker", modelID: "large" };
  tab.mergeHistory(tab.liveRecordFor(bot, "t"), [{ info, parts: [] }]);
  await tab.saveBootCache();
  for (let reload = 0; reload < 2; reload++) {
    const later = await openTab();
    await later.restoreBootCache();
    const { threadModel } = await import("../preferences/thread-preferences");
    const restored = later.requireBot("b");
    restored.agent = { name: "", description: "", prompt: "", model: "small" };
    expect(threadModel(restored, "t")).toBe("maker/large");
    restored.messages.set("t", [{ id: "new", role: "user", kind: "text", text: "Tea?", at: 2 }]);
    await later.saveBootCache();
  }
});

/** Waits until the work that needs no network is done. */
const pause = () => new Promise((resolve) => setTimeout(resolve, 50));
