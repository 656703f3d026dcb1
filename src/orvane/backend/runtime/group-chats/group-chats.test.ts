import "fake-indexeddb/auto";
import { type RoomRunRequest, roomRunSchema } from "@shared/rooms/relay";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { noteAttachment } from "@/lib/attachments/note";
import { pasteAttachment } from "@/lib/attachments/paste";
import { attachmentTag, composeRequestText } from "@/lib/attachments/request-text";
import { groupDraftId } from "@/lib/drafts/draft";
import { editDraft, readDraft } from "@/lib/drafts/drafts";
import { shownNotices } from "@/lib/notices/notices";
import type { ChatMessage } from "@/lib/records/message";
import { setCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { confirmPlatformReachable } from "@/lib/session/identity";
import { subscribeToFrames } from "../../events/page-events";
import { notifyBotRemoved, notifySessionsLoaded, notifyThreadChange } from "../bots/bot-events";
import { createBotRecord } from "../bots/bot-record";
import { loadBotsFromCloud } from "../bots/load-bots";
import { setBots } from "../bots/registry";
import { liveRecordFor } from "../threads/live-threads";
import { closeLiveThread } from "../turns/live-stream";
import { answerPendingAsk } from "../turns/requests/answer-pending-ask";
import { ScriptedAgent } from "../turns/scripted-agent";
import { resumeSends } from "../turns/send/resume-sends";
import { startTurnEngine } from "../turns/start-turn-engine";
import { uploadCache } from "../uploads/upload-cache";
import { applyRoomRun } from "./apply-run";
import { saveCrashCopy } from "./crash-copies";
import { relayRunOf, setRelayRun } from "./group-chat-activity";
import {
  addRoom,
  changeRoom,
  changeRoomThread,
  findRoom,
  findRoomThread,
  listRooms,
  mergeOtherWindowsChanges,
  ROOMS_KEY,
  removeRoom,
  replaceRooms,
} from "./group-chat-list";
import {
  activeRoomThread,
  createRoom,
  newRoomThread,
  newUserMessage,
  type RoomThread,
  roomSchema,
} from "./group-chat-records";
import { startRoomTurns } from "./local-turns";
import { readOpenRounds, storeOpenRound } from "./open-rounds";
import { addNote, emitRoomMessages, markRoomRead } from "./publish";
import { refreshRoomRuns } from "./relay-runs";
import { emitReplacedGroupChats } from "./replaced-group-chats";
import { resumeRounds } from "./resume-rounds";
import { findAskingSeat } from "./seats";
import { resumeGroupChatSends, sendToGroupChat } from "./send-to-group-chat";
import { startGroupChats } from "./start-group-chats";
import { stopGroupChat } from "./stop-group-chat";
import { applySyncedRooms } from "./synced-group-chats";
import { roomMemberIdentity, roomTranscript } from "./transcript";

vi.mock("@/lib/session/identity", () => ({
  getToken: async () => "token",
  currentIdentity: () => undefined,
  recoverAuth: async () => false,
  confirmPlatformReachable: vi.fn(async () => true),
}));

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** A group chat's thread with one bot, whose agent is controlled by the test. */
function openLab(sessionId: string) {
  vi.useFakeTimers();
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  const agent = new ScriptedAgent(sessionId);
  const { id } = roomMemberIdentity(agent.bot);
  const room = createRoom({ name: "Lab", memberIds: [id] });
  const thread = activeRoomThread(room);
  addRoom({ ...room, threads: [{ ...thread, seats: { [id]: agent.threadId } }] });
  const postUserText = async (text: string, replyToId?: string) => {
    const message = newUserMessage(thread, { text, replyToId });
    changeRoomThread(thread.threadId, ({ userMessages }) => ({ userMessages: [...userMessages, message] }));
    startRoomTurns(thread.threadId, [{ member: roomMemberIdentity(agent.bot) }], message);
    await vi.advanceTimersByTimeAsync(1000);
  };
  return {
    agent,
    room,
    thread,
    say: postUserText,
    written: () => findRoomThread(thread.threadId)?.thread.userMessages,
  };
}

test("the prompt for a message also contains the earlier messages that could not be delivered to the bot", async () => {
  const { agent, say, written } = openLab("seat");
  const outOfCredits = () => Response.json({ message: "Out of credits" }, { status: 402 });
  agent.intercept = (request) => (request === "POST prompt" ? outOfCredits() : undefined);
  await say("Water the plants");
  await say("On Friday, too", written()?.[0]?.id);
  expect(agent.messages).toEqual([]);
  agent.intercept = () => undefined;
  await say("Try again");
  expect(JSON.stringify(agent.messages)).toContain("User: Water the plants");
  expect(JSON.stringify(agent.messages)).toContain("User: > Water the plants\\n  > \\n  > On Friday, too");
});

test("messages count as received only once the bot has its prompt, because the page may close before that", async () => {
  const { agent, thread, say } = openLab("closing");
  agent.intercept = (request) => (request === "POST prompt" ? new Promise(() => {}) : undefined);
  await say("Water the plants");
  expect(agent.requests).toContain("POST prompt");
  expect(findRoomThread(thread.threadId)?.thread.relayedUpTo).toEqual({});
});

/** Records the requests that hand messages to the relay. */
function recordHandOvers(): readonly RoomRunRequest[] {
  const respond = globalThis.fetch;
  const requests: RoomRunRequest[] = [];
  vi.stubGlobal("fetch", (url: string, request: RequestInit = {}) => {
    if (url.endsWith("/messages") && request.body) requests.push(JSON.parse(String(request.body)));
    return respond(url, request);
  });
  return requests;
}

test.each([
  { moment: "has its prompt", isPrompted: true, missed: ["We open on Friday"] },
  { moment: "is still waking", isPrompted: false, missed: ["@Ada hello", "We open on Friday"] },
])("the relay gets messages that address no bot, and what a bot that $moment has missed", async (turn) => {
  const { agent, room, thread } = openLab(`context-${turn.isPrompted}`);
  changeRoom(room.id, { defaultResponder: { kind: "mentions" } });
  agent.intercept = (request) =>
    request === "POST messages" ? Response.json({ run: { thread_id: thread.threadId } }) : undefined;
  const requests = recordHandOvers();
  const { id } = roomMemberIdentity(agent.bot);
  for (const text of ["@Ada hello", "We open on Friday", "@Ada plan it", "@Ada thanks"]) {
    void sendToGroupChat(room, thread, { text, sendId: `${agent.threadId} ${text}` });
    await vi.advanceTimersByTimeAsync(1000);
    // The bot's turn for the first message starts now. Its prompt comes from the relay, which lacks the latest message.
    if (text === "We open on Friday") {
      const prompt = { id: "p", role: "user", kind: "text", text: "@Ada hello", at: Date.now() } as const;
      agent.bot.messages.set(agent.threadId, turn.isPrompted ? [prompt] : []);
      setRelayRun(thread.threadId, roomRunSchema.parse({ speaking: { bot_id: id, since: Date.now() } }));
    }
  }
  const seeds = requests.map(({ seed }) => seed?.map(({ text }) => text));
  expect(seeds).toEqual([undefined, ["@Ada hello", "We open on Friday"], undefined]);
  const { seed = [], relayed_up_to = {} } = requests[1] ?? {};
  expect(seed.filter(({ at }) => at > (relayed_up_to[id] ?? 0)).map(({ text }) => text)).toEqual(turn.missed);
});

test("the relay gets a message that addresses no bot, also if another window has overwritten the record of it", async () => {
  const { agent, room, thread } = openLab("overwritten");
  const { threadId } = thread;
  changeRoom(room.id, { defaultResponder: { kind: "mentions" } });
  agent.intercept = (request) =>
    request === "POST messages" ? Response.json({ run: { thread_id: threadId } }) : undefined;
  const requests = recordHandOvers();
  for (const text of ["@Ada hello", "We open on Friday", "@Ada plan it", "@Ada thanks"]) {
    void sendToGroupChat(room, thread, { text, sendId: `overwritten ${text}` });
    await vi.advanceTimersByTimeAsync(1000);
    changeRoomThread(threadId, () => ({ unrelayedId: undefined }));
  }
  const seeds = requests.map(({ seed }) => seed?.map(({ text }) => text));
  expect(seeds).toEqual([undefined, ["@Ada hello", "We open on Friday"], undefined]);
});

test("the relay does not tell bots what Stop has returned to the message box, also after a reload", async () => {
  const { agent, room, thread } = openLab("returned");
  const { threadId } = thread;
  const run = { thread_id: threadId, speaking: { bot_id: room.memberIds[0], since: 1 } };
  const requests = recordHandOvers();
  agent.intercept = (request) => {
    if (request === "POST interrupt") return Response.json({ run: { thread_id: threadId } });
    const queued = requests.length > 1 ? room.memberIds : []; // the bot is still answering the first message
    return request === "POST messages" ? Response.json({ run: { ...run, queued } }) : undefined;
  };
  const send = async (text: string) => {
    void sendToGroupChat(room, thread, { text, sendId: `returned ${text}` });
    await vi.advanceTimersByTimeAsync(1000);
  };
  await send("Invite everyone");
  await send("Except Bob");
  void stopGroupChat(room.id);
  await vi.advanceTimersByTimeAsync(5000);
  void applyRoomRun(threadId, roomRunSchema.parse({ thread_id: threadId })); // as after a reload
  await send("Except Cleo");
  expect(requests.at(-1)?.seed?.map(({ text }) => text)).toEqual(["Invite everyone"]);
});

test("what the relay has told a bot is not repeated when the page runs the next round", async () => {
  const { agent, thread, say, written } = openLab("told");
  await say("Water the plants");
  agent.writeReply("r", "Done");
  agent.emitIdle();
  await vi.advanceTimersByTimeAsync(1000);
  const promptedAt = agent.messages[0]?.info.time.created ?? 0;
  const late = newUserMessage(thread, { text: "Sent while the bot got its prompt" }, promptedAt);
  changeRoomThread(thread.threadId, ({ userMessages }) => ({
    // Simulates a relay that received the message although its response was lost.
    ...{ relay: "server", relayedUpTo: {}, unrelayedId: written()?.[0]?.id },
    userMessages: [...userMessages.map((message) => ({ ...message, at: promptedAt - 10 })), late],
  }));
  await say("Thank you");
  expect(JSON.stringify(agent.messages.at(-1))).toContain("Sent while");
  expect(JSON.stringify(agent.messages.at(-1))).not.toContain("Water the plants");
});

test.each([
  "everyone",
  "mentions", // the message with the files addresses nobody
] as const)("a bot gets the files of an earlier message that it never got, unless they are gone (%s)", async (kind) => {
  const { agent, room, say } = openLab(`files-${kind}`);
  changeRoom(room.id, { defaultResponder: { kind } });
  const file = { mime: "text/plain", bytes: new Uint8Array([1]), at: Date.now(), uploaded: new Set<string>() };
  uploadCache.set("plan.txt", { ...file, name: "plan.txt" });
  const tags = ["plan", "gone"].map((name) => attachmentTag("file", `/workspace/uploads/${name}.txt`, `${name}.txt`));
  agent.intercept = (request) => (request === "POST upload" ? Response.json([]) : undefined);
  void say(tags.join("\n"));
  vi.setSystemTime(Date.now() + 1);
  await say("What does it say?");
  expect(JSON.stringify(agent.messages)).toContain(
    JSON.stringify(`</room>\n\n${tags[0]}\n\nWhat does it say?`).slice(1, -1),
  );
  agent.writeReply("r", "Tea");
  agent.emitIdle();
  await vi.advanceTimersByTimeAsync(1000);
  await say("Thank you");
  expect(JSON.stringify(agent.messages.at(-1))).not.toContain("plan.txt");
});

test.each([
  { status: 413, isSentAgain: false },
  { status: 503, isSentAgain: true }, // the computer took too long to wake
])("a file that a bot's computer refuses stops only its own message ($status)", async ({ status, isSentAgain }) => {
  const { agent, say } = openLab(`refused-${status}`);
  const file = { mime: "text/plain", bytes: new Uint8Array([1]), at: Date.now(), uploaded: new Set<string>() };
  uploadCache.set("big.txt", { ...file, name: "big.txt" });
  agent.intercept = (request) => (request === "POST upload" ? Response.json({}, { status }) : undefined);
  await say(attachmentTag("file", "/workspace/uploads/big.txt", "big.txt"));
  await vi.advanceTimersByTimeAsync(200_000);
  if (isSentAgain) agent.intercept = (request) => (request === "POST upload" ? Response.json([]) : undefined);
  await say("Try again");
  expect(agent.messages).toHaveLength(1);
  expect(JSON.stringify(agent.messages).includes("big.txt")).toBe(isSentAgain);
});

test("a bot gets the whole message to which the user replies", async () => {
  const { agent, say, written } = openLab("replied");
  await say(`${"Water the plants. ".repeat(100)}Not the cactus`);
  agent.writeReply("r", "Done");
  agent.emitIdle();
  await vi.advanceTimersByTimeAsync(1000);
  await say("Why?", written()?.[0]?.id);
  expect(JSON.stringify(agent.messages.at(-1))).toContain("Water the plants. Not the cactus\\n\\nWhy?");
});

test("a reply brings the files of the message that it answers to a bot that does not have them", async () => {
  const { agent, room, thread, say } = openLab("replied-files");
  const other = createBotRecord({ project_id: "bot-bea", name: "Bea" });
  other.sessions = [{ session_id: "bea", name: "Tea", status: "running" }];
  const made = { role: "bot", kind: "text", text: "I wrote [tea plan.md](/workspace/tea%20plan.md)" } as const;
  const [tea, cup] = ["tea", "cup"].map((name) => attachmentTag("file", `/workspace/uploads/${name}.csv`, name));
  const received = { id: "received", role: "user", kind: "text", text: `${cup}`, at: Date.now() } as const;
  other.messages.set("bea", [received, { ...made, id: "made", at: Date.now() }]);
  other.live.add("bea"); // so that its history is not loaded again
  setBots([agent.bot, other]);
  changeRoom(room.id, { memberIds: [...room.memberIds, "bot-bea"] });
  const upload = { name: "tea.csv", mime: "text/csv", bytes: new Uint8Array([1]), at: Date.now() };
  uploadCache.set("tea.csv", { ...upload, uploaded: new Set(["bea"]) });
  uploadCache.set("cup.csv", { ...upload, uploaded: new Set(["another thread"]) });
  const attached = newUserMessage(thread, { text: `@Bea\n\n${tea}` });
  const later = { ...newUserMessage(thread, { text: `@Bea\n\n${cup}` }), id: "later" };
  changeRoomThread(thread.threadId, ({ seats }) => ({
    seats: { ...seats, "bot-bea": "bea" },
    userMessages: [attached, later],
  }));
  agent.intercept = (request) => (request === "POST upload" ? Response.json([{ path: "new", size: 1 }]) : undefined);
  const replyTo = async (id: string) => {
    await say("Check this", id);
    agent.writeReply(`r${agent.messages.length}`, "Fine");
    agent.emitIdle();
    await vi.advanceTimersByTimeAsync(1000);
    return JSON.stringify(agent.messages.at(-2));
  };
  const inPrompt = (text = "") => JSON.stringify(text).slice(1, -1);
  expect(await replyTo(attached.id)).toContain(inPrompt(`\n\n${tea}\n\n> @Bea`));
  const again = await replyTo(attached.id);
  expect(again).not.toContain(inPrompt(`\n${tea}`));
  expect(again).toContain(inPrompt(`> ${tea}`)); // names the file that the user means
  await replyTo("later");
  expect(uploadCache.get("cup.csv")?.uploaded).toContain("bea"); // not the other thread's file of the same name
  expect(await replyTo("made")).toMatch(
    /<attached-file path=\\"\/workspace\/received\/\d+\/tea plan.md\\" name=\\"tea plan.md/,
  );

  // Bea names her copy of another bot's file by its original path.
  const copy = attachmentTag("file", "/workspace/received/1/plan.md", "plan.md");
  const edited = { ...made, id: "edited", text: "I edited [plan.md](plan.md)", at: Date.now() };
  other.messages.set("bea", [{ ...received, id: "copy", text: copy }, edited]);
  agent.intercept = (request, query) => {
    if (request === "POST upload") return Response.json([{ path: "new", size: 1 }]);
    return /^(\/workspace\/)?plan\.md$/.test(query.get("path") ?? "") ? new Response(null, { status: 404 }) : undefined;
  };
  expect(await replyTo("edited")).toMatch(/<attached-file path=\\"\/workspace\/received\/\d+\/plan.md/);
});

test.each([
  { message: "a message", replyToId: undefined },
  { message: "a reply to the hand-over", replyToId: "I wrote [plan.md](plan.md)" },
])(
  "together with $message, a bot gets the files of a hand-over that it has missed, but only once",
  async ({ replyToId }) => {
    const { agent, room, thread, say } = openLab(`missed-files-${replyToId}`);
    const bea = createBotRecord({ project_id: "bot-bea", name: "Bea" });
    bea.sessions = [{ session_id: "bea", name: "Tea", status: "running" }];
    const texts = ["I wrote [old.md](old.md)", "Plan it", "I wrote [plan.md](plan.md)", "@Ada check it"];
    const rows = texts.map((text, index) => {
      const role = text === "Plan it" ? "user" : "bot";
      return { id: text, role, kind: "text", text, at: Date.now() + index } as const;
    });
    bea.messages.set("bea", rows);
    bea.live.add("bea"); // so that its history is not loaded again
    setBots([agent.bot, bea]);
    changeRoom(room.id, { memberIds: [...room.memberIds, "bot-bea"] });
    changeRoomThread(thread.threadId, ({ seats }) => ({ seats: { ...seats, "bot-bea": "bea" } }));
    agent.intercept = (request) => (request === "POST upload" ? Response.json([{ path: "new", size: 1 }]) : undefined);
    await vi.advanceTimersByTimeAsync(1000);
    await say("Is it good?", replyToId);
    const filesOf = (prompt: unknown) =>
      JSON.stringify(prompt)
        .match(/received\/\d+\/\w+.md/g)
        ?.map((path) => path.slice(23));
    expect(filesOf(agent.messages.at(-1))).toEqual(["plan.md"]);
    agent.writeReply("r", "Fine");
    agent.emitIdle();
    await vi.advanceTimersByTimeAsync(1000);
    await say("Thank you");
    expect(filesOf(agent.messages.at(-1))).toBeUndefined();
  },
);

test("Stop returns the messages that wait behind a running answer, and those whose bot is still waking", async () => {
  const { agent, room, thread, say, written } = openLab("stopped");
  await say("one");
  await say("two");
  await say("three");
  const stopAndListUnsent = async () => {
    const stopping = stopGroupChat(room.id);
    await vi.advanceTimersByTimeAsync(5000);
    const { unsent, failure } = await stopping;
    return [...unsent.map(({ message }) => message.text), ...(failure ? [failure] : [])];
  };
  expect(await stopAndListUnsent()).toEqual(["two", "three"]);
  expect(written()).toMatchObject([{ text: "one" }]);

  await say("five");
  await say("six");
  agent.intercept = (request) =>
    request === "POST abort" ? Response.json({ message: "Busy" }, { status: 500 }) : undefined;
  expect(await stopAndListUnsent()).toEqual(["six", "Could not stop Ada: Busy"]);

  agent.intercept = (request) => (request === "POST start" ? new Promise(() => {}) : undefined);
  agent.status = "stopped";
  await say("four");
  expect(await stopAndListUnsent()).toEqual(["four"]);
  expect(await stopAndListUnsent()).toEqual([]);
  expect(agent.requests.filter((request) => request === "POST prompt")).toHaveLength(2);

  const sending = sendToGroupChat(room, thread, { text: "seven", sendId: "seven" });
  expect(await stopAndListUnsent()).toEqual([]);
  expect(await sending).toMatchObject({ unsent: [{ text: "seven" }] });
  expect(agent.requests.filter((request) => request === "POST prompt")).toHaveLength(2);
  expect(written()).toMatchObject([{ text: "one" }, { text: "five" }]);
});

test("right after a reload, a request in a group chat is answered to the bot that made it", async () => {
  const { agent, thread } = openLab("reloaded");
  const card = { title: "Run a command?", subtitle: "npm test", options: [], requestId: "p", tool: "bash" };
  agent.bot.messages.set(agent.threadId, [{ id: "ask:p", role: "bot", kind: "options", at: 1, card }]);
  const asking = findAskingSeat(thread.threadId, "p") ?? "";
  const responding = answerPendingAsk(asking, "p", { kind: "answered", text: "Allow" });
  await vi.advanceTimersByTimeAsync(500);
  const request = { id: "p", sessionID: "ses", permission: "bash", patterns: ["npm test"] };
  agent.emit({ type: "permission.asked", properties: request });
  await vi.advanceTimersByTimeAsync(500);
  expect(await responding).toBe(true);
});

test("Stop reaches the speaking bot before the relay's outcome has loaded", async () => {
  const { agent, room, thread } = openLab("relayed");
  const { threadId } = thread;
  changeRoomThread(threadId, () => ({ relay: "server" }));
  const speaking = { bot_id: roomMemberIdentity(agent.bot).id, since: 1 };
  setRelayRun(threadId, roomRunSchema.parse({ thread_id: threadId, speaking }));
  agent.intercept = (request) => {
    if (request === "POST interrupt") return Response.json({ run: { thread_id: threadId } });
    return request === "GET messages" ? new Promise(() => {}) : undefined;
  };
  void stopGroupChat(room.id);
  await vi.advanceTimersByTimeAsync(1000);
  expect(agent.requests).toContain("POST abort");
});

test("a message that is sent during a Stop waits for it, because the Stop would abort its answer", async () => {
  const { agent, room, thread } = openLab("instead");
  const { threadId } = thread;
  changeRoomThread(threadId, () => ({ relay: "server" }));
  const speaking = { bot_id: room.memberIds[0], since: 1 };
  setRelayRun(threadId, roomRunSchema.parse({ thread_id: threadId, speaking }));
  const idle = () => Response.json({ run: { thread_id: threadId } });
  agent.intercept = (request) => {
    if (request === "POST interrupt") return new Promise((resolve) => setTimeout(() => resolve(idle()), 2000));
    return request === "POST messages" ? idle() : undefined;
  };
  void stopGroupChat(room.id);
  void sendToGroupChat(room, thread, { text: "Do this instead", sendId: "instead" });
  await vi.advanceTimersByTimeAsync(5000);
  const sent = agent.requests.filter((request) => request === "POST abort" || request === "POST messages");
  expect(sent).toEqual(["POST abort", "POST messages"]);
});

test.each([
  { state: "after a Stop, with the next bot's turn", run: { speaking: { bot_id: "bea", since: 2 }, queued: ["ada"] } },
  { state: "after a Stop, with the stopped round", run: {} },
  { state: "during a Stop", run: { speaking: { bot_id: "bea", since: 2 }, queued: ["ada"] }, stopMs: 1500 },
])("a message that the relay confirms $state returns to the message box", async ({ run, stopMs = 0 }) => {
  const { agent, room, thread } = openLab("confirmed-late");
  const { threadId } = thread;
  changeRoomThread(threadId, () => ({ relay: "server" }));
  const speaking = { thread_id: threadId, speaking: { bot_id: room.memberIds[0], since: 1 } };
  setRelayRun(threadId, roomRunSchema.parse(speaking));
  const respondAfter = (delayMs: number, fields: object) =>
    new Promise<Response>((resolve) =>
      setTimeout(() => resolve(Response.json({ run: { thread_id: threadId, ...fields } })), delayMs),
    );
  agent.intercept = (request) => {
    if (request === "POST interrupt") return respondAfter(stopMs, {});
    return request === "POST messages" ? respondAfter(2000, run) : undefined;
  };
  const sending = sendToGroupChat(room, thread, { text: "And then this", sendId: JSON.stringify([run, stopMs]) });
  await vi.advanceTimersByTimeAsync(1000);
  void stopGroupChat(room.id);
  await vi.advanceTimersByTimeAsync(2000);
  await sending;
  const stopping = stopGroupChat(room.id); // The page repeats a Stop after a send that was in progress.
  await vi.advanceTimersByTimeAsync(5000);
  expect((await stopping).unsent).toMatchObject([{ message: { text: "And then this" } }]);
});

test("a mention in a pasted text or a quoted reply addresses no bot", async () => {
  const { agent, room, thread } = openLab("quoted");
  changeRoom(room.id, { defaultResponder: { kind: "mentions" } });
  agent.intercept = (request) =>
    request === "POST messages" ? Response.json({ run: { thread_id: thread.threadId } }) : undefined;
  const note = noteAttachment({ source: "the reply", quote: "Ask\n@Ada", comment: "Why?" });
  const quoted = composeRequestText("Sum it up", [pasteAttachment("A mail:\n@everyone reply"), note]);
  const countAsked = () => agent.requests.filter((request) => request === "POST messages").length;
  void sendToGroupChat(room, thread, { text: quoted, sendId: "quoted" });
  await vi.advanceTimersByTimeAsync(1000);
  expect(countAsked()).toBe(0);
  void sendToGroupChat(room, thread, { text: `@Ada ${quoted}`, sendId: "typed" });
  await vi.advanceTimersByTimeAsync(1000);
  expect(countAsked()).toBe(1);
});

test("two bots that lose their turns at the same time are both named", () => {
  const { agent, thread } = openLab("notes");
  for (const text of ["⚠ Ada did not answer", "⚠ Bea did not answer"]) addNote(thread.threadId, { text });
  const shown = agent.frames.flatMap((frame) => (frame.kind === "message" ? frame.message : []));
  expect(shown).toMatchObject([{ text: "⚠ Ada did not answer" }, { text: "⚠ Bea did not answer" }]);
});

test("a message that is sent offline is rejected, so that it does not stand in the thread as if it had been sent", async () => {
  const { room, thread, written } = openLab("offline");
  vi.stubGlobal("navigator", { onLine: false });
  vi.mocked(confirmPlatformReachable).mockRejectedValueOnce(new Error("Failed to fetch"));
  await expect(sendToGroupChat(room, thread, { text: "Hi", sendId: "offline" })).rejects.toThrow(
    "Check your connection",
  );
  expect(written()).toEqual([]);

  // A platform on this computer needs no network.
  void sendToGroupChat(room, thread, { text: "Hi", sendId: "local" });
  await vi.advanceTimersByTimeAsync(1000);
  expect(written()).not.toEqual([]);
});

test("a state of the relay that arrives after a newer one does not end the round", async () => {
  const { agent, room, thread } = openLab("late");
  const { threadId } = thread;
  const speaking = { bot_id: room.memberIds[0], since: 1 };
  let answerPoll: (response: Response) => void = () => {};
  agent.intercept = (request) => {
    if (request === "POST messages") return Response.json({ run: { thread_id: threadId, speaking } });
    if (request !== "GET room-runs") return undefined;
    return new Promise((resolve) => {
      answerPoll = resolve;
    });
  };
  void refreshRoomRuns([threadId]);
  const sending = sendToGroupChat(room, thread, { text: "Hi", sendId: "late" });
  await vi.advanceTimersByTimeAsync(1000);
  await sending;
  answerPoll(Response.json({ runs: [{ thread_id: threadId }] }));
  await vi.advanceTimersByTimeAsync(1000);
  expect(relayRunOf(threadId)?.speaking).toEqual(speaking);
});

test("an answer that a bot gave between two looks at the run, after its computer had slept, shows at once", async () => {
  const { agent, room, thread, say } = openLab("woken");
  const { threadId } = thread;
  const turn = (botId?: string) =>
    roomRunSchema.parse({ thread_id: threadId, ...(botId && { speaking: { bot_id: botId, since: 1 } }) });
  await say("Hi");
  agent.writeReply("r1", "Hello");
  agent.emitIdle();
  agent.status = "stopped";
  agent.intercept = (request) =>
    agent.status === "stopped" && ["GET messages", "GET event"].includes(request)
      ? Response.json({}, { status: 503 })
      : undefined;
  agent.closeStreams();
  agent.requests.length = 0;
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  await applyRoomRun(threadId, turn("another bot"));
  await vi.advanceTimersByTimeAsync(1000);
  expect(agent.requests).not.toContain("POST start"); // a bot that is not asked stays asleep

  agent.status = "running";
  agent.writeReply("r2", "Back again");
  void applyRoomRun(threadId, turn());
  await vi.advanceTimersByTimeAsync(1000);
  const shown = findRoom(room.id);
  expect(shown && roomTranscript(shown, activeRoomThread(shown)).at(-1)).toMatchObject({ text: "Back again" });
});

test("an answer shows at the end of the bot's turn although its event stream is silent", async () => {
  const { agent, room, thread, say } = openLab("silent");
  const { threadId } = thread;
  const run = (speaking?: object) => roomRunSchema.parse({ thread_id: threadId, ...(speaking && { speaking }) });
  await say("Hi");
  agent.writeReply("r1", "Hello");
  agent.emitIdle();
  await vi.advanceTimersByTimeAsync(60_000);
  agent.emit = () => {}; // as after a change of the network, until the connection times out
  void applyRoomRun(threadId, run({ bot_id: room.memberIds[0], since: 1 }));
  agent.writeReply("r2", "Still here");
  await vi.advanceTimersByTimeAsync(3000);
  void applyRoomRun(threadId, run());
  await vi.advanceTimersByTimeAsync(1000);
  const shown = findRoom(room.id);
  expect(shown && roomTranscript(shown, activeRoomThread(shown)).at(-1)).toMatchObject({ text: "Still here" });
});

test("a bot whose computer takes long to wake does not delay the states of other group chats", async () => {
  const { agent, thread, say } = openLab("waking");
  const { threadId } = thread;
  await say("Hi");
  agent.writeReply("r1", "Hello");
  agent.emitIdle();
  agent.intercept = (request) =>
    ["GET messages", "GET event"].includes(request) ? Response.json({}, { status: 503 }) : undefined;
  agent.closeStreams();
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  agent.intercept = (request) => (request === "GET messages" ? new Promise(() => {}) : undefined);
  const onApplied = vi.fn();
  const speaking = { bot_id: "another bot", since: 1 };
  void applyRoomRun(threadId, roomRunSchema.parse({ thread_id: threadId, speaking })).then(onApplied);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(onApplied).toHaveBeenCalled();
});

test("with many group chats, the runs of the last used threads are read", async () => {
  vi.useFakeTimers();
  const before = listRooms();
  onTestFinished(() => replaceRooms(before));
  const rooms = Array.from({ length: 60 }, (_, createdAt) => {
    const room = createRoom({ name: "Old", memberIds: [] });
    const thread: RoomThread = { ...activeRoomThread(room), createdAt, relay: "server" };
    return { ...room, threads: [thread] };
  });
  replaceRooms(rooms);
  const threads = rooms.map(({ threadId }) => threadId);
  const requested: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    requested.push(...(new URL(url, "http://platform.example").searchParams.get("threads") ?? "").split(","));
    return Response.json({ runs: [] });
  });
  await refreshRoomRuns();
  expect(requested).toHaveLength(50);
  expect(requested).toContain(threads.at(-1));
  expect(requested).not.toContain(threads[0]);
});

