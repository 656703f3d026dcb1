import { buildRoomMessage } from "@shared/rooms/cloud-room-prompt";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ApprovalMode, ApprovalRules } from "@/lib/records/approval";
import { notifySessionsLoaded } from "../../bots/bot-events";
import { touchThreadSession } from "../../bots/thread-sessions";
import { saveBotPrefs } from "../../preferences/bot-preferences";
import { getLiveRecord } from "../../threads/live-threads";
import { closeLiveThread, openLiveThread } from "../live-stream";
import { ScriptedAgent } from "../scripted-agent";
import { postUserMessage } from "../send/post-message";
import { startTurnEngine } from "../start-turn-engine";
import { answerPendingAsk } from "./answer-pending-ask";

vi.mock("@/lib/session/identity", () => ({
  getToken: async () => "token",
  currentIdentity: () => ({ userId: "me" }),
  recoverAuth: async () => false,
}));

const pullClientState = vi.hoisted(() => vi.fn(async () => true));
vi.mock("../../../sync/page-sync", async (original) => ({ ...(await original<object>()), pullClientState }));

let agent: ScriptedAgent;
let stopEngine: () => void;
let thread = 0;

beforeEach(async () => {
  vi.useFakeTimers();
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  thread += 1;
  agent = new ScriptedAgent(`r${thread}`);
  stopEngine = startTurnEngine();
  openLiveThread(agent.bot, agent.threadId);
  await advanceTime();
});
afterEach(() => {
  stopEngine();
  agent.stop();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const advanceTime = (ms = 500) => vi.advanceTimersByTimeAsync(ms);
const isWaiting = () => agent.bot.waiting.has(agent.threadId);
const cards = () =>
  (agent.bot.messages.get(agent.threadId) ?? []).flatMap((row) => (row.kind === "options" ? row.card : []));
const replies = () => agent.requests.filter((request) => request === "POST reply").length;

function emitPermissionRequest(id: string, pattern: string, permission = "bash"): void {
  agent.emitBusy();
  agent.emit({ type: "permission.asked", properties: { id, sessionID: "ses", permission, patterns: [pattern] } });
}

test.each<{ mode: ApprovalMode; rules?: ApprovalRules; command: string; outcome: string }>([
  { mode: "ask", command: "npm test", outcome: "asks" },
  { mode: "auto", command: "npm test", outcome: "allows" },
  { mode: "auto", command: "npm test; rm -rf build", outcome: "asks" },
  { mode: "auto", rules: { run: "ask" }, command: "npm test", outcome: "asks" },
  { mode: "auto", rules: { delete: "block" }, command: "rm -rf build", outcome: "stops" },
  { mode: "ask", command: "orvane skills list", outcome: "allows" },
])("in $mode with $rules, `$command` $outcome", async ({ mode, rules = {}, command, outcome }) => {
  saveBotPrefs(agent.bot.project.project_id, { approvalMode: mode, approvalRules: rules });
  emitPermissionRequest("p", command);
  await advanceTime();
  expect(cards()).toHaveLength(outcome === "asks" ? 1 : 0);
  expect(isWaiting()).toBe(outcome === "asks");
  expect(replies()).toBe(outcome === "asks" ? 0 : 1);
  expect(agent.requests.includes("POST abort")).toBe(outcome === "stops");
});

test.each<{ rules: ApprovalRules }>([{ rules: { run: "allow" } }, { rules: { run: "block" } }])(
  "in a colleague's thread, $rules decides only in turns that the user has started",
  async ({ rules }) => {
    saveBotPrefs(agent.bot.project.project_id, { approvalRules: rules });
    agent.bot.sessions = agent.bot.sessions.map((session) => ({ ...session, is_owner: false }));
    emitPermissionRequest("theirs", "npm test");
    await advanceTime();
    expect([isWaiting(), replies()]).toEqual([true, 0]);
    await answerPendingAsk(agent.threadId, "theirs", { kind: "answered", text: "Allow" });
    postUserMessage(agent.bot, agent.threadId, "Test it");
    await advanceTime();
    emitPermissionRequest("own", "npm test");
    await advanceTime();
    expect([isWaiting(), replies()]).toEqual([false, 2]);
  },
);

test.each([
  { sender: "colleague", people: ["me", "colleague"], command: "rm a", isAsked: true },
  { sender: "colleague", people: ["me", "colleague"], command: "rm a", isAsked: true, metadata: {} }, // has just joined
  { sender: "colleague", people: ["me", "colleague"], command: "rm a", isAsked: true, isMissed: true },
  { sender: "colleague", people: ["me", "colleague"], command: "orvane connectors call my-computer ls", isAsked: true },
  { sender: undefined, people: ["me", "colleague"], command: "rm a", isAsked: true }, // a bot has handed over
  { sender: undefined, people: ["me"], command: "rm a", isAsked: false },
  { sender: undefined, askedBefore: "colleague", people: ["me"], command: "rm a", isAsked: true }, // has left since
  { sender: undefined, otherSeats: ["theirs"], people: ["me"], command: "rm a", isAsked: true }, // a colleague's bot
  { sender: undefined, otherSeats: ["listed"], people: ["me"], command: "rm a", isAsked: true }, // the same, but listed
  { sender: "colleague", people: ["me"], command: "rm a", isAsked: true }, // has left the room since
  // The user writes to the bot while it works on the colleague's message, and after that.
  { sender: "colleague", people: ["me", "colleague"], command: "rm a", isAsked: true, repliedWith: "tool-calls" },
  { sender: "colleague", people: ["me", "colleague"], command: "rm a", isAsked: false, repliedWith: "stop" },
  { sender: "colleague", people: ["me", "colleague"], command: "npm test", isAsked: false },
  { sender: "me", people: ["me", "colleague"], command: "rm a", isAsked: false },
])(
  "with Full access, `$command` for $sender in a room of $people needs the user's approval: $isAsked",
  async (given) => {
    const { sender, askedBefore, people, otherSeats = [], command, isAsked, isMissed } = given;
    const { metadata = { cloud_room: "lab-id" } } = given;
    const { threadId, bot } = agent;
    saveBotPrefs(bot.project.project_id, { approvalMode: "full" });
    const colleaguesSession = { session_id: "listed", is_owner: false };
    bot.sessions = [...bot.sessions.map((session) => ({ ...session, metadata })), colleaguesSession];
    const members = [
      ...[threadId, ...otherSeats].map((id) => ({ kind: "session", session_id: id })),
      ...people.map((id) => ({ kind: "person", user_id: id })),
    ];
    agent.intercept = (request, query) => {
      if (request === "GET rooms")
        return Response.json({ rooms: [{ room_id: "lab-id", project_id: "p", name: "lab" }] });
      if (request === "GET lab-id") return Response.json({ room_id: "lab-id", members });
      const isOfRoom = request === "GET messages" && query.get("before") === "8";
      const messages = [
        { seq: 6, sender_user_id: askedBefore },
        { seq: 7, sender_user_id: sender },
      ];
      return isOfRoom ? Response.json({ messages: messages.slice(-Number(query.get("limit"))) }) : undefined;
    };
    const prompt = { room: "lab", seq: 7, sender: { kind: "member", name: "Ann" }, replyTo: null, text: "Go" } as const;
    const text = buildRoomMessage(prompt, { myName: "Ada", others: [], instructions: null });
    agent.writeMessage("own", { role: "user" }, { id: "own-text", type: "text", text: "Hello" });
    // Drop the events of the next message, as if the connection had been down.
    if (isMissed) vi.spyOn(agent, "emit").mockReturnValueOnce().mockReturnValueOnce();
    agent.writeMessage("u", { role: "user" }, { id: "u-text", type: "text", text });
    // The agent has summarized its thread while it was working on the message.
    const goOn = { id: "v-text", type: "text", text: "Continue", synthetic: true } as const;
    agent.writeMessage("v", { role: "user" }, goOn);
    if (given.repliedWith) {
      agent.writeReply("w", "Sure", given.repliedWith);
      agent.writeMessage("x", { role: "user" }, { id: "x-text", type: "text", text: "Thanks" });
    }
    emitPermissionRequest("p", command);
    await vi.waitFor(() => expect([isWaiting(), replies()]).toEqual([isAsked, isAsked ? 0 : 1]));
  },
);

test.each<{ rules: ApprovalRules }>([
  { rules: {} },
  { rules: { computer: "allow" } }, // stored by an earlier version
])("“Ask before each action” on This PC also holds at the level Auto with $rules", async ({ rules }) => {
  saveBotPrefs(agent.bot.project.project_id, { approvalMode: "auto", computerAutoRun: false, approvalRules: rules });
  emitPermissionRequest("p", "zoravar.fs.write {}", "zendrel_connectors_call");
  await advanceTime();
  expect(isWaiting()).toBe(true);
});

test.each([
  { command: "orvane routines create '{}'", status: "completed", isNoted: true },
  { command: "orvane routines create '{}'", status: "error", isNoted: false },
  { command: "orvane routines list", status: "completed", isNoted: false },
] as const)(
  "the thread says that the bot has changed its own setup only if it has: $command, $status",
  async (given) => {
    const { command, status, isNoted } = given;
    const writeCall = (current: "running" | typeof status) =>
      agent.writeMessage(
        "a",
        {},
        { id: "call", type: "tool", tool: "bash", state: { status: current, input: { command } } },
      );
    writeCall("running");
    emitPermissionRequest("p", command);
    await advanceTime();
    writeCall(status);
    await advanceTime();
    const rows = agent.bot.messages.get(agent.threadId) ?? [];
    expect(rows.some((row) => row.kind === "activity" && row.ruleNote?.kind === "self")).toBe(isNoted);
  },
);

test("a rule that was just set on another device holds in a turn that this page started", async () => {
  const id = agent.bot.project.project_id;
  saveBotPrefs(id, { approvalMode: "auto" });
  postUserMessage(agent.bot, agent.threadId, "Test it");
  await advanceTime();
  pullClientState.mockImplementationOnce(async () => {
    saveBotPrefs(id, { approvalRules: { run: "block" } });
    return true;
  });
  emitPermissionRequest("p", "npm test");
  await advanceTime();
  expect(agent.requests).toContain("POST abort");
});

test.each([
  { isAllowed: false, shown: [{ requestId: "p" }] },
  { isAllowed: true, shown: [] },
])("a request is shown if the settings do not load, unless another page allows it ($isAllowed)", async (given) => {
  saveBotPrefs(agent.bot.project.project_id, { approvalMode: "full" });
  pullClientState.mockImplementationOnce(() => new Promise(() => {}));
  emitPermissionRequest("p", "rm a");
  await advanceTime(4000); // By then, the page that started the turn no longer waits for the settings.
  const reply = { sessionID: "ses", requestID: "p", reply: "always" } as const;
  if (given.isAllowed) agent.emit({ type: "permission.replied", properties: reply });
  await advanceTime(4000);
  expect(cards()).toMatchObject(given.shown);
});

test.each([
  { recovery: "the agent asks again", reconnect: () => emitPermissionRequest("p", "npm test") },
  { recovery: "the agent responds again", reconnect: () => advanceTime(35_000) },
])("an allowed action that is requested while offline is approved once $recovery", async ({ reconnect }) => {
  saveBotPrefs(agent.bot.project.project_id, { approvalMode: "auto" });
  agent.writeMessage("a", {}, { id: "call", type: "tool", tool: "bash", state: { status: "running", input: {} } });
  const refuseReplies = (request: string) => (request === "POST reply" ? Response.error() : undefined);
  for (const disconnect of [
    () => pullClientState.mockResolvedValueOnce(false),
    () => (agent.intercept = refuseReplies),
  ]) {
    disconnect();
    emitPermissionRequest("p", "npm test");
    await advanceTime();
    expect(isWaiting()).toBe(true);
    agent.intercept = () => undefined;
    await reconnect();
    await advanceTime();
    expect([isWaiting(), cards()]).toMatchObject([false, [{ answered: "Allow" }]]);
  }
});

test("no rule allows what the user has denied while the connection was down", async () => {
  saveBotPrefs(agent.bot.project.project_id, { approvalMode: "auto" });
  pullClientState.mockResolvedValueOnce(false);
  emitPermissionRequest("p", "npm test");
  await advanceTime();
  agent.intercept = (request) => (request === "POST reply" ? Response.error() : undefined);
  const isRefused = expect(answerPendingAsk(agent.threadId, "p", { kind: "refused" })).rejects.toThrow();
  await advanceTime();
  await isRefused;
  agent.intercept = () => undefined;
  emitPermissionRequest("p", "npm test");
  await advanceTime();
  expect([isWaiting(), replies()]).toEqual([true, 1]);
});

test("a repeated request is shown once, and the turn resumes when it is allowed", async () => {
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  expect(cards()).toMatchObject([{ title: "Delete something?", subtitle: "rm a", requestId: "p", tool: "bash" }]);
  expect(await answerPendingAsk(agent.threadId, "p", { kind: "answered", text: "Allow" })).toBe(true);
  expect(cards()).toMatchObject([{ answered: "Allow" }]);
  expect([isWaiting(), agent.bot.busy.has(agent.threadId)]).toEqual([false, true]);
  const again = answerPendingAsk(agent.threadId, "p", { kind: "answered", text: "Allow" });
  await advanceTime(4000);
  expect(await again).toBe(false);
});

test("a response waits for a request that the agent has not re-sent yet", async () => {
  const response = answerPendingAsk(agent.threadId, "p", { kind: "answered", text: "Allow" });
  await advanceTime(1000);
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  expect(await response).toBe(true);
  expect(cards()).toMatchObject([{ answered: "Allow" }]);
});

test("a denial stops the turn, adds a note and dismisses the other open requests", async () => {
  emitPermissionRequest("p", "rm a");
  emitPermissionRequest("q", "rm b");
  await advanceTime();
  await answerPendingAsk(agent.threadId, "p", { kind: "refused" });
  await advanceTime();
  expect(cards()).toMatchObject([{ answered: "Deny" }, { dismissed: true }]);
  expect(agent.bot.messages.get(agent.threadId)?.at(-1)).toMatchObject({
    ruleNote: { kind: "blocked", text: "You said no, so Ada stopped here" },
  });
  expect([isWaiting(), agent.bot.busy.has(agent.threadId)]).toEqual([false, false]);
});

test("a request that was answered in another window is closed here too", async () => {
  agent.writeMessage("a", {}, { id: "call", type: "tool", tool: "bash", state: { status: "running", input: {} } });
  emitPermissionRequest("p", "rm a");
  emitPermissionRequest("q", "rm b");
  await advanceTime();
  agent.emit({ type: "permission.replied", properties: { sessionID: "ses", requestID: "p", reply: "once" } });
  await advanceTime();
  expect(cards()).toMatchObject([{ answered: "Allow" }, { requestId: "q" }]);
  expect(isWaiting()).toBe(true);
  agent.intercept = (request) =>
    request === "POST reply" ? Response.json({ message: "That is over" }, { status: 404 }) : undefined;
  expect(await answerPendingAsk(agent.threadId, "q", { kind: "refused" })).toBe(false);
  expect(isWaiting()).toBe(false);
  expect(cards()).toMatchObject([{ answered: "Allow" }]); // whether "q" was allowed or denied is unknown
});

test.each([
  { reply: "once", command: "orvane routines create '{}'", note: "self" },
  { reply: "reject", command: "npm test", note: "blocked" },
  { reply: "once", command: "npm test", note: undefined }, // the user has just removed the rule elsewhere
] as const)(
  "what a rule did to `$command` is noted although another page was the first to apply it ($reply)",
  async (given) => {
    const { reply, command, note } = given;
    saveBotPrefs(agent.bot.project.project_id, { approvalRules: { run: "block" } });
    pullClientState.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 100, true)));
    emitPermissionRequest("p", command);
    agent.emit({ type: "permission.replied", properties: { sessionID: "ses", requestID: "p", reply } });
    await advanceTime();
    agent.emit({ type: "session.error", properties: { sessionID: "ses", error: { name: "MessageAbortedError" } } });
    await advanceTime();
    const rows = agent.bot.messages.get(agent.threadId) ?? [];
    expect(rows.flatMap((row) => (row.kind === "activity" && row.ruleNote?.kind) || [])).toEqual(note ? [note] : []);
    expect([isWaiting(), replies()]).toEqual([false, 0]);
  },
);

