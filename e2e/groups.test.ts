import { readFileSync } from "node:fs";
import type { Locator, Page, Route } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import type { Group } from "../src/lib/records/group";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi, messageText, sendMessage } from "./conversation";

let app: RunningApp;
let page: Page;
let bots: readonly Bot[];

/** Faults that disable the relay, so that the page runs the rounds itself. */
const WITHOUT_RELAY = { pace: 0, refuse: { "/v1/me/room-runs": 503 } };
const WAIT = { interval: 300 };
/**
 * A text so long that tests can interrupt the reply that repeats it. A slower pace would have the same effect, but also
 * delay the start of the reply.
 */
const LONG_TEXT = "one two three four five six seven eight nine ten ".repeat(4).trim();

beforeAll(async () => {
  app = await startApp();
  await app.setFaults({ pace: 0 });
  page = await app.signIn();
  await callApi(page, "POST", "/api/bots", { name: "Ada" });
  bots = (await callApi(page, "GET", "/api/bots")).bots;
});
afterAll(() => app.stop());
beforeEach(async () => {
  await app.setFaults({ pace: 0 });
  await page.reload(); // A page retries an unavailable relay only after ten minutes.
});

interface GroupResponse {
  readonly status: number;
  readonly group: Group;
  readonly groups: readonly Group[];
}

async function callGroupApi(method: string, path: string, body?: object, device = page): Promise<GroupResponse> {
  return (await callApi(device, method, `/api/groups${path}`, body)) as unknown as GroupResponse;
}

const idOf = (name: string) => bots.find((bot) => bot.name === name)?.id ?? "";

/** Creates a group chat with Juno, Milo and Ada, and opens it. All of them respond unless `setup` says otherwise. */
async function openGroup(name: string, setup: object = {}): Promise<Group> {
  const memberIds = ["Juno", "Milo", "Ada"].map(idOf);
  const { group } = await callGroupApi("POST", "", { name, memberIds, setup });
  await groupRow(name).click();
  await page.getByRole("textbox", { name: `Message ${name}` }).waitFor();
  return group;
}

const groupRow = (name: string) => page.getByRole("complementary").getByRole("button", { name, exact: false }).first();
const log = () => page.getByRole("log");

/** Returns the messages of the group's open thread, as "NAME: text". */
async function transcript({ id }: Group, device = page): Promise<readonly string[]> {
  const { group } = await callGroupApi("GET", `/${id}`, undefined, device);
  return (group.messages ?? []).flatMap((row) =>
    row.kind === "text" ? `${row.from?.name ?? "You"}: ${row.text}` : [],
  );
}

const answersOf = (texts: readonly string[]) => texts.filter((text) => !text.startsWith("You: "));

async function expectAnswers(group: Group, answers: readonly string[]): Promise<void> {
  await expect.poll(async () => answersOf(await transcript(group)), WAIT).toEqual(answers);
}

test("a new group chat is set up, and the chosen bots answer", async () => {
  await page.getByRole("button", { name: "New or share" }).click();
  await page.getByRole("menuitem", { name: "New group chat" }).click();
  await page.getByPlaceholder("Group chat name").fill("Launch");
  for (const name of ["Ada", "Juno", "Milo"]) await page.getByRole("checkbox", { name }).click();
  await page.getByRole("button", { name: "Create group chat · 3 bots" }).click();
  const isFocused = (element: Locator) => element.evaluate((target) => target === document.activeElement);
  await expect.poll(() => isFocused(page.getByRole("form", { name: "Set up Launch" })), WAIT).toBe(true);
  await expectAccessible(page);
  await page.getByRole("radio", { name: "Specific lead" }).click();
  await page.getByRole("menuitemradio", { name: "Juno" }).click();
  await page.getByRole("textbox", { name: "Group instructions" }).fill('Sign off with "Cheers"');
  await page.getByRole("button", { name: "Save & continue" }).click();
  await expect.poll(() => isFocused(page.getByRole("textbox", { name: "Message Launch" })), WAIT).toBe(true);

  await sendMessage(page, "say: one");
  await messageText(page, "one").waitFor();
  await messageText(page, "Cheers").waitFor();
  await expectAccessible(page);
  const { groups } = await callGroupApi("GET", "");
  const group = groups.find(({ name }) => name === "Launch");
  if (!group) throw new Error("The group chat is missing");
  await expectAnswers(group, ["Juno: one\n\nCheers"]);

  await callGroupApi("PATCH", `/${group.id}`, { bulletin: "" });
  await page.getByRole("combobox", { name: "Default responder" }).selectOption("Only when mentioned");
  await sendMessage(page, "say: two");
  await sendMessage(page, "@milo say: three");
  await messageText(page, "three").waitFor(); // A newer message cancels a turn whose computer is still starting.
  await sendMessage(page, "x@everyone say: four");
  await sendMessage(page, "@everyone say: five");
  await expectAnswers(group, [
    ...["Juno: one\n\nCheers", "Milo: three"],
    ...["Ada: five", "Juno: five", "Milo: five"], // In the order of the members.
  ]);
});

