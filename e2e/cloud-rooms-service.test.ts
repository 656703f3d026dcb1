import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { CloudRoom, RoomMessage } from "../shared/rooms/cloud-rooms";
import type { Bot } from "../src/lib/records/bot";
import { type RunningApp, signInWithCode, startApp } from "./app";
import { callApi } from "./conversation";

const MARA = "mara@example.com";
const WAIT = { interval: 300 };

let app: RunningApp;
let page: Page;
let bots: readonly Bot[];

beforeAll(async () => {
  app = await startApp();
  await app.setFaults({ pace: 0 });
  page = await app.signIn();
  ({ bots } = (await callApi(page, "GET", "/api/bots")) as unknown as { bots: readonly Bot[] });
});
afterAll(() => app?.stop());

const idOf = (name: string) => bots.find((bot) => bot.name === name)?.id ?? "";

// biome-ignore lint/suspicious/noExplicitAny: each test knows the response that it reads
type Answer = any;

function callRooms(method: string, path = "", body?: object, device = page): Promise<Answer> {
  return callApi(device, method, `/api/cloud-rooms${path}`, body);
}

/** Creates a room that belongs to Juno, with Juno and Milo as members. Returns its path in the rooms API. */
async function createRoom(name: string, mode = "group"): Promise<string> {
  const juno = idOf("Juno");
  await callRooms("POST", "/features", { botIds: [juno, idOf("Milo")] });
  const { room, seatProblems } = await callRooms("POST", `/${juno}`, { name, mode, botIds: [juno, idOf("Milo")] });
  expect(seatProblems).toEqual([]);
  return `/${juno}/${room.room_id}`;
}

const roomOf = async (path: string, device = page): Promise<CloudRoom> =>
  (await callRooms("GET", path, undefined, device)).room;

/** Returns the room's messages as "SENDER: text", once no bot is responding. */
async function conversationTexts(path: string): Promise<readonly string[]> {
  await expect
    .poll(async () => (await roomOf(path)).run, WAIT)
    .toMatchObject({ speaking_session_id: null, queued_session_ids: [] });
  const { messages } = await callRooms("GET", `${path}/messages`);
  return messages.map(({ sender_label, text }: RoomMessage) => `${/"(.*)"/.exec(sender_label)?.[1] ?? "You"}: ${text}`);
}

const postMessage = (path: string, text: string, device = page) =>
  callRooms("POST", `${path}/messages`, { text }, device);

test("bots answer in the room with real work, hand over, know what they missed, and follow its instructions", async () => {
  const lacking = await callRooms("POST", `/${idOf("Juno")}`, { name: "launch", botIds: [idOf("Milo")] });
  expect(lacking).toMatchObject({ status: 409, code: "rooms_off", bots: [{ name: "Juno" }, { name: "Milo" }] });

  const path = await createRoom("launch");
  await callRooms("PATCH", path, { instructions: 'Sign off with "Over"' });
  await postMessage(path, "@juno pass to Milo: say: pong");
  expect(await conversationTexts(path)).toEqual([
    "You: @juno pass to Milo: say: pong",
    expect.stringMatching(/^Juno: @Milo say: pong\s+Over$/),
    expect.stringMatching(/^Milo: pong\s+Over$/),
  ]);
  await postMessage(path, "what did I miss?");
  expect((await conversationTexts(path)).at(-1)).toMatch(/^Juno: .*Milo: pong/s);
  await postMessage(path, "@juno plan: pass to Milo: say: planned; say: go");
  expect((await conversationTexts(path)).at(-1)).toMatch(/^Milo: planned/);

  await postMessage(path, "@milo write `plan.txt`: tea\ndelete `plan.txt`");
  await page.reload();
  const roomsList = page.getByRole("region", { name: "Rooms" });
  await roomsList.getByRole("button", { name: /launch\b/ }).click();
  await page.getByRole("button", { name: "Answer", exact: true }).click(); // Opens the thread in which Milo works.
  for (const question of ["Change a file?", "Delete something?"]) {
    const request = page.getByRole("region", { name: "Pending approval" });
    await request.getByText(question).waitFor();
    await request.getByRole("button", { name: "Allow once" }).click();
  }
  expect((await conversationTexts(path)).at(-1)).toMatch(/^Milo: .*plan\.txt/s);
});