test.each([
  ["while this page was offline", true],
  ["without a report of the answer", false],
])("a request that was allowed elsewhere %s is not shown as cancelled", async (_, hasReconnected) => {
  agent.writeMessage("a", {}, { id: "call", type: "tool", tool: "bash", state: { status: "running", input: {} } });
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  if (hasReconnected) agent.emit({ type: "server.connected", properties: {} });
  agent.writeReply("b", "Done");
  agent.emitIdle();
  await advanceTime();
  expect(isWaiting()).toBe(false);
  expect(cards()).toEqual([]);
});

test("an open request is shown again after a reload, even if its thread is not opened", async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  });
  const startNextPage = () => {
    stopEngine();
    closeLiveThread(agent.threadId);
    agent.bot.waiting.clear();
    stopEngine = startTurnEngine();
    notifySessionsLoaded(agent.bot);
  };
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  startNextPage();
  await advanceTime();
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  expect(isWaiting()).toBe(true);
  await answerPendingAsk(agent.threadId, "p", { kind: "refused" });
  startNextPage();
  await advanceTime();
  expect(getLiveRecord(agent.threadId)).toBeUndefined();
});

test("a device that knows nothing of a thread connects to it only if it works or waits there", async () => {
  agent.intercept = (request) => {
    if (request !== "GET transcript") return undefined;
    return Response.json({ available: true, source: "mirror", messages: agent.messages.slice(-1) });
  };
  const startOnOtherDevice = async () => {
    stopEngine();
    closeLiveThread(agent.threadId);
    agent.bot.waiting.clear();
    agent.requests.length = 0;
    stopEngine = startTurnEngine();
    notifySessionsLoaded(agent.bot);
    await advanceTime(2000);
  };
  agent.writeReply("a", "Done");
  await startOnOtherDevice();
  expect(agent.requests).toEqual(["GET transcript"]);
  agent.writeMessage("b", {}, { id: "call", type: "tool", tool: "bash", state: { status: "running", input: {} } });
  for (let other = 0; other < 10; other++) agent.bot.busy.add(`other-${other}`); // must not keep this thread out
  touchThreadSession(agent.bot, agent.threadId); // the first device has sent another message
  notifySessionsLoaded(agent.bot);
  await advanceTime(2000);
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  expect(isWaiting()).toBe(true);
});

