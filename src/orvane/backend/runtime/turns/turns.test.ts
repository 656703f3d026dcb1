import { buildRoomMessage } from "@shared/rooms/cloud-room-prompt";
import { PLACE_LINES, parsePlaceNote } from "@shared/this-pc/place-note";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { activeBranch } from "@/lib/threads/active-branch";
import { evictSessionRuntime } from "@/orvane/sdk/runtime/session-runtimes";
import { notifySessionsLoaded, setThreadUnread } from "../bots/bot-events";
import { archiveBot } from "../bots/projects";
import { updateSessionLocally } from "../bots/thread-sessions";
import { loadThreadHistory } from "../history/thread-history";
import { saveBotPrefs } from "../preferences/bot-preferences";
import { saveThreadPreference } from "../preferences/thread-preferences";
import { serializeBot } from "../serialize/serialize-bot";
import { startFakeComputer } from "../this-pc/fake-computer";
import { getLiveRecord, liveRecordFor } from "../threads/live-threads";
import { loadThreadIfStale } from "../threads/open-thread";
import { uploadCache } from "../uploads/upload-cache";
import { controlComputer } from "./computer/control-computer";
import { closeLiveThread, openLiveThread, suspendLiveStream } from "./live-stream";
import { openWaitingThreads } from "./open-waiting-threads";
import { ScriptedAgent } from "./scripted-agent";
import { editMessage } from "./send/edit-message";
import { postStopMessage, postUserMessage } from "./send/post-message";
import { resumeSends } from "./send/resume-sends";
import { startTurnEngine } from "./start-turn-engine";
import { interruptThread } from "./stop-thread";
import { timersOf } from "./thread-timers";
import { pauseTurn } from "./turn";

vi.mock("@/lib/session/identity", () => ({
  getToken: async () => "token",
  currentIdentity: () => undefined,
  recoverAuth: async () => false,
  refreshAccounts: async () => {},
}));

let agent: ScriptedAgent;
let stopEngine: () => void;
let thread = 0;

beforeEach(() => {
  vi.useFakeTimers();
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  thread += 1;
  agent = new ScriptedAgent(`t${thread}`);
  stopEngine = startTurnEngine();
});
afterEach(() => {
  stopEngine();
  agent.stop();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const advanceTime = (ms = 500) => vi.advanceTimersByTimeAsync(ms);
const sendText = (text: string, replyToId?: string) => postUserMessage(agent.bot, agent.threadId, text, { replyToId });
const errorResponse = (status: number) => Response.json({ message: "Not now" }, { status });
const isBusy = () => agent.bot.busy.has(agent.threadId);
const prompts = () => agent.requests.filter((request) => request === "POST prompt").length;

/** Moves the thread to the computer of `startFakeComputer`. `intercept` can replace the default responses. */
function moveToThisComputer(intercept: ScriptedAgent["intercept"] = () => undefined): void {
  const place = { target: "computer", deviceId: "desk", deviceName: "Desk", workingDirectory: "/srv/app" } as const;
  saveThreadPreference(agent.bot, "threadExecution", agent.threadId, place);
  const responses: Record<string, object> = {
    "GET detail": { config: { agents: [] } },
    "GET desk": { isLive: true, capabilities: [], permissions: [] },
  };
  agent.intercept = (request, query) =>
    intercept(request, query) ?? (responses[request] && Response.json(responses[request]));
}

/** Waits until a message has been sent to the bot, which takes longer if it works on the user's own computer. */
async function prepareRun(): Promise<void> {
  await advanceTime(2000);
  await vi.dynamicImportSettled();
  await advanceTime();
}

/** Sends a message and makes the agent reply to it. */
async function exchangeMessages(text: string, answer: string, replyToId?: string): Promise<void> {
  sendText(text, replyToId);
  await advanceTime();
  agent.writeReply(answer, answer);
  agent.emitIdle();
  await advanceTime();
}

test("a message and its reply emit each row once, in order, within one turn", async () => {
  await exchangeMessages("hello", "Hi there");
  expect(agent.rows).toEqual(["you: hello", "Ada: Hi there"]);
  expect(agent.turns).toEqual(["started", "completed"]);
  expect(isBusy()).toBe(false);
  const shown = agent.frames.flatMap((frame) => (frame.kind === "message" ? frame.message.id : []));
  expect(shown).toEqual([...new Set(shown)]);
});

test("messages sent at once arrive once each and in order, including identical ones", async () => {
  for (const text of ["one", "one", "two"]) sendText(text);
  await advanceTime();
  expect(agent.messages.map(({ parts }) => parts.at(-1))).toMatchObject([
    { text: "one" },
    { text: "one" },
    { text: "two" },
  ]);
  expect(agent.rows).toEqual(["you: one", "you: one", "you: two"]);
});

test("a thread is unread if the bot has finished while the page was closed, also if its computer sleeps by then", async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  });
  sendText("hello");
  await advanceTime();
  stopEngine();
  closeLiveThread(agent.threadId);
  for (const marks of [agent.bot.busy, agent.bot.live]) marks.clear();
  agent.writeReply("a", "Done");
  updateSessionLocally(agent.bot, agent.threadId, { status: "stopped" });
  agent.intercept = (request) => {
    if (request !== "GET transcript") return undefined;
    return Response.json({ available: true, source: "mirror", messages: agent.messages });
  };
  agent.requests.length = 0;
  stopEngine = startTurnEngine();
  notifySessionsLoaded(agent.bot);
  await advanceTime();
  expect(serializeBot(agent.bot).unread).toBe(true);
  expect(agent.requests).toEqual(["GET transcript"]); // the computer was not woken
});

test("nothing reaches the agent of a thread whose own computer is offline", async () => {
  const place = { target: "computer", deviceId: "desk", deviceName: "Desk", workingDirectory: "/srv" } as const;
  saveThreadPreference(agent.bot, "threadExecution", agent.threadId, place);
  agent.intercept = (request) => (request === "GET desk" ? errorResponse(404) : undefined);
  sendText("hello");
  await advanceTime();
  expect(agent.rows).toEqual(["you: hello", expect.stringContaining("Ada: ⚠ Desk is offline (asleep")]);
  expect(isBusy()).toBe(false);
  expect(prompts()).toBe(0);
});

test("a message for a sleeping computer fails at once if the credits are used up, and the user is notified", async () => {
  await exchangeMessages("one", "1");
  agent.status = "stopped";
  agent.closeStreams();
  agent.intercept = (request) => {
    if (request === "POST start") return errorResponse(402);
    return /messages|prompt|event/.test(request) ? errorResponse(503) : undefined;
  };
  sendText("two");
  await advanceTime(10_000);
  expect(agent.rows.at(-1)).toMatch(/Not now \(402\) — add credits/);
  expect(isBusy()).toBe(false);
  const titles = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.title : []));
  expect(titles).toEqual(["Ada finished", "Ada hit an error"]);
});

test("an idle event that predates a message does not end its turn", async () => {
  await exchangeMessages("one", "1");
  sendText("two");
  agent.emitIdle();
  await advanceTime();
  expect(isBusy()).toBe(true);
  agent.writeReply("calls", "Let me see", "tool-calls");
  await advanceTime(20_000);
  expect(isBusy()).toBe(true);
  agent.writeReply("2", "2");
  agent.emitIdle();
  await advanceTime();
  expect(agent.turns).toEqual(["started", "completed", "started", "completed"]);
});