test.each([
  { way: "through the relay", faults: { pace: 0 } },
  { way: "without the relay", faults: WITHOUT_RELAY },
])("bots hand over by mention and ask for permission $way", async ({ way, faults }) => {
  await app.setFaults(faults);
  const group = await openGroup(`Relay ${way}`, { defaultResponder: { kind: "mentions" } });
  await sendMessage(page, "@Juno pass to Milo: say: pong");
  await expectAnswers(group, ["Juno: @Milo say: pong", "Milo: pong"]);

  await callApi(page, "PATCH", `/api/bots/${idOf("Juno")}`, { approvalRules: { edit: "allow" } });
  await sendMessage(page, "@Juno write `plan.md`: Buy tea\npass to Milo: read `plan.md`");
  await expect.poll(async () => (await transcript(group)).at(-1), WAIT).toMatch(/^Milo: .*Buy tea/s);
  await sendMessage(page, `@Ada run \`echo ${"The answer is ".repeat(30)}$((6 * 7))\``);
  const { width, height } = page.viewportSize() ?? { width: 0, height: 0 };
  await page.setViewportSize({ width: 683, height: 312 }); // a small laptop at 200 % zoom
  const allow = page.getByRole("button", { name: "Allow once" });
  const scrollToEnd = (button: Element) => {
    button.scrollIntoView();
    return button.getBoundingClientRect().bottom;
  };
  await expect.poll(() => allow.evaluate(scrollToEnd)).toBeLessThan(312);
  await page.setViewportSize({ width, height });
  await allow.click();
  await log().getByText("42").last().waitFor();

  const passes = "pass to Milo: pass to Juno: ".repeat(5);
  await sendMessage(page, `@Juno ${passes}say: end`);
  await expect.poll(async () => answersOf(await transcript(group)).length, WAIT).toBe(6 + 7 + 1);
  expect((await transcript(group)).at(-1)).toMatch(
    /^Milo: ⚠ Milo did not answer, because the bots have handed over 6 times/,
  );
  // Hide the tool calls and the reasoning, which separate the responses.
  await callApi(page, "PATCH", "/api/config", { features: { showToolCalls: false } });
  await page.reload();
  await page.getByRole("button", { name: "6 messages with 2 bots" }).waitFor();
  await callApi(page, "PATCH", "/api/config", { features: { showToolCalls: true } });
  await page.reload();
});

test.each([
  { way: "through the relay", faults: { pace: 0 } },
  { way: "without the relay", faults: WITHOUT_RELAY },
])("Stop ends the speaker's command, and what waits returns to the message box, $way", async ({ way, faults }) => {
  await app.setFaults(faults);
  const group = await openGroup(`Stop ${way}`);
  for (const { id } of bots) await callApi(page, "PATCH", `/api/bots/${id}`, { approvalRules: { run: "allow" } });
  await sendMessage(page, "run `sleep 300`");
  await log().getByText("sleep 300").nth(1).waitFor();
  await sendMessage(page, "say: later");
  await messageText(page, "say: later").waitFor();
  await page.getByRole("button", { name: "Stop this turn" }).last().click();
  await expect.poll(async () => (await callGroupApi("GET", `/${group.id}`)).group.working, WAIT).toBe(false);
  const box = page.getByRole("textbox", { name: `Message Stop ${way}` });
  await expect.poll(() => box.inputValue(), WAIT).toBe("say: later");
  expect(await transcript(group)).not.toContain("You: say: later");
  await box.fill("");
  await sendMessage(page, "@Ada say: free");
  await messageText(page, "free").waitFor();
  const speakers = new Set(answersOf(await transcript(group)).map((text) => text.split(":")[0]));
  expect(speakers).not.toContain("Milo");
});