test.each([true, false])(
  "after a reload, a bot with an open request never seems to work (resent: %s)",
  async (isSent) => {
    const call = { id: "call", type: "tool", tool: "bash", state: { status: "running", input: {} } } as const;
    agent.writeMessage("a", {}, call);
    emitPermissionRequest("p", "rm a");
    await advanceTime();
    closeLiveThread(agent.threadId);
    agent.bot.waiting.clear();
    agent.frames.length = 0;
    openLiveThread(agent.bot, agent.threadId);
    await advanceTime();
    expect(cards()).toMatchObject([{ requestId: "p" }]);
    expect(isWaiting()).toBe(true);
    expect(agent.frames.filter((frame) => frame.kind === "bot" && frame.bot.busy)).toEqual([]);
    if (isSent) emitPermissionRequest("p", "rm a");
    await advanceTime(4000);
    // A request that is not sent again was resolved in the meantime.
    expect(isWaiting()).toBe(isSent);
    expect(cards()).toHaveLength(isSent ? 1 : 0);
    expect(agent.bot.busy.has(agent.threadId)).toBe(!isSent);
  },
);

test("a reply that fails to send leaves the request open", async () => {
  emitPermissionRequest("p", "rm a");
  await advanceTime();
  agent.intercept = (request) =>
    request === "POST reply" ? Response.json({ message: "Try later" }, { status: 500 }) : undefined;
  const answer = answerPendingAsk(agent.threadId, "p", { kind: "answered", text: "Allow" });
  await expect(answer).rejects.toThrow("Try later");
  expect(cards()).toMatchObject([{ requestId: "p" }]);
  expect(isWaiting()).toBe(true);
});