test("without events, history polling delivers the reply and ends the turn", async () => {
  await exchangeMessages("one", "1");
  agent.intercept = (request) => (request === "GET event" ? new Response(null, { status: 503 }) : undefined);
  agent.closeStreams();
  sendText("two");
  await advanceTime();
  agent.writeReply("2", "2");
  await advanceTime(8000);
  expect(agent.rows.slice(-2)).toEqual(["you: two", "Ada: 2"]);
  expect(isBusy()).toBe(false);
});

test("a message that is stopped while the one before it arrives stays below that one", async () => {
  await exchangeMessages("one", "1");
  agent.intercept = (request) => {
    if (request !== "POST prompt") return undefined;
    agent.writeMessage("two", { role: "user" }); // its text follows in another event
    return new Promise(() => {});
  };
  sendText("two");
  sendText("three");
  await advanceTime();
  void interruptThread(agent.bot, agent.threadId);
  await advanceTime();
  agent.writeMessage("two", {}, { id: "two-text", type: "text", text: "two" });
  await advanceTime();
  expect(agent.rows.slice(2)).toEqual(["you: two", "you: three", "Ada: ⚠ This message was not sent"]);
});

test.each([
  { answer: "arrives but loses its response", stores: true, status: 0, prompts: 1 },
  { answer: "is lost in transit", stores: false, status: 0, prompts: 2 },
  { answer: "reaches a waking computer", stores: false, status: 503, prompts: 2 },
])("a message that $answer is delivered exactly once", async ({ stores, status, prompts: expected }) => {
  await exchangeMessages("one", "1");
  agent.intercept = (request) => {
    if (request !== "POST prompt") return undefined;
    agent.intercept = () => undefined;
    if (stores) agent.writeMessage("copy", { role: "user" }, { id: "copy-text", type: "text", text: "two" });
    if (status) return Response.json({ message: "waking" }, { status });
    throw new TypeError("Failed to fetch");
  };
  const before = prompts();
  sendText("two");
  await advanceTime(8000);
  expect(prompts() - before).toBe(expected);
  expect(agent.rows.filter((row) => row === "you: two")).toHaveLength(1);
  expect(isBusy()).toBe(true);
});

test.each([true, false])(
  "a rejected message stays with a single error row (with an error event: %s)",
  async (isEvent) => {
    await exchangeMessages("one", "1");
    agent.intercept = (request) => {
      if (request !== "POST prompt") return undefined;
      if (isEvent) agent.emitError("Too many requests");
      return Response.json({ message: "Too many requests" }, { status: 429 });
    };
    sendText("two");
    await advanceTime();
    expect(agent.rows.slice(-2)).toEqual(["you: two", expect.stringContaining("⚠ Too many requests")]);
    expect(isBusy()).toBe(false);
    agent.intercept = () => undefined;
    await exchangeMessages("three", "3");
    expect(agent.rows.slice(-4)).toMatchObject(["you: two", expect.stringContaining("⚠"), "you: three", "Ada: 3"]);
  },
);

test("a failed turn shows its error once, also if the user has sent another message meanwhile", async () => {
  sendText("Count");
  await advanceTime();
  agent.writeMessage("a", {}, { id: "a-text", type: "text", text: "One" });
  await advanceTime(1000);
  sendText("Hurry");
  await advanceTime(1000);
  const { info } = agent.messages.find((message) => message.info.id === "a") ?? {};
  const time = { created: info?.time.created ?? 0, completed: Date.now() };
  agent.writeMessage("a", { time, error: { name: "MessageAbortedError" } });
  agent.emitError("Stopped", "MessageAbortedError");
  agent.emitIdle();
  await advanceTime();
  expect(agent.rows).toEqual(["you: Count", "Ada: One", "Ada: Stopped", "you: Hurry"]);
});

test("a failed turn shows its error once and clears the busy flag", async () => {
  sendText("one");
  await advanceTime();
  agent.emitError("Out of tea");
  agent.emitIdle();
  await advanceTime();
  expect(agent.rows).toEqual(["you: one", "Ada: ⚠ Out of tea"]);
  expect(agent.turns).toEqual(["started", "completed"]);
  const notes = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.kind : []));
  expect(notes).toEqual(["turn-failed"]);
});

test.each([
  { event: "missed", error: "AgentError", notes: ["⚠ Out of tea"] },
  { event: "late", error: "AgentError", notes: ["⚠ Out of tea"] },
  { event: "missed", error: "MessageAbortedError", notes: [] }, // stopped in another window
])("a turn whose $error event is $event notifies $notes", async ({ event, error, notes }) => {
  sendText("one");
  await advanceTime();
  const time = { created: Date.now(), completed: Date.now() };
  agent.writeMessage("reply", { time, error: { name: error, data: { message: "Out of tea" } } });
  agent.emitIdle();
  await advanceTime();
  if (event === "late") agent.emitError("Out of tea");
  await advanceTime();
  const bodies = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.body : []));
  expect(bodies).toEqual(notes);
});

test.each(["missed", "received"])(
  "a failed turn whose error event was %s notifies once, even if the next turn ends without a reply",
  async (event) => {
    sendText("one");
    await advanceTime();
    const time = { created: Date.now(), completed: Date.now() };
    agent.writeMessage("reply", { time, error: { name: "AgentError", data: { message: "Out of tea" } } });
    if (event === "received") agent.emitError("Out of tea");
    agent.emitIdle();
    await advanceTime();
    agent.emitBusy();
    agent.emitIdle();
    await advanceTime();
    const bodies = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.body : []));
    expect(bodies).toEqual(["⚠ Out of tea"]);
  },
);

test("a turn whose status events arrive after its end notifies once, in plain text", async () => {
  await exchangeMessages("one", "1");
  agent.emitBusy();
  await advanceTime();
  agent.emitIdle();
  await advanceTime();
  await exchangeMessages("two", "**Done!** See `tea.md`.\n\n[[confetti]]");
  const bodies = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.body : []));
  expect(bodies).toEqual(["1", "Done! See tea.md."]);
});

test("the end of a compaction does not notify again of the reply before it", async () => {
  await exchangeMessages("one", "1");
  agent.emitBusy();
  await advanceTime();
  agent.writeMessage("summary", { summary: true });
  agent.writeReply("summary", "So far …");
  agent.emitIdle();
  await advanceTime();
  const bodies = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.body : []));
  expect([agent.turns, bodies]).toEqual([["started", "completed", "started", "completed"], ["1"]]);
});

test("a reply to a cloud room neither notifies nor marks the bot's thread unread, unlike one in the thread itself", async () => {
  const sender = { kind: "member", name: "Mara" } as const;
  const message = { room: "lab", seq: 1, sender, replyTo: null, text: "one" };
  await exchangeMessages("zero", "0");
  setThreadUnread(agent.bot, agent.threadId, false);
  await exchangeMessages(buildRoomMessage(message, { myName: "Ada", others: [], instructions: null }), "1");
  expect(serializeBot(agent.bot).unread).toBe(false);
  await exchangeMessages("two", "2");
  expect(serializeBot(agent.bot).unread).toBe(true);
  const bodies = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.body : []));
  expect(bodies).toEqual(["0", "2"]);
});

test("a thread is unread at the end of a reply of which the user has read only the beginning", async () => {
  sendText("one");
  await advanceTime();
  agent.writeMessage("reply", {}, { id: "reply-text", type: "text", text: "The first" });
  await advanceTime();
  setThreadUnread(agent.bot, agent.threadId, false);
  agent.writeReply("reply", "The first words and the last");
  agent.emitIdle();
  await advanceTime();
  expect(serializeBot(agent.bot).unread).toBe(true);
});