test.each([
  { way: "through the relay", faults: {} },
  { way: "without the relay", faults: WITHOUT_RELAY },
])(
  "a round outlives its speaker, and a newer message ends it after the current turn, $way",
  async ({ way, faults }) => {
    const group = await openGroup(`Interruptions ${way}`);
    /** Makes the first member speak, slowly enough for `interrupt` to run in the middle of its reply. */
    async function whileSaying(text: string, interrupt: () => Promise<unknown>): Promise<void> {
      await app.setFaults({ ...faults, pace: 100 });
      await sendMessage(page, `say: ${text}`);
      await log()
        .getByText(new RegExp(`^${text.slice(0, 3)}`))
        .waitFor();
      await app.setFaults({ ...faults, pace: 4000 });
      await interrupt();
      await app.setFaults({ ...faults, pace: 0 });
    }
    const upwards = LONG_TEXT;
    // Send the message through the API, because the composer does not wait until it has arrived.
    const newer = { text: "@Ada say: nine" };
    await whileSaying(upwards, () => callGroupApi("POST", `/${group.id}/messages`, newer));
    const lost = "Milo: ⚠ Milo did not answer, because a newer message came first. Ask again if you still need it.";
    await expectAnswers(group, [`Juno: ${upwards}`, lost, "Ada: nine"]);

    const { bot: guest } = await callApi(page, "POST", "/api/bots", { name: `Guest ${way}` });
    await callGroupApi("PATCH", `/${group.id}`, { memberIds: [guest.id, idOf("Milo")] });
    const downwards = LONG_TEXT.split(" ").reverse().join(" ");
    await whileSaying(downwards, () => callApi(page, "DELETE", `/api/bots/${guest.id}`));
    // The replies of earlier members are kept.
    await expectAnswers(group, [`Juno: ${upwards}`, lost, "Ada: nine", `Milo: ${downwards}`]);
  },
);

test("a failing bot leaves its error and the next one answers; one without a computer continues on a new one", async () => {
  await app.setFaults(WITHOUT_RELAY);
  const group = await openGroup("Failures");
  await sendMessage(page, '@Juno @Milo fail with "Out of tea"');
  await expect.poll(async () => answersOf(await transcript(group)).length, WAIT).toBe(2);
  await expect.poll(async () => (await transcript(group)).at(-1), WAIT).toContain("Out of tea");

  const { messages = [] } = (await callGroupApi("GET", `/${group.id}`)).group;
  const seat = messages.find(({ from }) => from?.name === "Juno")?.from?.threadId ?? "";
  await page.evaluate(([bot, id]) => window.orvaneSdk?.session(bot ?? "", id ?? "").stop(), [idOf("Juno"), seat]);
  await page.route(
    (url) => url.pathname.endsWith(`/${seat}/start`),
    (route) => route.fulfill({ json: { stage: "failed", retriable: false } }),
  );
  await sendMessage(page, "@Juno what did I miss?");
  await log().getByText("This is what I had missed").waitFor();
  await expect.poll(async () => (await transcript(group)).at(-1), WAIT).toContain("Juno Milo fail with");
});

test.each([1, 2])("a hand-over whose answer is lost is answered once (%i lost)", async (lost) => {
  const group = await openGroup(`Lost ${lost}`, { defaultResponder: { kind: "member", botId: idOf("Juno") } });
  let losses = 0;
  const loseResponse = async (route: Route) => {
    losses += 1;
    if (losses > lost) return route.continue();
    await route.fetch();
    return route.abort();
  };
  await page.route(/room-runs\/.*\/messages/, loseResponse);
  await sendMessage(page, "say: once");
  await messageText(page, "once").waitFor();
  await expect.poll(() => losses).toBe(2);
  await page.unroute(/room-runs\/.*\/messages/, loseResponse);
  await sendMessage(page, "say: after");
  const confirmedAnswers = async () =>
    answersOf(await transcript(group)).filter((text) => !text.includes("did not confirm"));
  await expect.poll(confirmedAnswers, WAIT).toEqual(["Juno: once", "Juno: after"]);
});