test("a question tool call has one card, and its answer is sent with the runtime's request id", async () => {
  const questions = [{ header: "", question: "Tea?", options: [{ label: "Yes" }] }];
  const call = {
    id: "call",
    type: "tool",
    tool: "question",
    state: { status: "running", input: { questions } },
  } as const;
  agent.writeMessage("a", {}, call);
  agent.emit({ type: "question.asked", properties: { id: "que", sessionID: "ses", questions } });
  await advanceTime();
  expect(cards()).toEqual([{ title: "", subtitle: "Tea?", options: ["Yes", "Skip"], requestId: "tool:call" }]);
  let asked = "";
  const answers = vi.fn(globalThis.fetch);
  vi.stubGlobal("fetch", (url: string, request?: RequestInit) => {
    asked = `${new URL(url).pathname} ${request?.body}`;
    return answers(url, request);
  });
  expect(await answerPendingAsk(agent.threadId, "tool:call", { kind: "answered", text: "Yes" })).toBe(true);
  expect(asked).toMatch(/\/question\/que\/reply \{"answers":\[\["Yes"\]\]\}$/);
});

test("a question that arrives before its tool call, as after a reconnect, has one card", async () => {
  const questions = [{ header: "", question: "Tea?", options: [] }];
  agent.writeMessage("a", {});
  await advanceTime();
  const call = {
    id: "call",
    type: "tool",
    tool: "question",
    state: { status: "running", input: { questions } },
  } as const;
  agent.emit({ type: "question.asked", properties: { id: "que", sessionID: "ses", questions } });
  agent.writeMessage("a", {}, call);
  await advanceTime();
  expect(cards()).toMatchObject([{ subtitle: "Tea?", requestId: "tool:call" }]);
});