test("stopping while the computer wakes cancels the send", async () => {
  agent.status = "stopped";
  let wake = (_: Response) => {};
  agent.intercept = (request) => (request === "POST start" ? new Promise((resolve) => (wake = resolve)) : undefined);
  sendText("one");
  await advanceTime(2000);
  expect(agent.frames).toContainEqual(expect.objectContaining({ kind: "computer", state: "provisioning" }));
  postStopMessage(agent.bot, agent.threadId, "stop");
  await interruptThread(agent.bot, agent.threadId);
  expect(isBusy()).toBe(false);
  agent.intercept = () => undefined;
  wake(Response.json({ stage: "starting", retriable: true }));
  await advanceTime(5000);
  expect(prompts()).toBe(0);
  expect(agent.rows).toEqual(["you: one", "Ada: ⚠ This message was not sent", "you: stop"]);
  expect(isBusy()).toBe(false);
});

test("a message that is sent right after Stop can use the user's own computer, although the stop takes a while", async () => {
  const computer = startFakeComputer();
  let finishAbort = () => {};
  moveToThisComputer((request) =>
    request === "POST abort" ? new Promise((resolve) => (finishAbort = () => resolve(Response.json(true)))) : undefined,
  );
  const startRun = async (text: string) => {
    sendText(text);
    await prepareRun();
  };
  await startRun("one");
  const stopped = interruptThread(agent.bot, agent.threadId);
  await startRun("two");
  finishAbort();
  await stopped;
  await advanceTime(5000);
  const runs = computer.calls.flatMap(([call]) => (call === "beginRun" || call === "halt" ? call : []));
  expect(runs).toEqual(["beginRun", "halt", "beginRun"]);
});

test("a bot whose thread was moved to the cloud is told so, although the next message comes from a phone", async () => {
  const send = async (text: string) => {
    sendText(text);
    await advanceTime();
    const [note] = agent.messages.at(-1)?.parts ?? [];
    return note?.type === "text" ? parsePlaceNote(note.text) : undefined;
  };
  expect(await send("one")).toBeUndefined();
  saveThreadPreference(agent.bot, "threadExecution", agent.threadId, { target: "cloud", setAt: Date.now() });
  expect(await send("two")).toEqual({ target: "cloud" });
});

test("a bot on the user's own computer is told to drop its task only if the task has ended or was stopped", async () => {
  startFakeComputer();
  moveToThisComputer();
  const notices = () =>
    agent.messages.flatMap(({ info, parts }) => {
      const text = parts.map((part) => (part.type === "text" ? part.text : "")).join("\n");
      return info.role === "user" ? [text.match(/pressed STOP|NEW request/g)?.join() ?? "none"] : [];
    });
  for (const text of ["one", "and this"]) sendText(text); // the second message adds to the task of the first
  await prepareRun();
  agent.writeMessage("a");
  sendText("in blue");
  await prepareRun();
  expect(notices()).toEqual(["NEW request", "none", "none"]);
  agent.writeReply("a", "Done");
  agent.emitIdle();
  await advanceTime();
  sendText("two");
  await prepareRun();
  await interruptThread(agent.bot, agent.threadId);
  sendText("three");
  await prepareRun();
  expect(notices().slice(3)).toEqual(["NEW request", "pressed STOP,NEW request"]);
  await interruptThread(agent.bot, agent.threadId);
  const three = agent.bot.messages.get(agent.threadId)?.findLast(({ role }) => role === "user");
  // The edit removes the stopped turn from the agent's context.
  await editMessage(agent.bot, agent.threadId, three?.id ?? "", "THREE");
  await prepareRun();
  expect(notices().at(-1)).toBe("NEW request");
});

test.each([
  { when: "its computer wakes", waitsFor: "POST start", status: "stopped", answer: () => new Promise<never>(() => {}) },
  { when: "it is retried", waitsFor: "POST prompt", status: "running", answer: () => errorResponse(503) },
])("a message stopped while $when is never sent, even after a reload", async ({ waitsFor, status, answer }) => {
  await exchangeMessages("one", "1");
  agent.status = status;
  agent.intercept = (request) => (request === waitsFor ? answer() : undefined);
  sendText("two");
  await advanceTime();
  await interruptThread(agent.bot, agent.threadId);
  await advanceTime(0);
  expect(liveRecordFor(agent.bot, agent.threadId).conversation.sent).toEqual([]); // nothing is left to resend after a reload
  agent.intercept = () => undefined;
  await advanceTime(10_000);
  expect(agent.messages).toHaveLength(2);
  expect(agent.rows).toEqual(["you: one", "Ada: 1", "you: two", "Ada: ⚠ This message was not sent"]);
});

test("messages that are stopped together keep their order, although only the first one was being sent", async () => {
  await exchangeMessages("one", "1");
  agent.intercept = () => Promise.reject(new TypeError("Failed to fetch"));
  for (const text of ["two", "three"]) sendText(text);
  await advanceTime();
  await interruptThread(agent.bot, agent.threadId);
  await advanceTime();
  const failure = "Ada: ⚠ This message was not sent";
  expect(agent.rows.slice(2)).toEqual(["you: two", failure, "you: three", failure]);
});

test("an edit that is stopped while the computer wakes ends at once and changes nothing", async () => {
  await exchangeMessages("one", "1");
  const [question] = agent.bot.messages.get(agent.threadId) ?? [];
  agent.status = "stopped";
  agent.intercept = (request) => (request === "POST start" ? new Promise(() => {}) : undefined);
  const editing = expect(editMessage(agent.bot, agent.threadId, question?.id ?? "", "ONE")).rejects.toThrow("Stopped");
  await Promise.all([interruptThread(agent.bot, agent.threadId), advanceTime(), editing]);
  expect(agent.requests).not.toContain("POST revert");
  expect(agent.rows).toEqual(["you: one", "Ada: 1"]);
});

/** Edits the first message. The agent goes back, and the edit continues, when the returned function is called. */
async function startEdit(text: string): Promise<() => Promise<unknown>> {
  const [question] = agent.bot.messages.get(agent.threadId) ?? [];
  let respond = (_: Response) => {};
  agent.intercept = (request) =>
    request === "POST revert" ? new Promise((resolve) => (respond = resolve)) : undefined;
  const editing = editMessage(agent.bot, agent.threadId, question?.id ?? "", text);
  await advanceTime();
  return () => {
    respond(Response.json({}));
    return editing;
  };
}

test("an edit that is stopped while the agent goes back is shown as not sent", async () => {
  await exchangeMessages("one", "1");
  const goBack = await startEdit("ONE");
  await interruptThread(agent.bot, agent.threadId);
  await goBack();
  await advanceTime();
  expect(prompts()).toBe(1);
  expect(agent.rows.slice(-2)).toEqual(["you: ONE", "Ada: ⚠ This message was not sent"]);
  expect(isBusy()).toBe(false);
});

test("a message that is sent while an edit rewinds the agent follows the edited one, even if its first request fails", async () => {
  await exchangeMessages("one", "1");
  const goBack = await startEdit("ONE");
  sendText("two");
  await advanceTime();
  agent.intercept = (request) =>
    request === "POST prompt" && prompts() === 3 ? Promise.reject(new TypeError("Failed to fetch")) : undefined;
  await goBack();
  const branch = () => {
    const rows = agent.bot.messages.get(agent.threadId) ?? [];
    return activeBranch({ messages: rows, activeLeafId: rows.at(-1)?.id }).map(
      (row) => row.kind === "text" && row.text,
    );
  };
  expect(branch()).toEqual(["ONE", "two"]);
  await advanceTime(10_000);
  const sent = agent.messages.filter(({ info }) => info.role === "user").slice(-2);
  expect(sent.map(({ parts }) => parts.at(-1))).toMatchObject([{ text: "ONE" }, { text: "two" }]);
  expect(branch()).toEqual(["ONE", "two"]);
  expect(agent.rows).toHaveLength(4);
});