test("a round that is running when rooms make the group chats read-only does not look as if it never ended", () => {
  const { room, thread } = openLab("older");
  const { threadId } = thread;
  const speaking = { bot_id: room.memberIds[0], since: 1 };
  setRelayRun(threadId, roomRunSchema.parse({ thread_id: threadId, speaking }));
  setCloudRoomsEnabled(true);
  void applyRoomRun(threadId, roomRunSchema.parse({ thread_id: threadId }));
  setCloudRoomsEnabled(false);
  expect(relayRunOf(threadId)?.speaking).toBeNull();
});

test("a thread that is opened in another window or on another device does not replace the one that is open here", () => {
  const storage = stubStorage();
  const { room, thread } = openLab("place");
  const added = newRoomThread(room.id);
  const elsewhere = { ...room, threads: [added, thread], threadId: added.threadId };
  applySyncedRooms({ [room.id]: elsewhere });
  expect(findRoom(room.id)).toMatchObject({ threadId: thread.threadId, threads: [{}, {}] });

  storage.set(ROOMS_KEY, JSON.stringify([{ ...elsewhere, name: "Renamed" }]));
  mergeOtherWindowsChanges();
  expect(findRoom(room.id)).toMatchObject({ threadId: thread.threadId, name: "Renamed" });
});