test("the late end of one turn does not close a question of the next", async () => {
  let respond = (_: Response) => {};
  agent.emitBusy();
  agent.writeMessage("u", { role: "user" }, { id: "u-text", type: "text", text: "Then ask me" });
  await advanceTime();
  agent.intercept = (request) =>
    request === "GET messages" ? new Promise((resolve) => (respond = resolve)) : undefined;
  agent.emitIdle();
  await advanceTime(100);
  agent.emitBusy();
  const input = { questions: [{ header: "", question: "Tea?", options: [] }] };
  agent.writeMessage("a", {}, { id: "call", type: "tool", tool: "question", state: { status: "running", input } });
  await advanceTime(100);
  expect(isWaiting()).toBe(true);
  agent.intercept = () => undefined;
  respond(Response.json(agent.messages));
  await advanceTime(100);
  expect(isWaiting()).toBe(true);
});

test("several questions in one call are all asked, and each gets its own answer", async () => {
  const questions = [
    { header: "Drink", question: "Tea?", options: [{ label: "Yes" }] },
    { header: "", question: "With what?", options: [{ label: "Milk" }, { label: "Lemon", description: "Fresh" }] },
  ];
  const state = { status: "running", input: { questions } } as const;
  agent.writeMessage("a", {}, { id: "call", type: "tool", tool: "question", callID: "c", state });
  agent.emit({ type: "question.asked", properties: { id: "que", sessionID: "ses", questions } });
  await advanceTime();
  expect(cards()).toMatchObject([{ requestId: "tool:call", questionRequest: { questions } }]);
  const fetched = vi.spyOn(globalThis, "fetch");
  const answers = [["Yes"], ["Milk", "Honey, a lot"]];
  await answerPendingAsk(agent.threadId, "tool:call", { kind: "answered", text: "Q: …", answers });
  expect(fetched.mock.lastCall?.[1]?.body).toBe(JSON.stringify({ answers }));
});