test("a turn whose end was removed by an edit is over, also after a refusal, a second one and a reload", async () => {
  sendText("one");
  await advanceTime();
  agent.writeReply("1", "1", "tool-calls");
  await exchangeMessages("two", "2"); // sent while the bot was working
  agent.messages.splice(2); // the runtime no longer lists what an edit has removed
  agent.intercept = (request) => (request === "POST prompt" ? errorResponse(400) : undefined);
  for (const text of ["TWO", "Two"]) {
    const edited = agent.bot.messages.get(agent.threadId)?.findLast(({ role }) => role === "user");
    await editMessage(agent.bot, agent.threadId, edited?.id ?? "", text);
    await advanceTime();
    expect(agent.rows.at(-1)).toContain("Not now");
    expect(isBusy()).toBe(false);
  }
  for (const hasError of [true, false]) {
    closeLiveThread(agent.threadId);
    if (!hasError) {
      agent.bot.keptRows.clear(); // as on another device
      await advanceTime(130_000);
    }
    await openLiveThread(agent.bot, agent.threadId);
    await advanceTime();
    expect(isBusy()).toBe(false);
  }
  agent.writeMessage("3");
  await advanceTime();
  expect(isBusy()).toBe(true);
});

test.each([429, 500])("a computer that responds to everything with %i fails the send immediately", async (status) => {
  await exchangeMessages("one", "1");
  agent.intercept = (request) => (/prompt|messages/.test(request) ? errorResponse(status) : undefined);
  sendText("two");
  await advanceTime();
  expect(agent.rows.at(-1)).toContain("Not now");
  expect(isBusy()).toBe(false);
});

test("a stop reaches a working agent that this page has not connected to yet", async () => {
  await interruptThread(agent.bot, agent.threadId);
  expect(agent.requests).toContain("POST abort");
});

test("a rejected stop throws with the reason, and the turn continues", async () => {
  sendText("one");
  await advanceTime();
  agent.writeMessage("a");
  agent.intercept = (request) => (request === "POST abort" ? errorResponse(500) : undefined);
  await expect(interruptThread(agent.bot, agent.threadId)).rejects.toThrow("Not now");
  expect(isBusy()).toBe(true);
});

test("a stop that does not reach the user's own computer says so, and ends the turn", async () => {
  const halt = vi.fn().mockRejectedValue(new Error("No answer"));
  vi.stubGlobal("vyr", { localComputer: { halt } });
  sendText("one");
  await advanceTime();
  const place = { target: "computer", deviceId: "pc", deviceName: "Desk", workingDirectory: "/tea" } as const;
  saveThreadPreference(agent.bot, "threadExecution", agent.threadId, place);
  await expect(interruptThread(agent.bot, agent.threadId)).rejects.toThrow("may still be working on it (No answer)");
  expect(isBusy()).toBe(false);
  vi.stubGlobal("vyr", undefined);
});

test("a message from another device begins a run on this computer, or continues it if the bot is working", async () => {
  await exchangeMessages("one", "1");
  const beginRun = vi.fn(async () => {});
  vi.stubGlobal("vyr", { localComputer: { beginRun } });
  const place = { target: "computer", deviceId: "pc", deviceName: "Desk", workingDirectory: "/tea" } as const;
  saveThreadPreference(agent.bot, "threadExecution", agent.threadId, place);
  agent.closeStreams(); // The page misses the events, and must find the messages in the thread's history.
  // The user may have stopped the bot since this message, and then reloaded the page.
  const reload = vi.spyOn(performance, "timeOrigin", "get").mockReturnValue(Date.now() + 1000);
  agent.writeMessage("earlier", { role: "user" }, { id: "earlier-text", type: "text", text: "Start" });
  await advanceTime(10_000);
  expect(beginRun).not.toHaveBeenCalled();
  reload.mockRestore();
  // The same text as the one sent here, for example with Retry on the phone.
  agent.writeMessage("theirs", { role: "user" }, { id: "theirs-text", type: "text", text: "one" });
  await advanceTime(10_000);
  expect(beginRun).toHaveBeenCalledExactlyOnceWith(agent.threadId, expect.any(String));

  agent.writeMessage("reply");
  agent.writeMessage("theirs-2", { role: "user" }, { id: "theirs-2-text", type: "text", text: "And this" });
  await advanceTime(10_000);
  expect(beginRun).toHaveBeenCalledTimes(2);
  expect(beginRun).toHaveBeenLastCalledWith(agent.threadId, undefined);
  vi.stubGlobal("vyr", undefined);
});

test.each(["works", "waits"])(
  "a computer that fails while its bot %s is woken, and the turn's outcome is shown",
  async (does) => {
    sendText("one");
    await advanceTime();
    agent.writeMessage("a");
    if (does === "waits") pauseTurn(liveRecordFor(agent.bot, agent.threadId));
    agent.status = "failed";
    agent.intercept = (request) => {
      if (agent.status === "running") agent.intercept = () => undefined;
      return /messages|event/.test(request) && agent.status !== "running"
        ? new Response(null, { status: 503 })
        : undefined;
    };
    agent.closeStreams();
    await advanceTime(10_000);
    expect(agent.status).toBe("running");
    const time = { created: Date.now(), completed: Date.now() };
    agent.writeMessage("a", { time, error: { name: "Died", data: { message: "Interrupted" } } });
    await advanceTime(8000);
    expect(agent.rows).toEqual(["you: one", "Ada: ⚠ Interrupted"]);
    expect(agent.turns).toEqual(["started", "completed"]);
  },
);

test("an edited message becomes a sibling of the original, and the agent continues from it", async () => {
  await exchangeMessages("one", "1");
  const rows = () => agent.bot.messages.get(agent.threadId) ?? [];
  const replyToId = rows().at(-1)?.id;
  await exchangeMessages("two", `${"2, ".repeat(1000)}end`, replyToId);
  const old = rows().find((row) => row.kind === "text" && row.text === "two");
  const oldAnswerId = rows().at(-1)?.id;
  await editMessage(agent.bot, agent.threadId, old?.id ?? "", "TWO");
  await advanceTime();
  expect(agent.requests).toContain("POST revert");
  const quote = { synthetic: true, text: expect.stringContaining("the user replies to an earlier one:\n> 1") };
  expect(agent.messages.at(-1)?.parts).toMatchObject([quote, { text: "TWO" }]);
  agent.writeReply("II", "II");
  agent.emitIdle();
  await advanceTime();
  const version = rows().find((row) => row.kind === "text" && row.text === "TWO");
  expect(version).toMatchObject({ parentId: old?.parentId, replyToId });
  const branch = activeBranch({ messages: rows(), activeLeafId: rows().at(-1)?.id });
  expect(branch.map((row) => row.kind === "text" && row.text)).toEqual(["one", "1", "TWO", "II"]);
  expect(rows()).toHaveLength(6);

  // The rewind has removed the old answer from the agent's context.
  sendText("I prefer this one", oldAnswerId);
  await advanceTime();
  expect(agent.messages.at(-1)?.parts).toMatchObject([{ text: expect.stringMatching(/2, end$/) }, {}]);
});

