// @vitest-environment happy-dom
import type { IdeAgentDetail, IdeAgentSummary, IdeChatEntry, IdeCommandResult } from "@shared/code-remote/records";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { closeAllNotices, shownNotices } from "@/lib/notices/notices";
import { forgetPairedComputer } from "@/lib/phone/paired-computer";
import { waitForDatabase } from "@/lib/storage/wait-for-database";
import { ideChatItemKey } from "../transcript/transcript-rows";
import { chatForScreen, IdeAgentChat } from "./agent-chat";
import { cachedIdeChat, cacheIdeChat } from "./chat-cache";
import { IdeFileOpener } from "./file-opener";

const MEDIA = { id: "a".repeat(32), name: "notes.md" };
const PHOTO = { data: "AAAA", mime: "image/jpeg", preview: "data:image/jpeg;base64,AAAA" } as const;

let computer: {
  rev: number;
  items: IdeChatEntry[];
  /** The computer's result; undefined while it has not responded. */
  result?: IdeCommandResult;
  /** If set, writes fail with this error. */
  writeError?: string;
  /** If set, reads fail with this response. */
  readFailure?: { offline: boolean; missing?: boolean; message: string } | undefined;
  commands: { kind: string; images?: unknown[] }[];
  /** The attempt ids of all commands, including failed ones. */
  attempts: (string | null)[];
};