test("a question that the runtime lists without a session id can be answered", async () => {
  const input = { questions: [{ header: "Drink", question: "Tea?", options: [{ label: "Yes" }] }] };
  agent.writeMessage(
    "a",
    {},
    { id: "call", type: "tool", tool: "question", callID: "c", state: { status: "running", input } },
  );
  agent.intercept = (request) => (request === "GET question" ? Response.json([{ id: "que" }]) : undefined);
  await advanceTime();
  const answering = answerPendingAsk(agent.threadId, "tool:call", { kind: "answered", text: "Yes" });
  await advanceTime(6000);
  expect(await answering).toBe(true);
});

test.each([
  { tool: "question", key: "tool:call", answer: "Yes" },
  { tool: "bash", key: "cached", answer: "Allow" },
  { tool: "bash", key: "cached", answer: "Deny" },
])("after a reload, $answer for $tool does not wait for a history that loads slowly", async ({ tool, key, answer }) => {
  closeLiveThread(agent.threadId);
  const card = { title: "", subtitle: "Tea?", options: [], requestId: key, ...(key === "cached" && { tool }) };
  agent.bot.messages.set(agent.threadId, [{ id: `ask:${key}`, role: "bot", kind: "options", at: 1, card }]);
  const input = { questions: [{ header: "", question: "Tea?", options: [] }] };
  agent.writeMessage("a", {}, { id: "call", type: "tool", tool, state: { status: "running", input } });
  agent.intercept = (request, query) => {
    if (request === "GET question") return Response.json([{ id: "que", ...input }]);
    if (request !== "GET messages" || query.get("limit") !== "200") return undefined;
    const outdated = Response.json([...agent.messages]);
    return new Promise((resolve) => setTimeout(() => resolve(outdated), 90_000));
  };
  const response = answerPendingAsk(agent.threadId, key, { kind: "answered", text: answer });
  await advanceTime(5000);
  expect(replies()).toBe(1);
  expect(await response).toBe(true);
  agent.writeMessage("a", {}, { id: "call", type: "tool", tool, state: { status: "completed", input, output: "" } });
  agent.writeReply("b", "Done");
  await advanceTime(100_000);
  expect(agent.rows.at(-1)).toBe("Ada: Done");
  expect([cards(), isWaiting()]).toEqual([[], false]);
});