test("a group chat that was read here stays read if another device marks it as unread, unless that has a new message", () => {
  const { room, thread } = openLab("read-twice");
  const isUnreadAfterSync = (userMessages: readonly ReturnType<typeof newUserMessage>[]) => {
    applySyncedRooms({ [room.id]: { ...room, unread: true, threads: [{ ...thread, userMessages }] } });
    return findRoom(room.id)?.unread;
  };
  markRoomRead(room);
  expect(isUnreadAfterSync([])).toBe(false);
  expect(isUnreadAfterSync([newUserMessage(thread, { text: "Sent from the phone" })])).toBe(true);
});

test("a group chat is created and deleted even if another window, which does not know of it yet, writes then", async () => {
  const storage = stubStorage();
  const { room } = openLab("raced");
  const isStored = () => storage.get(ROOMS_KEY)?.includes(room.id);
  const writeElsewhere = (rooms: readonly object[]) => {
    storage.set(ROOMS_KEY, JSON.stringify(rooms));
    mergeOtherWindowsChanges();
  };
  const others = listRooms().filter(({ id }) => id !== room.id);
  writeElsewhere(others);
  await vi.advanceTimersByTimeAsync(1000);
  expect([findRoom(room.id)?.id, isStored()]).toEqual([room.id, true]);

  removeRoom(room.id);
  writeElsewhere([...others, room]);
  await vi.advanceTimersByTimeAsync(1000);
  expect([findRoom(room.id), isStored()]).toEqual([undefined, false]);

  await vi.advanceTimersByTimeAsync(60_000);
  writeElsewhere([...others, room]); // for example from a device that has restored it
  expect(findRoom(room.id)).toBeDefined();
  writeElsewhere(others);
  expect(findRoom(room.id)).toBeUndefined();
});