test.each([0, 1])(
  "an edit of message %i on another device, made while the connection was lost, replaces it here too",
  async (index) => {
    for (const text of ["one", "two"]) await exchangeMessages(text, `re: ${text}`);
    const before = agent.rows;
    suspendLiveStream(liveRecordFor(agent.bot, agent.threadId));
    agent.messages.splice(index * 2);
    await advanceTime(1000);
    agent.writeMessage("new", { role: "user" }, { id: "new-text", type: "text", text: "TWO" });
    agent.writeReply("II", "II");
    await advanceTime(120_000);
    const rows = agent.bot.messages.get(agent.threadId) ?? [];
    const branch = activeBranch({ messages: rows, activeLeafId: rows.at(-1)?.id });
    const kept = before.slice(0, index * 2);
    expect(agent.rows.slice(-branch.length)).toEqual([...kept, "you: TWO", "Ada: II"]);
    expect(agent.rows.slice(0, -branch.length)).toEqual(before.slice(index * 2)); // the replaced version
  },
);

test("editing in a thread that must reconnect first does not announce its old reply", async () => {
  await exchangeMessages("one", "1");
  const [question] = agent.bot.messages.get(agent.threadId) ?? [];
  suspendLiveStream(liveRecordFor(agent.bot, agent.threadId));
  agent.frames.length = 0;
  await editMessage(agent.bot, agent.threadId, question?.id ?? "", "ONE");
  expect(agent.turns).toEqual(["started"]);
});

test.each([
  { thread: "a new", earlier: [] },
  { thread: "a used", earlier: ["one"] },
])("in $thread thread, an undelivered message can be edited after a refresh", async ({ earlier }) => {
  for (const text of earlier) await exchangeMessages(text, `re: ${text}`);
  agent.intercept = (request) => (request === "POST prompt" ? new Response(null, { status: 400 }) : undefined);
  const { id } = sendText("two");
  await advanceTime();
  agent.intercept = (request) =>
    request === "GET transcript" ? Response.json({ available: true, messages: [] }) : undefined;
  await loadThreadHistory(agent.bot, agent.threadId);
  expect(agent.rows.slice(-2)).toEqual(["you: two", expect.stringContaining("Ada: ⚠")]);
  await editMessage(agent.bot, agent.threadId, id, "two");
  await advanceTime();
  expect(agent.requests).not.toContain("POST revert");
  expect(agent.messages.at(-1)?.parts.at(-1)).toMatchObject({ text: "two" });
});

test.each([false, true])("a send interrupted by a reload arrives exactly once (already delivered: %s)", async (had) => {
  for (const text of ["one", "two"]) await exchangeMessages(text, `re: ${text}`);
  const rows = agent.bot.messages.get(agent.threadId);
  const lost = { id: `${agent.threadId}:m9999999999999:text`, text: "two", at: Date.now(), sendId: "s" } as const;
  liveRecordFor(agent.bot, agent.threadId).conversation.notePendingUserMessage(
    { ...lost, role: "user", kind: "text" },
    rows,
  );
  if (had)
    agent.messages.push({
      info: { id: "copy", sessionID: "ses", role: "user", time: { created: Date.now() } },
      parts: [{ id: "copy-text", messageID: "copy", sessionID: "ses", type: "text", text: "two" }],
    });
  const before = prompts();
  resumeSends();
  resumeSends();
  await advanceTime();
  expect(prompts() - before).toBe(had ? 0 : 1);
  expect(agent.rows).toEqual(["you: one", "Ada: re: one", "you: two", "Ada: re: two", "you: two"]);
  expect(isBusy()).toBe(!had);
});

test("a message that had arrived before a reload is not sent again after a long time offline", async () => {
  await exchangeMessages("one", "1");
  const row = { id: `${agent.threadId}:m9999999999999:text`, role: "user", kind: "text", text: "two" } as const;
  const { conversation } = liveRecordFor(agent.bot, agent.threadId);
  conversation.notePendingUserMessage({ ...row, at: Date.now(), sendId: "s" }, agent.bot.messages.get(agent.threadId));
  const before = prompts();
  agent.intercept = () => Promise.reject(new TypeError("Failed to fetch"));
  agent.closeStreams();
  resumeSends();
  await advanceTime(200_000);
  agent.writeMessage("copy", { role: "user" }, { id: "copy-text", type: "text", text: "two" });
  agent.intercept = () => undefined;
  await advanceTime(60_000);
  expect(prompts()).toBe(before);
});

test("a Stop right after a reload also stops the work on a message that had arrived", async () => {
  agent.writeMessage("copy", { role: "user" }, { id: "copy-text", type: "text", text: "one" });
  agent.bot.messages.set(agent.threadId, []);
  const row = { id: `${agent.threadId}:m1:text`, role: "user", kind: "text", text: "one", at: Date.now() } as const;
  liveRecordFor(agent.bot, agent.threadId).conversation.notePendingUserMessage(row);
  let start = () => {};
  const isStarted = new Promise<undefined>((resolve) => (start = () => resolve(undefined)));
  agent.intercept = (request) => (request === "POST start" ? (isStarted as Promise<never>) : undefined);
  resumeSends();
  await advanceTime();
  await interruptThread(agent.bot, agent.threadId);
  start();
  await advanceTime();
  expect(agent.requests).toContain("POST abort");
  expect(agent.rows).toEqual(["you: one"]);
});

test("a message too old to resend stays in place and is marked as not sent", async () => {
  await exchangeMessages("one", "1");
  const { conversation } = liveRecordFor(agent.bot, agent.threadId);
  const [, at = 0] = agent.messages.map(({ info }) => info.time.created);
  const id = `${agent.threadId}:m${at + 5}:text`;
  conversation.notePendingUserMessage({ id, role: "user", kind: "text", text: "lost", at: at + 5, sendId: "s" });
  await advanceTime(7 * 60_000);
  await exchangeMessages("two", "2");
  expect(agent.rows).toEqual([
    "you: one",
    "Ada: 1",
    "you: lost",
    expect.stringContaining("not sent"),
    "you: two",
    "Ada: 2",
  ]);
});

test.each([
  { what: "thread", status: "active", told: { kind: "bot", bot: { busy: false, tasks: [] } } },
  { what: "bot", status: "archived", told: { kind: "bot.deleted" } },
])("a working $what that is deleted on another device is removed here too", async ({ status, told }) => {
  sendText("hello");
  await advanceTime();
  const lists: Record<string, unknown> = { "GET projects": [{ ...agent.bot.project, status }], "GET sessions": [] };
  agent.intercept = (request) => (request in lists ? Response.json(lists[request]) : errorResponse(404));
  agent.closeStreams();
  await advanceTime(15_000);
  expect(agent.frames.at(-1)).toMatchObject(told);
  agent.requests.length = 0;
  await advanceTime(120_000);
  expect(agent.requests).toEqual([]);
});

test("deleting a bot while its computer wakes cancels the send and stops all requests", async () => {
  agent.status = "stopped";
  agent.intercept = (request) =>
    request === "POST start" ? new Promise((resolve) => setTimeout(resolve, 2000, errorResponse(404))) : undefined;
  sendText("hello");
  await advanceTime();
  await archiveBot(agent.bot);
  agent.intercept = () => errorResponse(404);
  await advanceTime(10_000);
  agent.requests.length = 0;
  await advanceTime(120_000);
  expect(agent.requests).toEqual([]);
});