beforeEach(() => {
  vi.useFakeTimers();
  computer = { rev: 1, items: [assistantEntry("One")], result: { ok: true }, commands: [], attempts: [] };
  vi.stubGlobal("fetch", async (path: string, { method, body, headers }: RequestInit) => {
    if (path === "/api/ide/command") computer.attempts.push(new Headers(headers).get(ATTEMPT_HEADER));
    const { rev, items, result, writeError, readFailure } = computer;
    if (method === "POST" && writeError) return Response.json({ error: writeError }, { status: 502 });
    if (path === "/api/ide/upload") return Response.json({ upload: "u", chunks: 1, mime: "image/jpeg" });
    if (path === "/api/ide/command") {
      computer.commands.push(JSON.parse(String(body)));
      return Response.json({ id: "c" });
    }
    if (path.startsWith("/api/ide/result/")) return Response.json({ done: result !== undefined, result });
    if (readFailure) return Response.json({ ok: false, ...readFailure });
    if (path.startsWith("/api/ide/media/")) return Response.json({ ok: true, mime: "image/png", data: "AAAA" });
    return Response.json({ ok: true, detail: detailOf(rev, items), heartbeatAgeMs: null });
  });
});
afterEach(() => {
  closeAllNotices();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const assistantEntry = (text: string): IdeChatEntry => ({ k: "assistant", text });
const detailOf = (rev: number, items: IdeChatEntry[]): IdeAgentDetail => ({ rev, agent: newAgent("shared"), items });

function newAgent(id: string = crypto.randomUUID()): IdeAgentSummary {
  return { id, file: "agents/a.json", status: "idle", pending: [], modes: [] };
}

/** Changes the transcript and loads it. */
async function addItem(chat: IdeAgentChat, item: IdeChatEntry): Promise<void> {
  computer.items = [...computer.items, item];
  computer.rev += 1;
  await chat.load();
}

test("an unchanged revision keeps the transcript on screen, unless that is the shortened one of the cache", async () => {
  const agent = newAgent();
  computer.items = Array.from({ length: 70 }, (_, index) => assistantEntry(`${index}`));
  const first = new IdeAgentChat(agent);
  await first.load();
  const { detail } = first.state.get();
  await first.load();
  expect(first.state.get().detail).toBe(detail);

  const second = new IdeAgentChat(agent);
  expect(second.state.get()).toMatchObject({ isLive: false, detail: { rev: 1 } });
  expect(second.state.get().detail?.items).toHaveLength(60);
  await second.load();
  expect(second.state.get().detail?.items).toHaveLength(70);
});

test("only what came while the chat was closed is marked as new", async () => {
  const agent = newAgent();
  const first = new IdeAgentChat(agent);
  await first.load();
  first.markSeen();

  const second = new IdeAgentChat(agent);
  await second.load();
  await addItem(second, assistantEntry("Two"));
  expect(second.state.get().seen).toBeNull();

  const third = new IdeAgentChat(agent);
  await third.load();
  expect(third.state.get().seen).toBe(ideChatItemKey(assistantEntry("One")));
});

test("a chat that disappears while it is open is reported as no longer shared", async () => {
  const chat = new IdeAgentChat(newAgent());
  const readFailure = { offline: false, missing: true, message: "Nothing yet." };
  computer.readFailure = readFailure;
  await chat.load();
  expect(chat.state.get().failure?.message).toBe("Nothing yet.");
  computer.readFailure = undefined;
  await chat.load();
  computer.readFailure = readFailure;
  await chat.load();
  expect(chat.state.get()).toMatchObject({ detail: {}, failure: { message: expect.stringContaining("no longer") } });
});

test("notices about a chat that was not shared, or a request that has closed, do not stay", async () => {
  const chat = new IdeAgentChat(newAgent());
  await chat.load();
  computer.result = { ok: false, error: "This chat is not shared with the phone." };
  computer.readFailure = { offline: false, missing: true, message: "Nothing yet." };
  chat.draft.change({ text: "Hello" });
  void chat.sendIdeMessage();
  await vi.runAllTimersAsync();
  expect(chat.state.get().notice).toContain("not shared");
  computer.readFailure = undefined;
  await chat.load();
  expect(chat.state.get().notice).toBe("");

  computer.result = { ok: false, error: "This request is no longer open" };
  void chat.runCommand({ kind: "permission", requestId: "r", optionId: "allow" });
  await vi.runAllTimersAsync();
  expect(chat.state.get().notice).toBe("");
  expect(shownNotices.get().notices).toMatchObject([{ text: "This request is no longer open" }]);
});

test("the cache keeps the last five chats, and what was seen of them", () => {
  const agents = Array.from({ length: 6 }, () => newAgent());
  for (const { id } of agents) cacheIdeChat(id, detailOf(1, [assistantEntry("One")]), "seen");
  const [oldest, second] = agents;
  expect(cachedIdeChat(oldest?.id ?? "")).toBeUndefined();
  cacheIdeChat(second?.id ?? "", detailOf(2, []));
  expect(cachedIdeChat(second?.id ?? "")).toMatchObject({ detail: { rev: 2 }, seen: "seen" });
  cacheIdeChat("unknown", undefined, "seen");
  expect(cachedIdeChat("unknown")).toBeUndefined();
});

test("an open chat does not return to the cache once the phone has forgotten the computer", async () => {
  const agent = newAgent();
  const chat = new IdeAgentChat(agent);
  await chat.load();
  expect(cachedIdeChat(agent.id)).toBeDefined();
  await forgetPairedComputer();
  chat.markSeen();
  expect(cachedIdeChat(agent.id)).toBeUndefined();
});

test.each([
  { name: "it can't be written", writeError: "The computer is offline.", notice: "The computer is offline." },
  { name: "the computer refuses it", result: { ok: false, error: "No." }, notice: "No." },
])("a message with its photo returns to the draft if $name", async ({ writeError, result, notice }) => {
  Object.assign(computer, { writeError, result });
  const chat = new IdeAgentChat(newAgent());
  chat.draft.change({ text: "Hello", photos: [PHOTO] });
  const sending = chat.sendIdeMessage();
  expect(chat.state.get().outgoing).toMatchObject({ text: "Hello", photos: [PHOTO.preview], state: "sending" });
  chat.draft.change({ text: "And" });
  await vi.runAllTimersAsync();
  await sending;
  expect(chat.draft.get()).toEqual({ text: "Hello\n\nAnd", photos: [PHOTO] });
  expect(chat.state.get()).toMatchObject({ outgoing: undefined, isBusy: false, notice });
});

test("once the computer is back, the chat no longer says that it is offline", async () => {
  Object.assign(computer, { writeError: "Offline.", readFailure: { offline: true, message: "Offline." } });
  const chat = new IdeAgentChat(newAgent());
  chat.draft.change({ text: "Hello" });
  await chat.sendIdeMessage();
  expect(chat.state.get()).toMatchObject({ notice: "Offline.", failure: { message: "Offline." } });
  computer.readFailure = undefined;
  await chat.load();
  expect(chat.state.get()).toMatchObject({ notice: "", failure: undefined });
});

test("a message is sent again as the same attempt, until its text changes or the computer refuses it", async () => {
  const agent = newAgent();
  const { draft } = new IdeAgentChat(agent);
  const sendDraft = async () => {
    const sending = new IdeAgentChat(agent).sendIdeMessage(); // the user may have left the chat meanwhile
    await vi.runAllTimersAsync();
    await sending;
  };
  computer.writeError = "No answer";
  draft.change({ text: "Hello" });
  await sendDraft();
  await sendDraft();
  draft.change({ text: "Hello!" });
  await sendDraft();
  Object.assign(computer, { writeError: undefined, result: { ok: false, error: "No." } });
  await sendDraft();
  await sendDraft();
  const [first, second, changed, refused, last] = computer.attempts;
  expect([first === second, changed === refused]).toEqual([true, true]);
  expect(new Set([first, changed, last]).size).toBe(3);
});

test("a message whose response was lost leaves the draft once the transcript contains it", async () => {
  const chat = new IdeAgentChat(newAgent());
  await addItem(chat, { k: "user", text: "Go on" });
  computer.writeError = "The computer is offline.";
  chat.draft.change({ text: "Go on", photos: [PHOTO] });
  const sending = chat.sendIdeMessage();
  chat.draft.change({ text: "And" });
  await vi.runAllTimersAsync();
  await sending;
  await addItem(chat, assistantEntry("Two"));
  expect(chat.draft.get()).toEqual({ text: "Go on\n\nAnd", photos: [PHOTO] });

  await addItem(chat, { k: "user", text: "Go on\n\n![photo-1.jpg](ide-media:1)" });
  expect(chat.draft.get()).toEqual({ text: "And", photos: [] });
  expect(chat.state.get().notice).toBe("");
});

test.each([
  { name: "was sent again", isSentAgain: true },
  { name: "was deleted from the draft", isSentAgain: false },
])("after a message with a lost response $name, the same text can be typed and sent as a new message", async (row) => {
  const chat = new IdeAgentChat(newAgent());
  await chat.load();
  const send = async (text: string) => {
    chat.draft.change({ text });
    const sending = chat.sendIdeMessage();
    await vi.runAllTimersAsync();
    await sending;
  };
  computer.writeError = "No answer";
  await send("Go on");
  computer.writeError = undefined;
  if (row.isSentAgain) await send("Go on");
  else chat.draft.change({ text: "" });
  await addItem(chat, { k: "user", text: "Go on" });
  chat.draft.change({ text: "Go on" });
  await chat.load();
  expect(chat.draft.get().text).toBe("Go on");
  await send("Go on");
  expect(computer.attempts.at(-1)).not.toBe(computer.attempts[0]);
});

test.each([
  { name: "typed", isSent: false },
  { name: "on its way", isSent: true },
])("a reload keeps a message that was $name, and sends it as the same attempt", async ({ isSent }) => {
  const agent = newAgent();
  const chat = new IdeAgentChat(agent);
  computer.writeError = "No answer";
  chat.draft.change({ text: "Hello" });
  if (isSent) void chat.sendIdeMessage();
  vi.resetModules();
  const reloaded = new (await import("./agent-chat")).IdeAgentChat(agent);
  expect(reloaded.draft.get().text).toBe("Hello");
  computer.writeError = undefined;
  const sending = reloaded.sendIdeMessage();
  await vi.runAllTimersAsync();
  await sending;
  expect(new Set(computer.attempts).size).toBe(1);
  vi.resetModules();
  expect(new (await import("./agent-chat")).IdeAgentChat(agent).draft.get().text).toBe("");
});

test("a reload keeps the photos of an unsent message, and sends them once", async () => {
  vi.useRealTimers();
  vi.stubGlobal("indexedDB", new IDBFactory());
  const agent = newAgent();
  const reloadPage = async () => {
    await waitForDatabase(50); // The last change is being written.
    vi.resetModules();
    return new (await import("./agent-chat")).IdeAgentChat(agent);
  };
  const first = new IdeAgentChat(agent);
  first.draft.change({ photos: [PHOTO] });
  computer.writeError = "No answer";
  const typed = await reloadPage();
  await vi.waitFor(() => expect(typed.draft.get().photos).toEqual([PHOTO]));
  await typed.sendIdeMessage();

  const failed = await reloadPage();
  await vi.waitFor(() => expect(failed.draft.get().photos).toEqual([PHOTO]));
  computer.writeError = undefined;
  await failed.sendIdeMessage();
  expect(computer.commands).toMatchObject([{ kind: "send", images: [{}] }]);
  const sent = await reloadPage();
  await waitForDatabase(50);
  expect(sent.draft.get().photos).toEqual([]);
});

test("a user who has left the chat finds the message on its way there, and learns that the computer refused it", async () => {
  computer.result = { ok: false, error: "No." };
  const agent = { ...newAgent(), title: "Shop" };
  const chat = new IdeAgentChat(agent);
  chat.draft.change({ text: "Hello" });
  const sending = chat.sendIdeMessage();
  chat.close();
  expect(chatForScreen(agent).state.get().outgoing).toMatchObject({ text: "Hello", state: "sending" });
  await vi.runAllTimersAsync();
  await sending;
  expect(chatForScreen(agent)).not.toBe(chat);
  expect(shownNotices.get().notices).toMatchObject([{ title: "Shop", text: "No.", isError: true }]);
  expect(chat.draft.get().text).toBe("Hello");
});

test("a message that the computer has not confirmed does not return, because it may still arrive", async () => {
  computer.result = undefined;
  const chat = new IdeAgentChat(newAgent());
  chat.draft.change({ text: "Hello" });
  void chat.sendIdeMessage();
  await vi.advanceTimersByTimeAsync(22_400);
  expect(chat.state.get().outgoing?.state).toBe("sending");
  await vi.advanceTimersByTimeAsync(200);
  expect(chat.draft.get().text).toBe("");
  expect(chat.state.get()).toMatchObject({
    outgoing: undefined,
    notice: "Sent. Orvane Code has not confirmed it yet.",
  });
});

test.each([
  { result: { ok: true, note: "queued" }, state: "queued" },
  { result: { ok: true }, state: "delivered" },
])("a $state message stays until the transcript changes", async ({ result, state }) => {
  const chat = new IdeAgentChat(newAgent());
  await chat.load();
  computer.result = result;
  chat.draft.change({ text: "Hello" });
  void chat.sendIdeMessage();
  await vi.runAllTimersAsync();
  expect(chat.state.get().outgoing?.state).toBe(state);
  await addItem(chat, { k: "user", text: "Hello" });
  expect(chat.state.get().outgoing).toBeUndefined();
});

test("a file is requested only once until the chat continues, and does not open after the viewer was closed", async () => {
  computer.result = { ok: true, media: MEDIA };
  const chat = new IdeAgentChat(newAgent());
  await chat.load();
  const opener = new IdeFileOpener(chat);
  const target = () => opener.viewer.get().target;

  opener.onOpenFile("/work/notes.md");
  expect(target()).toMatchObject({ kind: "pending", name: "notes.md" });
  opener.closeViewer();
  await vi.runAllTimersAsync();
  expect(target()).toBeUndefined();

  opener.onOpenFile("/work/notes.md");
  expect(target()).toMatchObject({ kind: "media", ref: MEDIA });
  expect(computer.commands).toHaveLength(1);

  const shown = target();
  if (shown?.kind === "media") shown.retry?.();
  expect(target()?.kind).toBe("pending");
  await vi.runAllTimersAsync();
  expect(computer.commands).toHaveLength(2);

  await addItem(chat, assistantEntry("I edited `notes.md`."));
  opener.onOpenFile("/work/notes.md");
  expect(target()?.kind).toBe("pending");
});

test.each([
  { file: "/work/docs/report.md", image: "../sales%20chart.png", path: "/work/docs/../sales chart.png" },
  { file: "report.md", image: "charts/sales.png", path: "charts/sales.png" },
  { file: "C:\\work\\report.md", image: "sales.png", path: "C:\\work\\sales.png" },
])("the image $image in $file is loaded from the computer", async ({ file, image, path }) => {
  computer.result = { ok: true, media: MEDIA };
  const opener = new IdeFileOpener(new IdeAgentChat(newAgent()));
  opener.onOpenFile(file);
  await vi.runAllTimersAsync();
  const { target } = opener.viewer.get();
  const loading = target?.kind === "media" ? target.loadImage?.(image) : undefined;
  await vi.runAllTimersAsync();
  expect(await loading).toBe("data:image/png;base64,AAAA");
  expect(computer.commands.at(-1)).toMatchObject({ kind: "open", path });
});

test("a file that does not come can be asked for again, but not from a code app that is too old", async () => {
  computer.result = undefined;
  const opener = new IdeFileOpener(new IdeAgentChat(newAgent()));
  opener.onOpenPage("http://localhost:3000");
  await vi.advanceTimersByTimeAsync(53_300);
  expect(opener.viewer.get().target).toMatchObject({
    kind: "problem",
    name: "localhost:3000",
    message: expect.stringContaining("hasn't sent it yet"),
    retry: expect.any(Function),
  });

  const old = new IdeFileOpener(new IdeAgentChat({ ...newAgent(), modes: undefined }));
  old.onOpenFile("a.md");
  expect(old.viewer.get().target).toMatchObject({ message: expect.stringContaining("0.1.9 or later") });
  expect(old.viewer.get().target).not.toHaveProperty("retry");
});