test("what was typed in a group chat or thread that another window deletes is shown, or is in the thread that opens", () => {
  const { room, thread } = openLab("deleted");
  editDraft(groupDraftId(room.id, thread.threadId), { text: "half a thought" });
  const before = listRooms();
  const left = newRoomThread(room.id);
  const withoutThread = { ...room, threads: [left], threadId: left.threadId };
  replaceRooms(before.map((each) => (each.id === room.id ? withoutThread : each)));
  emitReplacedGroupChats(before);
  expect(readDraft(groupDraftId(room.id, left.threadId)).text).toBe("half a thought");

  const withThread = listRooms();
  replaceRooms(withThread.filter(({ id }) => id !== room.id));
  emitReplacedGroupChats(withThread);
  expect(shownNotices.get().notices.at(-1)?.text).toContain("half a thought");
});

test("a change of one group chat in another window reloads only that one", async () => {
  const { room } = openLab("changed");
  const other = createRoom({ name: "Kitchen", memberIds: [] });
  addRoom(other);
  const shown: string[] = [];
  const stop = subscribeToFrames(({ frame }) => frame.kind === "group" && shown.push(frame.group.name));
  const before = listRooms();
  replaceRooms(before.map((each) => ({ ...structuredClone(each), ...(each.id === room.id && { name: "Office" }) })));
  emitReplacedGroupChats(before);
  stop();
  expect(shown).toEqual(["Office"]);
});