test.each([
  { where: "this page", ending: "Stopped" },
  { where: "another device", ending: "stopped before it had finished" },
])("a computer stopped mid-turn from $where stays stopped until the next message", async ({ where, ending }) => {
  sendText("Count");
  await advanceTime();
  agent.writeReply("a1", "One", "tool-calls");
  await advanceTime();
  agent.status = "stopped";
  agent.intercept = (request) =>
    agent.status === "stopped" && ["GET messages", "GET event"].includes(request) ? errorResponse(503) : undefined;
  agent.closeStreams();
  agent.requests.length = 0;
  if (where === "this page") await controlComputer(agent.bot, agent.threadId, "stop");
  await advanceTime(10 * 60_000);
  expect(agent.requests).not.toContain("POST start");
  expect(isBusy()).toBe(false);
  expect(agent.rows).toEqual(["you: Count", "Ada: One", expect.stringContaining(ending)]);

  sendText("Go on");
  await advanceTime(5000);
  expect(prompts()).toBe(1);
});

// Platforms use different status values for a stopped computer.
test.each(["stopped", "completed"])("a sleeping computer (%s) is not started for its events", async (status) => {
  await exchangeMessages("one", "1");
  await advanceTime(60_000);
  agent.status = status;
  agent.intercept = (request) =>
    agent.status === status && ["GET messages", "GET event"].includes(request) ? errorResponse(503) : undefined;
  agent.requests.length = 0;
  agent.closeStreams();
  await advanceTime(10 * 60_000);
  expect(agent.requests).not.toContain("GET event");
  expect(agent.requests).not.toContain("POST start");

  await exchangeMessages("two", "2");
  expect(agent.rows.at(-1)).toBe("Ada: 2");
});

/** Puts the bot's computer to sleep. The platform still has the thread's messages. */
function stopComputer(): void {
  agent.status = "stopped";
  agent.intercept = (request) => {
    if (request === "GET transcript")
      return Response.json({ available: true, source: "mirror", messages: agent.messages });
    return ["GET messages", "GET event"].includes(request) ? errorResponse(503) : undefined;
  };
  agent.closeStreams();
}

/** Makes the next request to a route fail, as when the network drops again just after this computer has woken. */
function loseNext(lost: string, limit: string | null = null): void {
  const { intercept } = agent;
  agent.intercept = (request, query) => {
    if (request !== lost || query.get("limit") !== limit) return intercept(request, query);
    agent.intercept = intercept;
    return Promise.reject(new TypeError("Failed to fetch"));
  };
}

test("a thread that was stopped here can use this computer at once after a message from a phone has woken its bot", async () => {
  await exchangeMessages("one", "1");
  const computer = startFakeComputer();
  moveToThisComputer();
  openWaitingThreads();
  const { intercept } = agent;
  const reportWaitingAction = async (at: number) => {
    const action = { id: "a", phase: "waiting", method: "fs.write", thread: agent.threadId, at };
    computer.emit("onState", { ...computer.state, actions: [action] });
    await advanceTime(1000);
  };
  stopComputer();
  await advanceTime(10 * 60_000);
  closeLiveThread(agent.threadId);
  evictSessionRuntime(agent.bot.project.project_id, agent.threadId);
  agent.requests.length = 0;
  await reportWaitingAction(Date.now() - 11 * 60_000); // refused before the page was reloaded
  expect(agent.requests).not.toContain("POST start");

  Object.assign(agent, { status: "running", intercept });
  const note = { id: "note", type: "text", text: PLACE_LINES.otherComputer("Desk", ""), synthetic: true } as const;
  agent.writeMessage("before", { role: "user" }, note, { id: "before-text", type: "text", text: "Start" });
  await advanceTime(1000);
  // The user stops all bots with the button or shortcut, before the page knows of the message on which the bot works.
  Object.assign(computer.state, { halted: true, haltedAt: Date.now() });
  await reportWaitingAction(Date.now() + 1);
  agent.writeMessage("routine", { role: "user" }, { id: "routine-text", type: "text", text: "Check the logs" });
  await reportWaitingAction(Date.now());
  const plan = { id: "plan-text", type: "text", text: "Keep going: 1 step of your plan is still open" } as const;
  agent.writeMessage("plan", { role: "user" }, { ...note, id: "plan-note" }, plan);
  await reportWaitingAction(Date.now());
  const begun = ["beginRun", agent.threadId, expect.any(String)];
  expect(computer.calls).toEqual([begun, begun, begun]);
  agent.writeMessage("phone", { role: "user" }, note, { id: "phone-text", type: "text", text: "Go on" });
  await reportWaitingAction(Date.now());
  expect(computer.calls).toEqual([begun, begun, begun, ["resume"], begun]);
});

test.each(["nothing", "the computer's status", "the saved messages"])(
  "a turn that finished while the page was offline shows its reply, although the computer has stopped since (lost: %s)",
  async (lost) => {
    sendText("Count");
    await advanceTime();
    stopComputer();
    if (lost === "the computer's status") loseNext(`GET ${agent.threadId}`);
    if (lost === "the saved messages") loseNext("GET transcript", "200");
    agent.writeReply("a1", "One");
    await advanceTime(10_000);
    expect(agent.rows).toEqual(["you: Count", "Ada: One"]);
    expect([isBusy(), agent.status]).toEqual([false, "stopped"]);
  },
);

test("what another device has added to a thread shows here too, although the computer has stopped since", async () => {
  await exchangeMessages("one", "1");
  stopComputer();
  await advanceTime(120_000);
  agent.requests.length = 0;
  agent.writeMessage("there", { role: "user" }, { id: "there-text", type: "text", text: "two" });
  agent.writeReply("2", "2");
  updateSessionLocally(agent.bot, agent.threadId, { updated_at: new Date().toISOString() }); // the next list has it
  await advanceTime(240_000);
  expect(agent.rows).toEqual(["you: one", "Ada: 1", "you: two", "Ada: 2"]);
  expect(agent.requests.filter((request) => request !== `GET ${agent.threadId}`)).toEqual(["GET transcript"]);
});

test.each([
  { state: "has gone on working", works: true },
  { state: "has done nothing", works: false },
])("a turn goes on after this computer has slept, unless the agent $state meanwhile", async ({ works }) => {
  sendText("Count");
  await advanceTime();
  agent.writeReply("a1", "One", "tool-calls");
  await advanceTime();
  vi.setSystemTime(Date.now() + 8 * 60 * 60_000); // no timer runs while the computer sleeps
  agent.closeStreams();
  if (works) agent.writeReply("a2", "Two", "tool-calls");
  await advanceTime();
  expect(agent.rows.slice(2)).toEqual([works ? "Ada: Two" : expect.stringContaining("not been heard of since")]);
  expect(isBusy()).toBe(works);
});

test("a message that arrived just before this computer fell asleep is not said to be lost", async () => {
  await exchangeMessages("one", "1");
  let loseConnection = () => {};
  agent.intercept = (request) => {
    if (request !== "POST prompt") return undefined;
    return new Promise((_resolve, reject) => {
      loseConnection = () => reject(new TypeError("Failed to fetch"));
    });
  };
  sendText("two");
  await advanceTime();
  vi.setSystemTime(Date.now() + 8 * 60 * 60_000);
  agent.intercept = () => Promise.reject(new TypeError("Failed to fetch")); // the network is not back yet
  agent.closeStreams();
  loseConnection();
  agent.writeMessage("copy", { role: "user" }, { id: "copy-text", type: "text", text: "two" });
  agent.writeReply("2", "2");
  await advanceTime(3000);
  agent.intercept = () => undefined;
  await advanceTime(30_000);
  expect(agent.rows).toEqual(["you: one", "Ada: 1", "you: two", "Ada: 2"]);
});