test("a round goes on if the relay becomes unavailable in the middle of it", async () => {
  const group = await openGroup("Outage");
  await app.setFaults({ pace: 50 });
  await sendMessage(page, `say: ${LONG_TEXT}`);
  await log()
    .getByText(/^one two/)
    .first()
    .waitFor();
  await app.setFaults({ ...WITHOUT_RELAY, pace: 40 });
  await expectAnswers(group, [`Juno: ${LONG_TEXT}`, `Milo: ${LONG_TEXT}`, `Ada: ${LONG_TEXT}`]);
  await sendMessage(page, "@Ada say: locally");
  await messageText(page, "locally").waitFor();
});

test.each([
  { way: "through the relay", faults: {} },
  { way: "without the relay", faults: WITHOUT_RELAY },
])("a round whose page is closed in the middle goes on, once and in order, $way", async ({ way, faults }) => {
  const group = await openGroup(`Away ${way}`);
  await app.setFaults({ ...faults, pace: 50 });
  await sendMessage(page, `say: ${LONG_TEXT}`);
  await log()
    .getByText(/^one two/)
    .first()
    .waitFor();
  await page.goto("about:blank");
  await app.setFaults({ ...faults, pace: 0 });
  await page.goto(app.address);
  await expectAnswers(group, [`Juno: ${LONG_TEXT}`, `Milo: ${LONG_TEXT}`, `Ada: ${LONG_TEXT}`]);
  await groupRow(`Away ${way}`).click();
  await expect.poll(() => messageText(page, LONG_TEXT).count(), WAIT).toBe(3);
});

test("an attached file reaches the computer of each bot that answers, even if the page is reloaded in between", async () => {
  const group = await openGroup("Files");
  const attach = async (name: string, text: string) => {
    await page.locator('input[type="file"]').setInputFiles({ name, mimeType: "text/plain", buffer: Buffer.from(text) });
    await page.getByText(name).first().waitFor();
  };
  await attach("list.txt", "milk");
  await app.setFaults({ pace: 50 });
  await sendMessage(page, `@Juno @Milo find \`*.txt\`\nsay: ${LONG_TEXT}`);
  await log()
    .getByText(/^one two/)
    .waitFor();
  await page.reload();
  await app.setFaults({ pace: 0 });
  const found = async () => answersOf(await transcript(group)).filter((text) => text.includes("list.txt"));
  await expect.poll(found, WAIT).toHaveLength(2);
  expect((await found()).join()).not.toContain("could not answer");
  await sendMessage(page, "@Ada what did I miss?"); // The page ran the previous round, and the relay runs this one.
  await log().getByText("find").last().waitFor();
  await expect.poll(async () => (await transcript(group)).at(-1), WAIT).toContain("Milo:");

  // Juno edits the attached file. Ada must get the edited version, and Milo, to whom she hands over in turn.
  await callApi(page, "PATCH", `/api/bots/${idOf("Juno")}`, { approvalRules: { edit: "allow" } });
  await attach("tea.txt", "green");
  await sendMessage(page, '@Juno replace "green" with "black" in `tea.txt`\npass to Ada: pass to Milo: read `tea.txt`');
  await expect.poll(async () => (await transcript(group)).at(-1), WAIT).toMatch(/^Milo: .*black/s);
});

test("a link to localhost opens the page that the bot serves, or else the one that another bot serves", async () => {
  for (const { id } of bots) await callApi(page, "PATCH", `/api/bots/${id}`, { approvalRules: { run: "allow" } });
  await openGroup("Site", { defaultResponder: { kind: "mentions" } });
  await sendMessage(page, "@Juno serve `.` on port 3004\nsay: It is at http://localhost:3004/a");
  const openedHost = async (address: string) => {
    const link = page.getByRole("link", { name: address });
    const [served] = await Promise.all([app.context.waitForEvent("page"), link.click()]);
    await served.waitForURL(/^http:\/\/p3004-/);
    await served.close();
    return new URL(served.url()).host;
  };
  const host = await openedHost("http://localhost:3004/a");
  await sendMessage(page, "@Ada say: Juno's page is at http://localhost:3004/b");
  expect(await openedHost("http://localhost:3004/b")).toBe(host);
});