test("the answers to a message from another device load with it", async () => {
  const { agent, thread } = openLab("elsewhere");
  const { bot, threadId } = agent;
  bot.sessions = [{ session_id: threadId, status: "stopped" }];
  bot.messages.set(threadId, [{ id: "r", role: "bot", kind: "text", text: "Hello", at: 1, turnTerminal: true }]);
  bot.readAt.set(threadId, "");
  const before = listRooms();
  const message = newUserMessage(thread, { text: "Sent from the phone" });
  const withMessage = (known: typeof thread) =>
    known.threadId === thread.threadId ? { ...known, userMessages: [message] } : known;
  replaceRooms(before.map((room) => ({ ...room, threads: room.threads.map(withMessage) })));
  emitReplacedGroupChats(before);
  await vi.advanceTimersByTimeAsync(1000);
  expect(agent.requests).toContain("GET transcript");
});

test("a short answer shows whole although another window changes the group chat while it is written", async () => {
  const { agent, room, thread } = openLab("short");
  const { bot, threadId } = agent;
  const stop = startGroupChats();
  emitRoomMessages(thread.threadId);
  const write = (text: string) => {
    bot.messages.set(threadId, [{ id: "short", role: "bot", kind: "text", text, at: 1 }]);
    notifyThreadChange(bot, threadId);
  };
  write("The bridge");
  const before = listRooms();
  replaceRooms(before.map((each) => (each.id === room.id ? { ...each, unread: true } : each)));
  emitReplacedGroupChats(before);
  write("The bridge opens in May");
  await vi.advanceTimersByTimeAsync(1000);
  stop();
  // Like the page's store, which ignores a new message that it knows already, and a patch for one that it lacks.
  const shown = new Map<string, ChatMessage>();
  for (const frame of agent.frames) {
    const listed = frame.kind === "group" ? frame.group.messages : undefined;
    for (const message of listed ?? []) shown.set(message.id, message);
    const isApplied = frame.kind === "message" || frame.kind === "message.patch";
    if (isApplied && shown.has(frame.message.id) === (frame.kind === "message.patch"))
      shown.set(frame.message.id, frame.message);
  }
  expect(shown.get("short")).toMatchObject({ text: "The bridge opens in May" });
});