test.each([1000, 90_000])(
  "after a reload, the answer to a question that was closed elsewhere reaches no other one (history after %d ms)",
  async (historyMs) => {
    closeLiveThread(agent.threadId);
    const card = { title: "", subtitle: "Tea?", options: [], requestId: "tool:call" };
    agent.bot.messages.set(agent.threadId, [{ id: "ask:tool:call", role: "bot", kind: "options", at: 1, card }]);
    const input = { questions: [{ header: "", question: "Delete all?", options: [] }] };
    agent.writeMessage("a", {}, { id: "next", type: "tool", tool: "question", state: { status: "running", input } });
    agent.intercept = (request, query) => {
      if (request === "GET question") return Response.json([{ id: "que", ...input }]);
      if (request !== "GET messages" || query.get("limit") !== "200") return undefined;
      const history = Response.json([...agent.messages]);
      return new Promise((resolve) => setTimeout(() => resolve(history), historyMs));
    };
    const response = answerPendingAsk(agent.threadId, "tool:call", { kind: "answered", text: "Yes" });
    await advanceTime(100_000);
    expect([replies(), await response]).toEqual([0, false]);
  },
);

test("after a reload, an approval arrives although the agent repeats its request only later", async () => {
  closeLiveThread(agent.threadId);
  const card = { title: "", subtitle: "rm -r build", options: [], requestId: "cached", tool: "bash" };
  agent.bot.messages.set(agent.threadId, [{ id: "ask:cached", role: "bot", kind: "options", at: 1, card }]);
  const response = answerPendingAsk(agent.threadId, "cached", { kind: "answered", text: "Allow" });
  await advanceTime(10_000);
  expect([replies(), await response]).toEqual([1, true]);
});