test("a group's messages can be pinned, replied to, found and exported", async () => {
  const group = await openGroup("Workbench");
  await sendMessage(page, "@Juno say: pinned words");
  await messageText(page, "pinned words").waitFor();
  await expect.poll(async () => (await callGroupApi("GET", `/${group.id}`)).group.working, WAIT).toBe(false);
  await openActions(messageText(page, "pinned words"));
  await page.getByRole("button", { name: "Pin message" }).last().click();
  await page.getByTitle("Jump to the pinned message").getByText("pinned words").waitFor();
  await page.getByRole("button", { name: "Reply to message" }).last().click();
  await sendMessage(page, "@Ada say: quoted");
  await messageText(page, "quoted").waitFor();
  await page.keyboard.press("Control+f");
  await page.getByRole("searchbox", { name: "Find in conversation" }).fill("pinned");
  await page
    .getByRole("search")
    .getByText(/^\d+ of \d+$/)
    .waitFor();
  await page.keyboard.press("Escape");

  await page.getByRole("button", { name: "Export conversation" }).click();
  const [file] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("menuitem", { name: "Download as .md" }).click(),
  ]);
  const exported = readFileSync(await file.path(), "utf8");
  expect(exported).toMatch(/^# Group: Workbench\n.*\*\*User\*\*.*@Juno say: pinned words.*\*\*Juno\*\*.*pinned words/s);
});

test("a group's members can change, and it keeps at least one thread", async () => {
  const group = await openGroup("Crew");
  await page.getByRole("button", { name: /Manage members/ }).click();
  await page.getByRole("dialog").getByRole("checkbox", { name: "Juno" }).click();
  await page.getByRole("button", { name: "Save · 2 bots" }).click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await sendMessage(page, "@everyone say: without Juno");
  await expect
    .poll(async () => (await transcript(group)).slice(-2), WAIT)
    .toEqual(["Milo: without Juno", "Ada: without Juno"]);

  const { group: withThread } = await callGroupApi("POST", `/${group.id}/tasks`);
  expect(withThread).toMatchObject({ messages: [], tasks: [{ title: "" }, {}] });
  await callGroupApi("PATCH", `/${group.id}/tasks/${withThread.threadId}`, { title: "Second" });
  await page.getByRole("button", { name: "Second" }).first().waitFor();
  expect((await callGroupApi("DELETE", `/${group.id}/tasks/${withThread.threadId}`)).group.tasks).toHaveLength(1);
  expect((await callGroupApi("DELETE", `/${group.id}/tasks/${group.threadId}`)).status).toBe(409);
});

test("seats never appear among a bot's threads, and are deleted with the group", async () => {
  const group = await openGroup("Seats");
  await sendMessage(page, "say: hello");
  await expectAnswers(group, ["Juno: hello", "Milo: hello", "Ada: hello"]);
  const { bots: listed } = await callApi(page, "GET", "/api/bots");
  expect(listed.flatMap(({ tasks }) => tasks.map(({ title }) => title)).join()).not.toContain("Room:");
  const readSeats = () =>
    page.evaluate(async (id) => {
      const sessions = await window.orvaneSdk?.project(id).sessions.list();
      return JSON.stringify(sessions).split("Room: Seats").length - 1;
    }, idOf("Ada"));
  expect(await readSeats()).toBe(1);
  await callGroupApi("DELETE", `/${group.id}`);
  await groupRow("Seats").waitFor({ state: "detached" });
  await expect.poll(readSeats, WAIT).toBe(0);
});