test("answers whose history loads after the page has opened are not unread, and the next one is", async () => {
  const { agent, room, thread } = openLab("history");
  const { bot, threadId } = agent;
  const answer = { id: "old", role: "bot", kind: "text", text: "Hello", at: 1, turnTerminal: true } as const;
  const stop = startGroupChats();
  const load = async (messages: readonly ChatMessage[]) => {
    bot.messages.set(threadId, messages);
    notifyThreadChange(bot, threadId);
    await vi.advanceTimersByTimeAsync(1000);
    return findRoom(room.id)?.unread;
  };
  emitRoomMessages(thread.threadId);
  expect(await load([answer])).toBe(false);
  expect(await load([answer, { ...answer, id: "new", at: 2 }])).toBe(true);
  stop();
});

test.each([
  { place: "here", isUnread: true },
  { place: "on another device", isUnread: false }, // the user may still be reading there
])("when an answer ends whose beginning was read $place, the group chat becomes unread: $isUnread", async (reading) => {
  const { agent, room, say } = openLab(`read-${reading.isUnread}`);
  const stop = startGroupChats();
  const isUnread = () => findRoom(room.id)?.unread;
  await say("Hi");
  agent.writeMessage("m", {}, { id: "m-text", type: "text", text: "The first" });
  await vi.advanceTimersByTimeAsync(1000);
  expect(isUnread()).toBe(true);
  if (reading.place === "here") markRoomRead({ ...room, unread: true });
  else changeRoom(room.id, { unread: false });
  expect(isUnread()).toBe(false);
  agent.writeReply("m", "The first words and the last");
  agent.emitIdle();
  await vi.advanceTimersByTimeAsync(1000);
  expect(isUnread()).toBe(reading.isUnread);
  stop();
});