test("a bot that two windows seat at the same time gets one seat and one thread", async () => {
  const path = await createRoom("twice");
  const { bot: ada } = await callApi(page, "POST", "/api/bots", { name: "Ada" });
  const other = await app.open();
  await expect
    .poll(() => callRooms("POST", "/features", { botIds: [ada.id] }, other), WAIT)
    .toMatchObject({ failed: [] });
  await callRooms("POST", "/features", { botIds: [ada.id] });
  await other.reload();
  // The cached bot list, which a reload loads first, may not contain the new bot yet.
  await other.locator(`[data-sidebar-bot-row="${ada.id}"]`).waitFor();
  const responses = await Promise.all(
    [page, other].map((at) => callRooms("POST", `${path}/bots`, { botId: ada.id }, at)),
  );
  expect(responses).toMatchObject([{ ok: true }, { ok: true }]);
  const seats = (await roomOf(path)).members.filter(({ project_id }) => project_id === ada.id);
  expect(seats).toHaveLength(1);
  const sessions = await page.evaluate((id) => window.orvaneSdk?.project(id).sessions.list(), ada.id);
  expect(sessions).toMatchObject([{ session_id: seats[0]?.session_id, custom_name: "Room #twice" }]);
  await other.close();
});

test("a second person browses, joins and asks the bots, and finds the room gone once removed from the account", async () => {
  const path = await createRoom("team", "room");
  await callApi(page, "POST", "/api/account/invites", { email: MARA });
  const mara = await (await app.browser.newContext()).newPage();
  await mara.goto((await app.readMails()).find(({ to, link }) => to === MARA && link)?.link ?? "");
  await mara.getByRole("button", { name: "Join" }).click();
  await mara.getByRole("link", { name: "Open the app" }).click();
  await signInWithCode(mara, MARA, app.outbox);

  const { rooms: offered } = await callRooms("GET", `/${idOf("Juno")}/all`, undefined, mara);
  expect(offered).toContainEqual(expect.objectContaining({ name: "team", member_count: 3 }));
  expect(await postMessage(path, "let me in", mara)).toMatchObject({ status: 403, code: "not_a_member" });
  const secret = { name: "OWNERS_KEY", value: "owners-value", personal: true };
  await callApi(page, "POST", `/api/bots/${idOf("Milo")}/secrets`, secret);
  await callApi(page, "PATCH", `/api/bots/${idOf("Milo")}`, { approvalRules: { run: "allow" } });
  await postMessage(path, "@milo run `sleep 600 & printenv OWNERS_KEY`");
  expect((await conversationTexts(path)).at(-1)).toContain("owners-value");
  const { people } = await callRooms("GET", `/${idOf("Juno")}/people?q=mara`);
  const [{ user_id: maraId }] = people;
  await postMessage(path, `Hello @${MARA}`);
  await callRooms("PUT", `${path}/people/${maraId}`);
  expect((await callRooms("GET", "", undefined, mara)).rooms).toMatchObject([{ name: "team", unread: 3 }]);

  await Promise.all([postMessage(path, "from the owner"), postMessage(path, "@milo say: hi Mara", mara)]);
  expect(await conversationTexts(path)).toContain("Milo: hi Mara");
  const { messages } = await callRooms("GET", `${path}/messages`, undefined, mara);
  expect(messages.map(({ seq }: RoomMessage) => seq)).toEqual([1, 2, 3, 4, 5, 6]);
  // Mara can have the bot run commands, but these commands cannot read the owner's personal secrets. That includes the
  // secrets of programs that were started before Mara joined.
  await postMessage(path, "@milo run `cat /proc/[0-9]*/environ 2>&1 | grep -a OWNERS_KEY || echo key:none`", mara);
  expect((await conversationTexts(path)).at(-1)).toMatch(/^Milo: .*\skey:none\s/s);
  // Mara cannot have the bot start a thread that can read these secrets either.
  await postMessage(path, '@milo call `send_message` with {"to": "Juno", "text": "say: hi"}', mara);
  await postMessage(path, '@milo add a webhook "Builds"', mara);
  expect((await conversationTexts(path)).at(-1)).toMatch(/^Milo: .*can't start work in other threads/s);
  const threadsOfJuno = await page.evaluate((id) => window.orvaneSdk?.project(id).sessions.list(), idOf("Juno"));
  expect(JSON.stringify(threadsOfJuno)).not.toContain("handed_over_by");
  // The owner sees whether Mara can ask about a thread, which she can for as long as the thread is in the room.
  const { threadId } = (await callApi(page, "POST", `/api/bots/${idOf("Juno")}/tasks`, {})).bot;
  for (const [method, isForRoom] of [["PUT", true] as const, ["DELETE", undefined] as const]) {
    await callRooms(method, `${path}/sessions/${threadId}`);
    const readThread = async () => {
      const { tasks }: Bot = (await callApi(page, "GET", `/api/bots/${idOf("Juno")}`)).bot;
      return tasks.find((task) => task.threadId === threadId);
    };
    await expect.poll(async () => (await readThread())?.isForRoom, WAIT).toBe(isForRoom);
  }
  // Mara can write to the owner's bot in the room, but only the owner can access the thread in which the bot answers.
  const milo = (await roomOf(path)).members.find(({ bot_name }) => bot_name === "Milo");
  expect((await callApi(mara, "GET", `/api/bots/${idOf("Milo")}`)).bot.tasks).toEqual([]);
  expect(await callRooms("DELETE", `${path}/sessions/${milo?.session_id}`, undefined, mara)).toMatchObject({
    status: 200,
  });

  await callApi(page, "DELETE", `/api/account/members/${maraId}`);
  expect(await callRooms("GET", path, undefined, mara)).toMatchObject({ status: 404 });
  expect((await callRooms("GET", "", undefined, mara)).rooms).toEqual([]);
  expect((await roomOf(path)).members.map(({ label }) => label)).not.toContain("mara");
});

test("after a crash, the room says whose turn was cut off, and the next bot goes on", async () => {
  const path = await createRoom("crash");
  await postMessage(path, "@juno think for 60 seconds");
  await postMessage(path, "@milo say: still here");
  await expect.poll(async () => (await roomOf(path)).run.queued_session_ids, WAIT).toHaveLength(1);
  await app.killPlatform();
  await app.restart();
  await expect.poll(async () => (await callRooms("GET", path)).status, WAIT).toBe(200);
  expect((await conversationTexts(path)).slice(2)).toEqual([
    "Juno: ⚠ Orvane restarted before I had answered. Ask me again.",
    "Milo: still here",
  ]);

  await postMessage(path, "@juno run `sleep 100`");
  await postMessage(path, "@milo say: never");
  await expect.poll(async () => (await roomOf(path)).run.speaking_session_id, WAIT).not.toBeNull();
  expect(await callRooms("POST", `${path}/stop`)).toMatchObject({ ok: true, running_session_id: expect.any(String) });
  expect((await conversationTexts(path)).at(-1)).toBe("You: @milo say: never");

  await postMessage(path, "@juno run `sleep 100`");
  await expect.poll(async () => (await roomOf(path)).run.speaking_session_id, WAIT).not.toBeNull();
  const { speaking_session_id: threadId } = (await roomOf(path)).run;
  await callApi(page, "DELETE", `/api/bots/${idOf("Juno")}/tasks/${threadId}`);
  expect((await conversationTexts(path)).at(-1)).toBe("Juno: ⚠ I could not answer: my thread was deleted");
});