test.each([true, false])(
  "a message sent while the platform is down arrives once it is back (stream open: %s)",
  async (isOpen) => {
    await exchangeMessages("one", "1");
    agent.intercept = () => Promise.reject(new TypeError("Failed to fetch"));
    if (!isOpen) suspendLiveStream(liveRecordFor(agent.bot, agent.threadId));
    sendText("two");
    await advanceTime(5000);
    agent.status = "stopped";
    const needsComputer = /messages|prompt|event/;
    agent.intercept = (request) =>
      agent.status === "stopped" && needsComputer.test(request) ? errorResponse(503) : undefined;
    await advanceTime(10_000);
    expect(agent.messages.slice(2).map(({ parts }) => parts.at(-1))).toMatchObject([{ text: "two" }]);
    expect(agent.rows.at(-1)).toBe("you: two");
  },
);

test("an idle thread is polled while its stream is lost", async () => {
  await exchangeMessages("one", "1");
  const live = liveRecordFor(agent.bot, agent.threadId);
  suspendLiveStream(live);
  timersOf(live).stop("reopen");
  await advanceTime(2000);
  agent.writeReply("2", "From another device");
  await advanceTime(10_000);
  expect(agent.rows.at(-1)).toBe("Ada: From another device");
});

test("polls and reconnections fetch only the newest reply, and all messages that the page has missed", async () => {
  for (const text of ["one", "two", "three"]) await exchangeMessages(text, `${text}!`);
  await advanceTime(2000); // the first poll that finds a reply
  agent.listed.length = 0;
  await advanceTime(35_000);
  suspendLiveStream(liveRecordFor(agent.bot, agent.threadId));
  await advanceTime(35_000);
  expect([...new Set(agent.listed.map(String))]).toEqual(["three!"]);

  const missed = Array.from({ length: 9 }, (_, index) => `missed ${index}`);
  const streamed = vi.spyOn(agent, "emit").mockReturnValue();
  for (const text of missed) agent.writeReply(text, text);
  streamed.mockRestore();
  await advanceTime(60_000);
  expect(agent.rows.slice(-10)).toEqual(["three!", ...missed].map((text) => `Ada: ${text}`));
});

test("a message sent while the history loads after a reload waits for it, and no message is fetched twice", async () => {
  for (const text of ["one", "two", "three"]) await exchangeMessages(text, `${text}!`);
  closeLiveThread(agent.threadId);
  agent.bot.live.clear();
  agent.bot.readAt.set(agent.threadId, "earlier");
  const saved = { available: true, source: "mirror", messages: [...agent.messages] };
  let loads = 0;
  agent.intercept = (request, query) => {
    if (request !== "GET transcript" || query.get("limit") === "1") return undefined;
    loads += 1;
    return new Promise((resolve) => setTimeout(() => resolve(Response.json(saved)), 1000));
  };
  agent.listed.length = 0;
  void loadThreadHistory(agent.bot, agent.threadId);
  void loadThreadIfStale(agent.bot, agent.threadId);
  sendText("four");
  await advanceTime(5000);
  expect(loads).toBe(1);
  expect(agent.listed[0]).toEqual(["three!"]);
  expect(agent.rows.slice(-2)).toEqual(["Ada: three!", "you: four"]);
});

test("a message sent after a reload does not wait for a history that loads slowly", async () => {
  await exchangeMessages("one", "1");
  closeLiveThread(agent.threadId);
  agent.bot.live.clear();
  agent.frames.length = 0;
  agent.intercept = (request, query) => {
    if (request !== "GET messages" || query.get("limit") !== "200") return undefined;
    const outdated = Response.json([...agent.messages]);
    return new Promise((resolve) => setTimeout(() => resolve(outdated), 90_000));
  };
  sendText("two");
  await advanceTime(5000);
  expect(prompts()).toBe(2);
  agent.writeReply("2", "2");
  agent.emitIdle();
  await advanceTime(60_000);
  expect(agent.rows).toEqual(["you: one", "Ada: 1", "you: two"]);
  expect(agent.turns).toEqual(["started"]);
  await advanceTime(40_000);
  expect(agent.rows).toEqual(["you: one", "Ada: 1", "you: two", "Ada: 2"]);
  expect(agent.turns).toEqual(["started", "completed"]);
  expect(prompts()).toBe(2);
});

test("a first message whose events were lost stays above its reply", async () => {
  const events = vi.spyOn(agent, "emit").mockReturnValue();
  sendText("one");
  await advanceTime();
  events.mockRestore();
  agent.writeReply("one!", "one!");
  agent.emitIdle();
  await advanceTime(2000);
  expect(agent.rows).toEqual(["you: one", "Ada: one!"]);
});

test.each(["steady", "unsteady"])(
  "a thread lacks no message, however many the bot has written while this computer slept (%s network)",
  async (network) => {
    await exchangeMessages("one", "1");
    const missed = Array.from({ length: 450 }, (_, index) => `missed ${index}`);
    const streamed = vi.spyOn(agent, "emit").mockReturnValue();
    for (const text of missed) agent.writeReply(text, text);
    streamed.mockRestore();
    agent.intercept = (request, query) => {
      if (request !== "GET transcript") return undefined;
      const end = agent.messages.findIndex(({ info }) => info.id === query.get("before"));
      const messages = agent.messages.slice(Math.max(0, end - 200), end);
      return Response.json({ available: true, source: "mirror", messages });
    };
    if (network === "unsteady") loseNext("GET transcript", "200");
    suspendLiveStream(liveRecordFor(agent.bot, agent.threadId));
    await advanceTime(10_000);
    await vi.dynamicImportSettled();
    await advanceTime();
    expect(agent.rows).toEqual(["you: one", ...["1", ...missed].map((text) => `Ada: ${text}`)]);
  },
);

test.each([
  { replies: 199, isPartial: undefined },
  { replies: 250, isPartial: true },
])("the usage of $replies replies is partial if older ones are not loaded ($isPartial)", async (thread) => {
  const tokens = { input: 10, output: 5, reasoning: 0, cache: { read: 0, write: 0 } };
  for (let reply = 0; reply < thread.replies; reply++) {
    agent.writeMessage(`${reply}`, { tokens, time: { created: reply, completed: reply } });
  }
  await openLiveThread(agent.bot, agent.threadId);
  expect(agent.bot.usage.get(agent.threadId)?.isPartial).toBe(thread.isPartial);
});

test("after a reply was replaced, the thread's usage is partial", async () => {
  const tokens = { input: 10, output: 5, reasoning: 0, cache: { read: 0, write: 0 } };
  const usage = () => agent.bot.usage.get(agent.threadId);
  sendText("one");
  await advanceTime();
  agent.writeMessage("1", { tokens });
  agent.writeReply("1", "1");
  agent.emitIdle();
  await advanceTime();
  expect(usage()).toMatchObject({ turns: 1 });
  expect(usage()?.isPartial).toBeUndefined();
  const [question] = agent.bot.messages.get(agent.threadId) ?? [];
  await editMessage(agent.bot, agent.threadId, question?.id ?? "", "ONE");
  await advanceTime();
  agent.writeMessage("I", { tokens });
  agent.writeReply("I", "I");
  await advanceTime();
  expect(usage()).toMatchObject({ turns: 1, isPartial: true });
});

const HAND_OVER = {
  id: "call",
  type: "tool",
  tool: "send_message",
  state: { status: "completed", input: { to: "@Ada" }, output: "", title: "" },
} as const;