test("the answers of a bot that was created on another device load as soon as the bot appears here", async () => {
  const { agent } = openLab("new-bot");
  agent.bot.sessions = [{ session_id: agent.threadId, status: "stopped" }];
  setBots([]);
  agent.intercept = (request) =>
    request === "GET projects" ? Response.json([{ ...agent.bot.project, status: "active" }]) : undefined;
  const stop = startGroupChats();
  await loadBotsFromCloud();
  await vi.advanceTimersByTimeAsync(1000);
  stop();
  expect(agent.requests).toContain("GET transcript");
});

test("the answers of a removed bot disappear from a group chat, and show again if it returns, as when its user leaves a team", async () => {
  const { agent, room, thread } = openLab("returning");
  const { bot, threadId } = agent;
  bot.sessions = []; // another device has just created the bot's session
  bot.messages.set(threadId, [{ id: "r", role: "bot", kind: "text", text: "Hello", at: 1, turnTerminal: true }]);
  const stop = startGroupChats();
  const shown = () =>
    agent.frames
      .flatMap((frame) => (frame.kind === "group" && frame.group.messages ? [frame.group.messages] : []))
      .at(-1);
  emitRoomMessages(thread.threadId);
  expect(shown()).toMatchObject([{ id: "r" }]);

  setBots([]);
  notifyBotRemoved(bot);
  expect(shown()).toEqual([]);

  bot.sessions = [{ session_id: threadId, status: "stopped" }];
  setBots([bot]);
  notifySessionsLoaded(bot);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toMatchObject([{ id: "r" }]);
  expect(findRoom(room.id)?.unread).toBe(false);

  setBots([]);
  notifyBotRemoved(bot);
  emitRoomMessages(thread.threadId);
  agent.frames.length = 0;
  notifyThreadChange(bot, threadId); // from work that was still in progress
  await vi.advanceTimersByTimeAsync(1000);
  expect(agent.frames).toEqual([]);
  stop();
});

test("a group chat's thread names the bot that waits for the user, until it has an answer", async () => {
  const { agent, room, thread, say } = openLab("asking");
  const stops = [startGroupChats(), startTurnEngine()];
  const latestGroup = () =>
    agent.frames.flatMap((frame) => (frame.kind === "group" && frame.group.id === room.id ? frame.group : [])).at(-1)
      ?.tasks;
  await say("Tidy up");
  const request = { id: "p", sessionID: "ses", permission: "bash", patterns: ["rm a"] };
  agent.emit({ type: "permission.asked", properties: request });
  await vi.advanceTimersByTimeAsync(1000);
  expect(latestGroup()).toMatchObject([{ threadId: thread.threadId, waitingBotId: room.memberIds[0] }]);
  await answerPendingAsk(thread.threadId, "p", { kind: "answered", text: "Allow" });
  expect(latestGroup()?.[0]).not.toHaveProperty("waitingBotId");

  // Answered in another window: the card must not stay open here.
  const messages = () => agent.frames.flatMap((frame) => (frame.kind === "group" && frame.group.messages) || []);
  const call = { id: "q", type: "tool", callID: "c", tool: "question" } as const;
  const input = { questions: [{ header: "", question: "Tea?", options: [] }] };
  agent.writeMessage("m", {}, { ...call, state: { status: "running", input } });
  await vi.advanceTimersByTimeAsync(1000);
  agent.frames.length = 0;
  agent.writeMessage("m", {}, { ...call, state: { status: "completed", input, output: "yes" } });
  await vi.advanceTimersByTimeAsync(1000);
  expect(messages().map(({ kind }) => kind)).toContain("activity");
  expect(messages().map(({ id }) => id)).not.toContain("ask:tool:q");
  for (const stop of stops) stop();
});

test("a question that was open when the page loaded closes when it is answered in another window", async () => {
  const { agent, thread, say } = openLab("loaded");
  await say("Tidy up");
  const call = { id: "open", type: "tool", callID: "c", tool: "question" } as const;
  const input = { questions: [{ header: "", question: "Tea?", options: [] }] };
  agent.writeMessage("m", {}, { ...call, state: { status: "running", input } });
  await vi.advanceTimersByTimeAsync(1000);
  const stop = startGroupChats();
  emitRoomMessages(thread.threadId);
  agent.frames.length = 0;
  agent.writeMessage("m", {}, { ...call, state: { status: "completed", input, output: "yes" } });
  await vi.advanceTimersByTimeAsync(1000);
  const shown = agent.frames.flatMap((frame) => (frame.kind === "group" && frame.group.messages) || []);
  expect(shown.map(({ kind }) => kind)).toEqual(["text", "activity"]);
  stop();
});

function stubStorage(): Map<string, string> {
  const storage = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  });
  return storage;
}

test("group chats that are too long for the storage lose only their oldest messages, and no more than necessary", () => {
  const storage = stubStorage();
  const room = createRoom({ name: "Lab", memberIds: [] });
  const thread = activeRoomThread(room);
  const writeMessages = (count: number, text: string, firstAt: number) =>
    Array.from({ length: count }, (_, index) => newUserMessage(thread, { text }, firstAt + index));
  const [daily, short] = [writeMessages(400, "x".repeat(10_000), 1000), writeMessages(100, "Hello", 1)];
  addRoom({
    ...room,
    threads: [
      { ...thread, userMessages: daily },
      { ...thread, threadId: "short", userMessages: short },
    ],
  });
  onTestFinished(() => removeRoom(room.id));
  const [stored] = JSON.parse(storage.get(ROOMS_KEY) ?? "");
  expect(stored.threads[0].userMessages).toEqual(daily.slice(-245));
  expect(stored.threads[1].userMessages).toEqual(short);
});

test("a round that an earlier page load left unfinished goes on, or says so if that is long ago", async () => {
  stubStorage();
  const [recent, old] = ["recent", "old"].map((name) => {
    const lab = openLab(name);
    const { threadId } = lab.thread;
    const message = newUserMessage(lab.thread, { text: name, sendId: name });
    changeRoomThread(threadId, () => ({ userMessages: [message] }));
    void saveCrashCopy(lab.room.id, { threadId, messageId: message.id }); // the page closed before it had accepted the message
    return { ...lab, round: { messageId: message.id, nextIds: lab.room.memberIds } };
  });
  if (!recent || !old) throw new Error("Unreachable");
  setBots([recent.agent.bot, old.agent.bot]);
  storeOpenRound(old.thread.threadId, old.round);
  vi.setSystemTime(Date.now() + 60 * 60_000);
  storeOpenRound(recent.thread.threadId, recent.round);
  await vi.advanceTimersByTimeAsync(1000);
  void resumeGroupChatSends();
  resumeRounds();
  await vi.advanceTimersByTimeAsync(5000);
  expect(old.agent.requests.filter((request) => request === "POST prompt")).toHaveLength(1);
  expect(old.written()?.at(-1)).toMatchObject({ text: expect.stringContaining("closed before Ada had answered") });
  expect(recent.written()).toHaveLength(1);
});