test("another device shows the group and new answers, and a thread that one deletes does not come back from the other", async () => {
  const group = await openGroup("Elsewhere", { defaultResponder: { kind: "member", botId: idOf("Ada") } });
  await sendMessage(page, "say: from here");
  await messageText(page, "from here").waitFor();
  const { group: second } = await callGroupApi("POST", `/${group.id}/tasks`);
  const device = await app.browser.newContext();
  const other = await app.signIn(device);
  const tasksOn = async (where: Page) => {
    await callApi(where, "POST", "/api/sync/pull");
    return (await callGroupApi("GET", `/${group.id}`, undefined, where)).group?.tasks?.length;
  };
  await expect.poll(() => tasksOn(other), WAIT).toBe(2);
  await callGroupApi("POST", `/${group.id}/tasks/${group.threadId}`, {}, other);
  await expect.poll(() => transcript(group, other), WAIT).toEqual(["You: say: from here", "Ada: from here"]);
  await callGroupApi("DELETE", `/${group.id}/tasks/${second.threadId}`, undefined, other);
  await expect.poll(() => tasksOn(page), WAIT).toBe(1);
  await sendMessage(page, "@Milo say: later");
  await messageText(page, "later").waitFor();
  const newestOn = async (where: Page) => {
    await callApi(where, "POST", "/api/sync/pull");
    return (await transcript(group, where)).at(-1);
  };
  await expect.poll(() => newestOn(other), WAIT).toBe("Milo: later");
  await callGroupApi("PATCH", `/${group.id}`, { name: "Renamed" });
  await expect.poll(() => tasksOn(other), WAIT).toBe(1);

  // The page runs this turn itself, and the turn does not end before the question is answered.
  await app.setFaults(WITHOUT_RELAY);
  await sendMessage(page, '@Milo ask me "Tea or coffee?"');
  await expect.poll(() => newestOn(other), WAIT).toContain("You: @Milo ask me");
  await callGroupApi("DELETE", `/${group.id}`);
  await device.close();
});

test("on a phone, the pills, the menu and the press-and-hold sheet work by touch", async () => {
  const device = await app.browser.newContext({ viewport: { width: 390, height: 800 }, hasTouch: true });
  const openOnDesktop = async () => {
    const opened = await openGroup("Pocket");
    await sendMessage(page, "@Ada say: hold me");
    await messageText(page, "hold me").waitFor();
    return opened;
  };
  const [phone, group] = await Promise.all([app.signIn(device), openOnDesktop()]); // In parallel, to save time.
  await expect
    .poll(async () => {
      await callApi(phone, "POST", "/api/sync/pull");
      return (await callGroupApi("GET", `/${group.id}`, undefined, phone)).status;
    }, WAIT)
    .toBe(200);
  await phone
    .getByRole("button", { name: /Pocket/ })
    .first()
    .tap();
  await phone
    .getByTestId("phone-group-bar")
    .getByRole("button", { name: /^Thread/ })
    .tap();
  await phone.getByRole("button", { name: "Rename this thread" }).tap();
  await phone.getByRole("textbox", { name: "Rename thread" }).fill("Holding");
  await phone.getByRole("button", { name: "Save name" }).tap();
  await phone.getByRole("button", { name: /Thread: Holding/ }).waitFor();
  await phone.getByRole("button", { name: /^Default responder/ }).tap();
  await phone.getByRole("button", { name: /Lead: Milo/ }).tap();
  await phone.getByRole("button", { name: /Default responder: Lead: Milo/ }).waitFor();
  await expectAccessible(phone);
  await messageText(phone, "hold me").dispatchEvent("contextmenu");
  await phone.getByRole("button", { name: "Pin message" }).tap();
  await phone.getByTitle("Jump to the pinned message").waitFor();
  await phone.getByTestId("phone-group-menu").tap();
  await phone.getByRole("button", { name: "Delete group chat" }).tap();
  await phone.getByTestId("phone-delete-room-confirm").getByRole("button", { name: "Delete group chat" }).tap();
  await phone
    .getByRole("button", { name: /Pocket/ })
    .first()
    .waitFor({ state: "detached" });
  await device.close();
});

/** Expands the toolbar of a message. */
async function openActions(message: Locator): Promise<void> {
  await message.hover();
  await message.locator("xpath=ancestor::article").getByRole("button", { name: "Message actions" }).hover();
}
