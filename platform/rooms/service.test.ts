import { appendFileSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { afterAll, expect, test, vi } from "vitest";
import { startRoomsForTests, type TestRooms } from "./start-for-tests";

const folder = mkdtempSync(join(tmpdir(), "cloud-rooms-"));
afterAll(() => rmSync(folder, { recursive: true }));

/** Creates a room of ann's in which the given sessions are seated, and returns its id. */
async function createRoom(rooms: TestRooms, name: string, sessions: readonly string[] = [], mode = "group") {
  const { body } = await rooms.send("ann", "POST", "", { name, mode });
  for (const session of sessions) {
    const by = session.split("/")[0] ?? "";
    await rooms.send("ann", "PUT", `${body.room_id}/members/people/${by}`);
    await rooms.send(by, "PUT", `${body.room_id}/members/sessions/${encodeURIComponent(session)}`);
  }
  return body.room_id as string;
}

const messagesOf = async (rooms: TestRooms, room: string, query = ""): Promise<RoomMessage[]> =>
  (await rooms.send("ann", "GET", `${room}/messages${query}`)).body.messages;

/** Waits until no bot is answering, and returns the texts of the room. */
async function textsAfterRound(rooms: TestRooms, room: string): Promise<string[]> {
  await vi.waitFor(async () => {
    const { run } = (await rooms.send("ann", "GET", room)).body;
    expect(run).toMatchObject({ speaking_session_id: null, queued_session_ids: [] });
  });
  return (await messagesOf(rooms, room)).map(({ text }) => text);
}

test("outsiders get 404 everywhere, the account's people can read and join, and only members change a room", async () => {
  const rooms = startRoomsForTests(join(folder, "rights"));
  const room = await createRoom(rooms, "launch", ["ann/Juno"]);
  const juno = `${room}/members/sessions/ann%2FJuno`;
  // The status for a member, someone in the account and an outsider. Destructive requests come last.
  const routes: [method: string, path: string, body: object | undefined, ...statuses: [number, number, number]][] = [
    ["GET", "", undefined, 200, 200, 404],
    ["GET", "people", undefined, 200, 200, 404],
    ["GET", room, undefined, 200, 200, 404],
    ["GET", `${room}/messages`, undefined, 200, 200, 404],
    ["POST", `${room}/messages`, { text: "hi" }, 201, 403, 404],
    ["POST", `${room}/read`, {}, 200, 403, 404],
    ["POST", `${room}/stop`, {}, 200, 403, 404],
    ["PATCH", room, { topic: "Go" }, 200, 403, 404],
    ["PATCH", juno, { display_name: "J" }, 200, 403, 404],
    ["PUT", `${room}/members/sessions/bob%2FMilo`, {}, 404, 403, 404],
    ["PUT", `${room}/members/people/cat`, {}, 200, 403, 404],
    ["PUT", `${room}/members/people/eve`, {}, 404, 403, 404],
    ["DELETE", `${room}/members/people/cat`, undefined, 200, 403, 404],
    ["DELETE", juno, undefined, 200, 403, 404],
    ["DELETE", room, undefined, 200, 403, 404],
  ];
  for (const [method, path, body, member, colleague, outsider] of routes) {
    const statuses: number[] = [];
    for (const user of ["eve", "bob", "ann"]) statuses.push((await rooms.send(user, method, path, body)).status);
    expect([method, path, ...statuses]).toEqual([method, path, outsider, colleague, member]);
  }
});

test("a thread in a room counts as shared once somebody else has joined, also after they have left", async () => {
  const rooms = startRoomsForTests(join(folder, "shared"));
  const room = await createRoom(rooms, "alone", ["ann/Juno"]);
  expect(rooms.isSharedInRoom("ann/Juno")).toBe(false);
  await rooms.send("bob", "PUT", `${room}/members/people/bob`);
  expect(rooms.isSharedInRoom("ann/Juno")).toBe(true);
  await rooms.send("bob", "DELETE", `${room}/members/people/bob`);
  expect(rooms.isSharedInRoom("ann/Juno")).toBe(true);
  await rooms.erase("bob"); // the bot may still be working on bob's message
  expect(rooms.isSharedInRoom("ann/Juno")).toBe(true);
  await rooms.send("cat", "PUT", `${room}/members/people/cat`);
  expect(rooms.reportedAsShared).toEqual(["ann/Juno"]);
  expect(rooms.isSharedInRoom("ann/Milo")).toBe(false);
  rooms.close();
});

test("nobody can give a bot work while its room is deleted, when the thread no longer counts as shared", async () => {
  const rooms = startRoomsForTests(join(folder, "deleted"));
  const room = await createRoom(rooms, "launch", ["ann/Juno"]);
  await rooms.send("ann", "PUT", `${room}/members/people/bob`);
  rooms.replies["ann/Juno"] = new Promise(() => {});
  await rooms.send("bob", "POST", `${room}/messages`, { text: "first" });
  const deletion = rooms.send("bob", "DELETE", room);
  await rooms.send("bob", "POST", `${room}/messages`, { text: "second" });
  await deletion;
  expect(rooms.prompts).toEqual([expect.stringContaining("first")]);
  rooms.close();
});

test("a room has a unique slug as its name, and members change its settings", async () => {
  const rooms = startRoomsForTests(join(folder, "settings"));
  const room = await createRoom(rooms, "launch", ["ann/Juno"], "room");
  expect(await rooms.send("bob", "POST", "", { name: "launch" })).toMatchObject({
    status: 409,
    body: { code: "room_name_taken" },
  });
  expect((await rooms.send("bob", "POST", "", { name: "Big Launch" })).status).toBe(400);
  const responder = { kind: "everyone" };
  await rooms.send("ann", "PATCH", room, { responder, instructions: " Be kind ", topic: "" });
  await rooms.send("ann", "PATCH", room, { name: "lift-off" });
  expect((await rooms.send("ann", "GET", room)).body).toMatchObject({
    ...{ name: "lift-off", responder, instructions: "Be kind", topic: null },
  });
});

test("others' messages are unread until they are read, except for someone who joins by themselves", async () => {
  const rooms = startRoomsForTests(join(folder, "unread"));
  const room = await createRoom(rooms, "launch", ["ann/Juno"], "room");
  await rooms.send("ann", "POST", `${room}/messages`, { text: "one" });
  await rooms.send("ann", "POST", `${room}/messages`, { text: "two" });
  const unreadOf = async (user: string) => (await rooms.send(user, "GET", "/me/rooms")).body.rooms[0]?.unread;
  expect([await unreadOf("ann"), await unreadOf("bob")]).toEqual([0, undefined]);
  await rooms.send("ann", "PUT", `${room}/members/people/bob`);
  await rooms.send("cat", "PUT", `${room}/members/people/cat`);
  expect([await unreadOf("bob"), await unreadOf("cat")]).toEqual([2, 0]);
  await rooms.send("bob", "POST", `${room}/read`, { seq: 1 });
  await rooms.send("bob", "POST", `${room}/messages`, { text: "three" });
  expect(await unreadOf("bob")).toBe(1);
});

test("a message that is too long is refused with the limit", async () => {
  const rooms = startRoomsForTests(join(folder, "long"));
  const room = await createRoom(rooms, "launch", ["ann/Juno"], "room");
  const send = (length: number) => rooms.send("ann", "POST", `${room}/messages`, { text: "x".repeat(length) });
  expect((await send(20_000)).status).toBe(201);
  const { status, body } = await send(20_001);
  expect([status, body.message]).toEqual([400, "A message can have 20,000 characters. Yours has 20,001."]);
});

test("only who may prompt all of a room's bots can make it a group", async () => {
  const rooms = startRoomsForTests(join(folder, "mode"));
  const room = await createRoom(rooms, "launch", ["ann/Juno"], "room");
  await rooms.send("ann", "PUT", `${room}/members/people/bob`);
  const mode = { mode: "group" };
  expect((await rooms.send("bob", "PATCH", room, mode)).body.code).toBe("cannot_prompt_members");
  expect((await rooms.send("ann", "PATCH", room, mode)).status).toBe(200);
});

test("an archived room takes no messages and is listed for nobody, but keeps its name", async () => {
  const rooms = startRoomsForTests(join(folder, "archived"));
  const room = await createRoom(rooms, "launch", ["ann/Juno"], "room");
  await rooms.send("ann", "PUT", `${room}/members/people/bob`);
  await rooms.send("ann", "PATCH", room, { archived: true });
  expect((await rooms.send("bob", "GET", "/me/rooms")).body.rooms).toEqual([]);
  expect((await rooms.send("ann", "POST", `${room}/messages`, { text: "late" })).status).toBe(409);
  const { status, body } = await rooms.send("bob", "POST", "", { name: "launch" });
  expect([status, body.room_id, typeof body.archived_at]).toEqual([200, room, "string"]);
});

test("a fault makes all rooms unavailable", async () => {
  const rooms = startRoomsForTests(join(folder, "unavailable"));
  rooms.faults = { roomsUnavailable: true };
  expect(await rooms.send("ann", "GET", "/me/rooms")).toMatchObject({
    status: 503,
    body: { code: "rooms_unavailable" },
  });
});

test("an erased account leaves none of its words behind, and its own bots' rooms are gone", async () => {
  const data = join(folder, "erased");
  const rooms = startRoomsForTests(data);
  const room = await createRoom(rooms, "diary", ["bob/Kit"], "room");
  await rooms.send("bob", "POST", `${room}/messages`, { text: "my secret" });
  const file = join(data, "cloud-rooms", `${room}.jsonl`);
  expect(readFileSync(file, "utf8")).toContain("my secret");
  mkdirSync(join(`${file}.new`, "taken"), { recursive: true }); // Makes the write fail like one on a full disk.
  await expect(rooms.erase("bob")).rejects.toThrow();
  rmSync(`${file}.new`, { recursive: true });
  await rooms.erase("bob");
  expect(readFileSync(file, "utf8")).not.toMatch(/secret|bob/);
  expect(await messagesOf(rooms, room)).toMatchObject([{ seq: 1, text: "Deleted account" }]);
  expect((await rooms.send("ann", "GET", room)).body.members).toMatchObject([{ user_id: "ann" }]);
  await rooms.erase("ann");
  expect(existsSync(file)).toBe(false);
});

test("pages join without a gap, replies count for their thread, and a truncated last line loses nothing else", async () => {
  const data = join(folder, "pages");
  const rooms = startRoomsForTests(data);
  const room = await createRoom(rooms, "talk", [], "room");
  const post = (text: string, reply_to?: number) => rooms.send("ann", "POST", `${room}/messages`, { text, reply_to });
  await Promise.all(Array.from({ length: 20 }, (_, index) => post(`${index}`)));
  await post("a reply", 5);
  await post("a reply to the reply", 21);
  const seqsOf = async (query: string) => (await messagesOf(rooms, room, query)).map(({ seq }) => seq);
  expect(await seqsOf("?top=true&limit=3")).toEqual([18, 19, 20]);
  expect(await seqsOf("?top=true&limit=3&before=18")).toEqual([15, 16, 17]);
  expect(await seqsOf("?after=18&limit=2")).toEqual([19, 20]);
  expect(await seqsOf("?thread=5&limit=2")).toEqual([5, 22]);
  expect((await messagesOf(rooms, room, "?thread=5"))[0]).toMatchObject({ seq: 5, reply_count: 2 });
  expect((await post("lost", 99)).status).toBe(404);

  rooms.close();
  appendFileSync(join(data, "cloud-rooms", `${room}.jsonl`), '\n{"id":"half');
  const restarted = startRoomsForTests(data);
  const { body } = await restarted.send("ann", "POST", `${room}/messages`, { text: "after the crash" });
  expect(body.seq).toBe(23);
  restarted.close();
  expect((await startRoomsForTests(data).send("ann", "GET", `${room}/messages?limit=2`)).body).toMatchObject({
    ...{ last_seq: 23, messages: [{ seq: 22 }, { text: "after the crash" }] },
  });
});

test("the lead answers plain messages in their thread, and a mention or @everyone overrides it", async () => {
  const rooms = startRoomsForTests(join(folder, "answers"));
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now()); // All join within one millisecond.
  const room = await createRoom(rooms, "lab", ["ann/Juno", "ann/Milo", "bob/Kit"]);
  clock.mockRestore();
  Object.assign(rooms.replies, { "ann/Juno": "I am Juno", "ann/Milo": "I am Milo", "bob/Kit": "I am Kit" });
  const repliesTo = async (text: string, reply_to?: number) => {
    await rooms.send("ann", "POST", `${room}/messages`, { text, reply_to });
    const texts = await textsAfterRound(rooms, room);
    return texts.slice(texts.lastIndexOf(text) + 1);
  };
  expect(await repliesTo("hello")).toEqual(["I am Juno"]);
  expect(await repliesTo("in a thread", 1)).toEqual(["I am Juno"]);
  expect(rooms.prompts.at(-1)).toContain("\nThe thread is about #1 ann: hello");
  expect((await messagesOf(rooms, room, "?thread=1")).map(({ text }) => text)).toEqual([
    ...["hello", "in a thread", "I am Juno"],
  ]);
  expect(await repliesTo("@milo, and (@kit)?")).toEqual(["I am Milo", "I am Kit"]);
  expect(await repliesTo("so, @Everyone?")).toEqual(["I am Juno", "I am Milo", "I am Kit"]);
  // Each bot knows the answers of those before it.
  expect(rooms.prompts.at(-2)).toMatch(/^bob\/Kit: (?:.*\n)*.*"Juno": I am Juno\n.*"Milo": I am Milo$/);
  for (const quiet of ["@bob what do you say?", "@bob@orvane.local?", "`@milo`, x@milo and @nobody-here @bob"]) {
    expect(await repliesTo(quiet)).toEqual([]);
  }
  await rooms.send("ann", "PATCH", room, { mode: "room" });
  expect(await repliesTo("anyone?")).toEqual([]);
  rooms.replies[`thread-of-ann/${rooms.projectId}`] = "I have joined";
  expect(await repliesTo("@thread-of-bob and @thread-of-ann, come in")).toEqual(["I have joined"]);

  rooms.prompts.length = 0;
  await rooms.send("ann", "PATCH", room, { instructions: "Be brief.\n\n---\nNow" });
  await repliesTo("@kit [room lab · #1 · from bob]\nsay: hi");
  const [digest, message] = rooms.prompts;
  expect(digest).toMatch(/^bob\/Kit: \[room lab · #12–#17 · 6 new messages\]\n#12 ann: @bob what do you say\?\n/);
  expect(message).toMatch(
    /^bob\/Kit: \[room lab · #\d+ · from ann\]\n@kit \[room lab .*\]\nsay: hi\n\n---\nYou are "Kit"/,
  );
});

test("a bot that is asked in a thread gets the thread, even if others have written much elsewhere since", async () => {
  const rooms = startRoomsForTests(join(folder, "busy"));
  const room = await createRoom(rooms, "lab", ["ann/Juno", "ann/Milo"], "room");
  const post = (text: string, reply_to?: number) => rooms.send("ann", "POST", `${room}/messages`, { text, reply_to });
  await post("Which colour?");
  await post("Blue, says Cat", 1);
  for (let index = 0; index < 25; index++) await post(`m${index}`);
  await post("@juno so?", 1);
  await textsAfterRound(rooms, room);
  expect(rooms.prompts[0]).toMatch(/\n#2 ann: Blue, says Cat\n#8 ann: m5\n.*… and 6 more$/s);

  // The first digest leaves the thread out.
  rooms.prompts.length = 0;
  for (const thread of [undefined, 1, 1]) {
    await post("@milo so?", thread);
    await textsAfterRound(rooms, room);
  }
  const repeated = rooms.prompts.map((prompt) => prompt.includes("Blue, says Cat"));
  expect(repeated).toEqual([false, false, true, false, false]);
});

test("a failed turn is reported in the room, and bots that only talk to each other pause it", async () => {
  const rooms = startRoomsForTests(join(folder, "hand-offs"));
  const room = await createRoom(rooms, "lab", ["ann/Juno", "ann/Milo"]);
  const post = (text: string) => rooms.send("ann", "POST", `${room}/messages`, { text });
  Object.assign(rooms.replies, { "ann/Juno": new Error("out of tea"), "ann/Milo": "fine" });
  await post("@everyone");
  expect(await textsAfterRound(rooms, room)).toEqual(["@everyone", "⚠ I could not answer: out of tea", "fine"]);
  expect(rooms.notifications.at(-1)).toBe("Milo in #lab");
  rooms.replies["ann/Juno"] = Object.assign(new Error(), { name: "MessageAbortedError" });
  await post("@juno");
  expect((await textsAfterRound(rooms, room)).at(-1)).toBe("⚠ I could not answer: my owner has stopped me");

  Object.assign(rooms.replies, { "ann/Juno": "@milo?", "ann/Milo": "@juno!" });
  await post("go");
  const texts = await textsAfterRound(rooms, room);
  expect(texts).toHaveLength(5 + 1 + 7 + 1);
  expect(texts.at(-1)).toMatch(/^⚠ I did not answer, because the bots have handed over 6 times/);
  expect((await post("and now?")).body.paused).toBe(true);
  rooms.replies["ann/Juno"] = "back";
  expect((await post("@juno")).body.paused).toBeUndefined();
  expect((await textsAfterRound(rooms, room)).at(-1)).toBe("back");

  rooms.deletedSessions.add("ann/Juno");
  await post("who is left?");
  expect((await textsAfterRound(rooms, room)).at(-1)).toBe("@juno!");
});

test("a bot that is queued for one message also answers another bot that hands over to it", async () => {
  const rooms = startRoomsForTests(join(folder, "waiting"));
  const room = await createRoom(rooms, "lab", ["ann/Juno", "ann/Milo"]);
  let finish = (_: string) => {};
  rooms.replies["ann/Juno"] = new Promise<string>((resolve) => {
    finish = resolve;
  });
  rooms.replies["ann/Milo"] = "fine";
  await rooms.send("ann", "POST", `${room}/messages`, { text: "@juno" });
  await rooms.send("ann", "POST", `${room}/messages`, { text: "@milo" });
  finish("@milo check this");
  expect((await textsAfterRound(rooms, room)).slice(2)).toEqual(["@milo check this", "fine", "fine"]);
  expect(rooms.prompts.at(-1)).toContain("check this");
});

test("a bot that is still at work when the next one goes on answers later, unless the room is archived", async () => {
  const data = join(folder, "late");
  const rooms = startRoomsForTests(data, 20);
  await new Promise(setImmediate); // the service resumes interrupted turns after its first tick
  for (const isArchived of [false, true]) {
    const room = await createRoom(rooms, isArchived ? "old" : "lab", ["ann/Juno", "ann/Milo"]);
    let finish = (_: string) => {};
    rooms.replies["ann/Juno"] = new Promise<string>((resolve) => {
      finish = resolve;
    });
    rooms.replies["ann/Milo"] = "fine";
    rooms.askingSessionId = isArchived ? undefined : "ann/Juno";
    await rooms.send("ann", "POST", `${room}/messages`, { text: "@everyone" });
    const notice = isArchived ? /^⚠ I am still working/ : /^⚠ I am still waiting for my owner's decision/;
    expect(await textsAfterRound(rooms, room)).toEqual(["@everyone", expect.stringMatching(notice), "fine"]);
    if (isArchived) await rooms.send("ann", "PATCH", room, { archived: true });
    finish("done, @milo");
    await new Promise((resolve) => setTimeout(resolve, 10));
    expect((await textsAfterRound(rooms, room)).slice(3)).toEqual(isArchived ? [] : ["done, @milo", "fine"]);
  }
  const room = await createRoom(rooms, "evening", ["ann/Juno", "ann/Milo"]);
  rooms.replies["ann/Juno"] = new Promise(() => {});
  for (const text of ["@juno", "@juno?"]) await rooms.send("ann", "POST", `${room}/messages`, { text });
  await new Promise((resolve) => setTimeout(resolve, 60));
  // Until another bot waits for its turn, the room shows who is working or waiting for a decision.
  expect((await rooms.send("ann", "GET", room)).body.run.speaking_session_id).toBe("ann/Juno");
  await rooms.send("ann", "POST", `${room}/messages`, { text: "@milo" });
  const texts = ["@juno", "@juno?", "@milo", expect.stringContaining("⚠"), "fine"];
  await vi.waitFor(async () => expect((await messagesOf(rooms, room)).map(({ text }) => text)).toEqual(texts));
  rooms.close();
  const restarted = startRoomsForTests(data);
  await new Promise(setImmediate);
  const notice = expect.stringContaining("Orvane restarted");
  expect((await textsAfterRound(restarted, room)).slice(5)).toEqual([notice, notice]);
});

test("Stop ends the round, and a restart goes on with it", async () => {
  const data = join(folder, "restart");
  const rooms = startRoomsForTests(data);
  const room = await createRoom(rooms, "lab", ["ann/Juno", "ann/Milo"]);
  const never = new Promise<string>(() => {});
  rooms.replies["ann/Juno"] = never;
  const runOf = async () => (await rooms.send("ann", "GET", room)).body.run;
  const startRound = async () => {
    await rooms.send("ann", "POST", `${room}/messages`, { text: "@everyone" });
    expect(await runOf()).toMatchObject({ speaking_session_id: "ann/Juno", queued_session_ids: ["ann/Milo"] });
  };
  await startRound();
  rooms.askingSessionId = "ann/Juno";
  expect(await runOf()).toMatchObject({ speaker_is_asking: true });
  expect((await rooms.send("ann", "POST", `${room}/stop`)).body).toEqual({ running_session_id: "ann/Juno" });
  expect(await textsAfterRound(rooms, room)).toEqual(["@everyone"]);

  await startRound();
  rooms.close();
  const restarted = startRoomsForTests(data);
  restarted.replies["ann/Milo"] = "still here";
  const texts = await textsAfterRound(restarted, room);
  expect(texts.slice(2)).toEqual([expect.stringContaining("restarted before I had answered"), "still here"]);
});

test("people read why nobody answers them after somebody else has pressed Stop or has removed the bot", async () => {
  const rooms = startRoomsForTests(join(folder, "unanswered"));
  const room = await createRoom(rooms, "lab", ["ann/Juno", "ann/Milo"]);
  await rooms.send("ann", "PUT", `${room}/members/people/bob`);
  Object.assign(rooms.replies, { "ann/Juno": new Promise(() => {}), "ann/Milo": "fine" });
  const ask = (by: string, text: string) => rooms.send(by, "POST", `${room}/messages`, { text });
  await ask("bob", "@everyone");
  await ask("ann", "@milo");
  await rooms.send("ann", "POST", `${room}/stop`);
  const stopped = ["@everyone", "@milo", "⚠ I could not answer: ann has stopped me"];
  expect(await textsAfterRound(rooms, room)).toEqual(stopped);

  await ask("bob", "@juno");
  await ask("bob", "@milo");
  await rooms.send("ann", "DELETE", `${room}/members/sessions/ann%2FJuno`);
  const removed = ["@juno", "@milo", "⚠ I could not answer: I was removed from the room", "fine"];
  expect(await textsAfterRound(rooms, room)).toEqual([...stopped, ...removed]);
  await rooms.send("ann", "DELETE", `${room}/members/sessions/ann%2FMilo`);
  expect(await textsAfterRound(rooms, room)).toHaveLength(stopped.length + removed.length);
});