test("a thread that gets work is followed while the turn goes on, and so is the one that it hands the work on to", async () => {
  sendText("one");
  await advanceTime();
  const sessions = [...agent.bot.sessions];
  agent.intercept = (request) => {
    if (request !== "GET sessions") return undefined;
    // Every thread has the same messages, so that the first one hands over as well.
    const id = ["first", "second"][sessions.length - 1];
    if (id) sessions.push({ session_id: id, name: id, status: "running" });
    return Response.json(sessions);
  };
  agent.writeMessage("hand-over", {}, HAND_OVER);
  await advanceTime();
  expect(["first", "second"].filter(getLiveRecord)).toEqual(["first", "second"]);
  expect(isBusy()).toBe(true);
});

test("after a hand-over, the other bot's new threads are followed, but no stopped computer starts", async () => {
  sendText("one");
  await advanceTime();
  // A title poll has already listed one of the new threads.
  const listed = { session_id: "listed", name: "Listed", status: "running", created_at: new Date().toISOString() };
  agent.bot.sessions = [...agent.bot.sessions, { session_id: "earlier", name: "Earlier", status: "running" }, listed];
  const sessions = [
    ...agent.bot.sessions,
    { session_id: "new", name: "New", status: "running" },
    { session_id: "old", name: "Old", status: "stopped" },
  ];
  agent.intercept = (request) => (request === "GET sessions" ? Response.json(sessions) : undefined);
  const streamed = vi.spyOn(agent, "emit").mockReturnValue();
  agent.writeMessage("hand-over", {}, HAND_OVER);
  streamed.mockRestore();
  agent.emit({ type: "server.connected", properties: {} }); // loads the hand-over, whose events were missed
  await advanceTime();
  sendText("two"); // joins the turn, which has begun with the hand-over
  await advanceTime();
  agent.writeMessage("hand-over", { finish: "tool-calls", time: { created: Date.now(), completed: Date.now() } });
  agent.writeReply("done", "Done");
  agent.emitIdle();
  await advanceTime();
  expect(sessions.map(({ session_id: id }) => id).filter(getLiveRecord)).toEqual([agent.threadId, "listed", "new"]);
});

test("a bot that keeps going on its open plan does not if the user has told it to stop meanwhile", async () => {
  saveBotPrefs(agent.bot.project.project_id, { keepGoing: true });
  const input = { todos: [{ content: "Tea", status: "pending" }] };
  const plan = { id: "plan", type: "tool", tool: "todowrite" } as const;
  sendText("Make tea and coffee");
  await advanceTime();
  agent.writeMessage("step", {}, { ...plan, state: { status: "completed", input, output: "", title: "" } });
  sendText("Leave the tea");
  await advanceTime();
  agent.writeMessage("step", { finish: "tool-calls", time: { created: Date.now(), completed: Date.now() } });
  agent.writeReply("done", "Fine");
  agent.emitIdle();
  await advanceTime();
  expect(agent.rows.at(-1)).toBe("Ada: Fine");
});

test("a bot that continues its open plan notifies the user only when the plan is finished", async () => {
  saveBotPrefs(agent.bot.project.project_id, { keepGoing: true });
  const input = { todos: [{ content: "Tea", status: "pending" }] };
  const state = { status: "completed", input, output: "", title: "" } as const;
  sendText("Make tea");
  await advanceTime();
  agent.writeMessage("half", {}, { id: "plan", type: "tool", tool: "todowrite", state });
  agent.writeReply("half", "The water boils");
  agent.emitIdle();
  await advanceTime();
  expect(agent.rows.at(-1)).toMatch(/^you: Keep going:/);
  agent.writeReply("all", "Here is your tea");
  agent.emitIdle();
  await advanceTime();
  const bodies = agent.frames.flatMap((frame) => (frame.kind === "notify" ? frame.notification.body : []));
  expect(bodies).toEqual(["Here is your tea"]);
});

test("the title of another session and a delta for another field change nothing", async () => {
  sendText("one");
  await advanceTime();
  agent.writeMessage("a", {}, { id: "a-text", type: "text", text: "Hi" });
  const delta = { sessionID: "ses", messageID: "a", partID: "a-text", field: "metadata", delta: "{}" };
  agent.emit({ type: "message.part.delta", properties: delta });
  agent.emit({ type: "session.updated", properties: { sessionID: "ses", info: { id: "child", title: "Subtask" } } });
  await advanceTime();
  expect(agent.rows.at(-1)).toBe("Ada: Hi");
  expect(agent.bot.sessions[0]?.name).toBe("Tea");
});

test("a message with a file waits for a lost connection", async () => {
  const file = {
    name: "a.txt",
    mime: "text/plain",
    bytes: new Uint8Array([1]),
    at: Date.now(),
    uploaded: new Set<string>(),
  };
  uploadCache.set(file.name, file);
  onTestFinished(() => uploadCache.clear());
  await exchangeMessages("one", "1");
  agent.intercept = (request) => {
    if (request === "POST upload") throw new TypeError("Failed to fetch");
    return undefined;
  };
  sendText('Look\n<attached-file path="/workspace/uploads/a.txt" name="a.txt" />');
  await advanceTime(10_000);
  expect(isBusy()).toBe(true);
  agent.intercept = (request) => (request === "POST upload" ? Response.json([{ path: "a.txt" }]) : undefined);
  await advanceTime(5000);
  expect(prompts()).toBe(2);
  expect(agent.rows.at(-1)).toMatch(/^you: Look/);
});

test("a message is not delivered without an earlier one that the agent could not receive", async () => {
  await exchangeMessages("one", "1");
  agent.intercept = (request) => {
    if (request !== "POST prompt") return undefined;
    throw new TypeError("Failed to fetch");
  };
  sendText("two");
  sendText("three");
  await advanceTime(160_000); // the first one is given up after 150 s
  agent.intercept = () => undefined;
  await advanceTime(10_000);
  const failure = expect.stringContaining("not delivered");
  expect(agent.rows.slice(-4)).toEqual(["you: two", failure, "you: three", failure]);
  const rows = agent.bot.messages.get(agent.threadId) ?? [];
  expect(new Set(rows.map(({ id }) => id)).size).toBe(rows.length);
  expect(rows.filter((row) => "steered" in row)).toEqual([]);
  expect(isBusy()).toBe(false);
});

test("a file that is sent again is not replaced by one with its name from another thread", async () => {
  const bytes = new Uint8Array([1]);
  uploadCache.set("a.txt", { name: "a.txt", mime: "text/plain", bytes, at: Date.now(), uploaded: new Set(["other"]) });
  onTestFinished(() => uploadCache.clear());
  const file = { name: "a.txt", path: "workspace/uploads/a.txt", type: "file" };
  agent.intercept = (request) => (request === "GET file" ? Response.json([file]) : undefined);
  sendText('Again\n<attached-file path="/workspace/uploads/a.txt" name="a.txt" />');
  await vi.waitFor(() => expect(prompts()).toBe(1));
  expect(agent.requests).not.toContain("POST upload");
});

test("a picture that is sent again reaches the model, although only the computer still has it", async () => {
  const file = { name: "a.jpg", path: "workspace/uploads/a.jpg", type: "file" };
  agent.intercept = (request) => {
    if (request === "GET file") return Response.json([file]);
    return request === "GET raw" ? new Response(new Uint8Array([1, 2, 3])) : undefined;
  };
  sendText('Look\n<attached-image path="/workspace/uploads/a.jpg" name="a.jpg" />');
  const picture = { type: "file", mime: "image/jpeg", url: "data:image/jpeg;base64,AQID" };
  await vi.waitFor(() => expect(agent.messages[0]?.parts.at(-1)).toMatchObject(picture));
});