test("a round survives a reload that aborts the request for the bot's session", async () => {
  stubStorage();
  const { agent, thread, say, written } = openLab("reloaded");
  changeRoomThread(thread.threadId, () => ({ seats: {} }));
  agent.bot.sessions = [];
  let endRequest = (_: Error) => {};
  const request = new Promise<Response>((_, reject) => {
    endRequest = reject;
  });
  agent.intercept = (name) => (name === "POST sessions" ? request : undefined);
  await say("Hi");
  endRequest(new TypeError("Failed to fetch"));
  // The closing page still runs its promise callbacks, but no timers.
  for (let count = 0; count < 100; count++) await Promise.resolve();
  expect(Object.keys(readOpenRounds())).toEqual([thread.threadId]);

  // If the page stays open, its timers run and it reports the error.
  await vi.advanceTimersByTimeAsync(1000);
  expect(written()?.at(-1)).toMatchObject({ text: expect.stringContaining("Ada could not answer") });
  expect(readOpenRounds()).toEqual({});
});

test("a message with files that waits for the relay survives a reload, although a newer one has reached the relay", async () => {
  stubStorage();
  const { agent, room, thread } = openLab("waiting-files");
  const other = new ScriptedAgent("waiting-other");
  other.bot.project = { ...other.bot.project, name: "Bea" };
  setBots([agent.bot, other.bot]);
  const [ada, bea] = [agent, other].map(({ bot }) => roomMemberIdentity(bot).id);
  changeRoom(room.id, { memberIds: [ada ?? "", bea ?? ""], defaultResponder: { kind: "mentions" } });
  const run = { thread_id: thread.threadId, speaking: { bot_id: bea, since: Date.now() } };
  setRelayRun(thread.threadId, roomRunSchema.parse(run));
  other.intercept = (request) => (request === "POST messages" ? Response.json({ run }) : undefined);
  const requests = recordHandOvers();
  const file = attachmentTag("file", "/workspace/uploads/plan.txt", "plan.txt");
  for (const text of [`@Ada read this\n\n${file}`, "@Bea thanks"]) {
    void sendToGroupChat(room, thread, { text, sendId: text });
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(requests.map(({ message }) => message.text)).toEqual(["@Bea thanks"]);
  expect(readOpenRounds()[thread.threadId]?.nextIds).toEqual([ada]);

  // Stop must return the message with the file, because Ada has not received it when the relay's next bot begins.
  void applyRoomRun(thread.threadId, roomRunSchema.parse({ ...run, speaking: { bot_id: bea, since: Date.now() } }));
  const stopping = stopGroupChat(room.id);
  await vi.advanceTimersByTimeAsync(5000);
  expect((await stopping).unsent).toMatchObject([{ message: { text: `@Ada read this\n\n${file}` } }]);
});

test("a round of this page waits for the relay's bot for 20 minutes at most", async () => {
  const { agent, thread, say } = openLab("relay-at-work");
  const speaking = { bot_id: "another bot", since: Date.now() };
  setRelayRun(thread.threadId, roomRunSchema.parse({ thread_id: thread.threadId, speaking }));
  await say("Read this file");
  expect(agent.messages).toEqual([]);
  await vi.advanceTimersByTimeAsync(20 * 60_000);
  expect(agent.messages).toHaveLength(1);
});

test("a bot that got its prompt right before the page died is not asked again", async () => {
  stubStorage();
  const { agent, room, thread, say, written } = openLab("died");
  await say("Hi");
  const [message] = written() ?? [];
  if (message?.kind !== "text") throw new Error("Unreachable");
  void stopGroupChat(room.id);
  await vi.advanceTimersByTimeAsync(5000);
  const { threadId } = thread;
  startRoomTurns(threadId, [{ member: roomMemberIdentity(agent.bot) }], message, { firstPrompt: "unknown" });
  await vi.advanceTimersByTimeAsync(5000);
  // The bot's seat was not stored before the crash.
  changeRoomThread(threadId, () => ({ seats: {} }));
  agent.bot.sessions = [{ session_id: agent.threadId, status: "running", metadata: { room_thread: threadId } }];
  startRoomTurns(threadId, [{ member: roomMemberIdentity(agent.bot) }], message, { firstPrompt: "sent" });
  await vi.advanceTimersByTimeAsync(5000);
  expect(agent.requests.filter((request) => request === "POST prompt")).toHaveLength(1);
  expect(findRoomThread(threadId)?.thread.seats).toEqual({ [room.memberIds[0] ?? ""]: agent.threadId });
});

test("a round goes on after a bot that had answered before the page knew that it has its prompt", async () => {
  stubStorage();
  const { agent, room, thread, say, written } = openLab("answered");
  await say("Hi");
  agent.writeReply("r", "Hello");
  agent.emitIdle();
  await vi.advanceTimersByTimeAsync(5000);
  const [message] = written() ?? [];
  const [row] = agent.bot.messages.get(agent.threadId) ?? [];
  if (message?.kind !== "text" || row?.kind !== "text") throw new Error("Unreachable");
  // Simulates the next page load.
  closeLiveThread(agent.threadId);
  liveRecordFor(agent.bot, agent.threadId).conversation.restorePendingUserMessage(row, []);
  const status = new Promise<Response>((resolve) => {
    setTimeout(() => resolve(Response.json({ status: "running" })), 3000);
  });
  agent.intercept = () => {
    agent.intercept = () => undefined;
    return status;
  };
  resumeSends();
  startRoomTurns(
    thread.threadId,
    room.memberIds.map((id) => ({ member: { id, name: "Ada", color: "", hidden: false } })),
    message,
    { firstPrompt: "sent" },
  );
  expect(Object.keys(readOpenRounds())).toEqual([thread.threadId]);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(readOpenRounds()).toEqual({});
});

test("a group chat keeps all that the user wrote, and what a bot said before it left", () => {
  const storage = stubStorage();
  const { bot, threadId } = new ScriptedAgent("left");
  bot.messages.set(threadId, [{ id: "r", role: "bot", kind: "text", text: "Hello", at: 1 }]);
  const room = createRoom({ name: "Lab", memberIds: [] });
  const thread = { ...activeRoomThread(room), seats: { [roomMemberIdentity(bot).id]: threadId } };
  addRoom({ ...room, threads: [thread] });
  const messages = Array.from({ length: 250 }, (_, index) => newUserMessage(thread, { text: `m${index}` }, index + 2));
  changeRoomThread(thread.threadId, () => ({ userMessages: messages }));

  const stored = roomSchema.parse(JSON.parse(storage.get(ROOMS_KEY) ?? "")[0]);
  expect(roomTranscript(stored, activeRoomThread(stored))).toMatchObject([{ text: "Hello" }, ...messages]);
});
