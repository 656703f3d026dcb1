import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { openBotSettings } from "./bot-settings";
import { callApi } from "./conversation";
import { signInInvited } from "./invited-person";
import { phoneScreen } from "./phone";
import { installPhoneApp, sentNotifications } from "./phone-app";
import { restingBox } from "./resting-box";

const WAIT = { interval: 200 };

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  await app.setFaults({ pace: 0 });
  page = await app.signIn();
});
afterAll(() => app?.stop());

const roomsList = (at = page) => at.getByRole("region", { name: "Rooms" });
const messages = (at: Page | Locator = page) => at.getByRole("list", { name: "Messages" }).getByRole("listitem");
const composer = (at: Page | Locator = page) => at.getByRole("combobox", { name: /^Message #/ });

async function openRoom(name: string, at = page) {
  await roomsList(at)
    .getByRole("button", { name: new RegExp(`${name}\\b`) })
    .click();
  await at.getByRole("main").getByRole("heading", { level: 1, name }).waitFor();
}

async function sendMessage(text: string, field = composer()) {
  await field.fill(text);
  await field.press("Enter");
  await expect.poll(() => field.inputValue(), WAIT).toBe("");
}

/** Creates a room that belongs to Juno, without other bots. Returns its path in the rooms API. */
async function createPlainRoom(name: string): Promise<string> {
  const { bots } = await callApi(page, "GET", "/api/bots");
  const juno = bots.find((bot) => bot.name === "Juno")?.id;
  await callApi(page, "POST", "/api/cloud-rooms/features", { botIds: [juno] });
  const response = await callApi(page, "POST", `/api/cloud-rooms/${juno}`, { name, mode: "room" });
  const { room } = response as unknown as { room: { room_id: string } };
  await page.reload();
  await roomsList().waitFor();
  return `/api/cloud-rooms/${juno}/${room.room_id}`;
}

/** Signs the first user in on a phone that receives notifications. */
async function signInOnPhone(): Promise<Page> {
  const device = await app.browser.newContext({
    viewport: { width: 390, height: 780 },
    hasTouch: true,
    isMobile: true,
  });
  await installPhoneApp(device);
  const responses: string[] = [];
  device.on("response", (response) => responses.push(new URL(response.url()).pathname));
  const phone = await app.signIn(device);
  await expect.poll(() => responses.some((path) => path.endsWith("/push/devices")), WAIT).toBe(true);
  return phone;
}

test("a new user switches Rooms on, creates a room with a bot that lacks it, and talks with both bots", async () => {
  const features = await openBotSettings(page, "Experimental");
  await features.getByRole("switch", { name: "Rooms" }).click();
  await page.getByRole("button", { name: "Close settings" }).click();
  await roomsList().getByRole("button", { name: "Add rooms" }).last().waitFor();
  await page.getByRole("button", { name: "New or share" }).click();
  await page.getByRole("menuitem", { name: "New room" }).click();
  const dialog = page.getByRole("dialog", { name: "Create room" });
  const name = dialog.getByLabel("Name");
  await name.fill("Launch Plan!");
  expect(await name.inputValue()).toBe("launch-plan");
  for (const key of ["ArrowLeft", "Q", "Backspace"]) await name.press(key); // "Backspace" deletes the "q" only if the caret is behind it.
  expect(await name.inputValue()).toBe("launch-plan");
  await name.fill("");
  const keyboard = await app.context.newCDPSession(page);
  for (const text of ["L", "La", "Launch Plan"]) {
    await keyboard.send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await name.press("Tab");
  expect(await name.inputValue()).toBe("launch-plan");
  await dialog.getByRole("checkbox", { name: "Milo" }).click();
  await expectAccessible(page);
  await dialog.getByRole("button", { name: "Create room" }).click();
  await dialog.getByText("Rooms is off for Milo.").waitFor();
  await dialog.getByRole("button", { name: "Turn on Rooms and create" }).click();

  await composer().waitFor();
  const queued = page.getByText("Juno is answering… then Milo").waitFor();
  await sendMessage("@everyone think for 3 seconds");
  await queued;
  await expectAccessible(page);
  await expect.poll(() => page.locator("main [data-seq]").count(), WAIT).toBe(3);
  await page.getByText("is answering").waitFor({ state: "detached" });

  await composer().pressSequentially("Ask @mi");
  await composer().press("Tab");
  expect(await composer().inputValue()).toMatch(/^Ask @\w{8} $/);
  await composer().press("Control+z");
  expect(await composer().inputValue()).toBe("Ask @mi");
  await composer().press("Control+a");
  await sendMessage("say: done");
  await messages()
    .filter({ hasText: /^Junodone$/ })
    .waitFor();

  await sendMessage("say: It is at http://localhost:3000/a");
  const link = messages()
    .filter({ hasText: /^JunoIt is at/ })
    .getByRole("link");
  const [served] = await Promise.all([app.context.waitForEvent("page"), link.click()]);
  await served.waitForURL(/^http:\/\/p3000-/); // the page that the bot serves, not one of the user's own computer
  await served.close();

  const question = messages().filter({ hasText: /^say: done/ });
  await question.hover();
  await question.getByRole("button", { name: "Reply in thread" }).click();
  const thread = page.getByRole("complementary", { name: "Thread" });
  await page.keyboard.type("say: in here\n"); // The thread's message box has the focus at once.
  await messages(thread).filter({ hasText: "Junoin here" }).waitFor();
  await expectAccessible(page);
  await thread.getByRole("button", { name: "Close thread" }).click();
  await question.getByRole("button", { name: "2 replies" }).waitFor();

  // Milo answers the message and then leaves. No notice may claim that the message did not reach Milo.
  await sendMessage("@milo say: bye");
  await messages()
    .filter({ hasText: /^Milobye$/ })
    .waitFor();
  await page.getByRole("button", { name: "View 3 members" }).click();
  const members = page.getByRole("complementary", { name: "Members" });
  await members.getByRole("button", { name: "Remove Milo" }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Remove" }).click();
  await page.getByRole("button", { name: "View 2 members" }).waitFor();
  expect(await page.getByText("Not in this room").count()).toBe(0);
  await members.getByRole("button", { name: "Close members" }).click();

  await app.setFaults({ refuse: { "/v1/projects": 500 } });
  await composer().fill("not lost");
  await composer().press("Enter");
  await page.getByRole("alert").waitFor();
  expect(await composer().inputValue()).toBe("not lost");
  await app.setFaults({ pace: 0 });
});

test("a room's name, topic, pin, mode, instructions and members hold after a reload", async () => {
  await createPlainRoom("settings");
  await openRoom("settings");
  const chooseRoomOption = async (item: string) => {
    await page.getByRole("button", { name: "Room options" }).click();
    await page.getByRole("menuitem", { name: item }).click();
  };
  await chooseRoomOption("Edit topic");
  await page.getByRole("textbox", { name: "Topic" }).fill("All about it");
  await page.getByRole("textbox", { name: "Topic" }).press("Enter");
  await roomsList().getByText("All about it").waitFor();
  await chooseRoomOption("Rename room");
  await page.getByRole("textbox", { name: "Room name" }).fill("Our Room");
  await page.getByRole("textbox", { name: "Room name" }).press("Enter");
  await roomsList().getByText("our-room").waitFor();
  await chooseRoomOption("Pin room");

  await page.getByRole("button", { name: /View \d members?/ }).click();
  const members = page.getByRole("complementary", { name: "Members" });
  await members.getByRole("switch", { name: "Group chat" }).click();
  await members.getByRole("textbox", { name: "Group instructions" }).fill("Be brief");
  await members.getByRole("button", { name: "Save" }).click();
  await members.getByRole("button", { name: "Save" }).waitFor({ state: "detached" });
  await members.getByRole("button", { name: "Add a bot" }).click();
  await members.getByRole("button", { name: "Juno" }).click();
  await members.getByText("Plain messages go to Juno").waitFor();
  await members.getByRole("button", { name: "Rename Juno" }).click();
  await members.getByRole("textbox", { name: "Name in this room" }).fill("Captain");
  await members.getByRole("textbox", { name: "Name in this room" }).press("Enter");
  await members.getByText("Plain messages go to Captain").waitFor();
  await expectAccessible(page);

  await page.reload();
  await roomsList().getByText("Pinned").waitFor();
  await openRoom("our-room");
  await page.getByRole("button", { name: "Be brief" }).click();
  await members.getByText("Plain messages go to Captain").waitFor();

  await chooseRoomOption("Archive room");
  await page.getByRole("alertdialog").getByRole("button", { name: "Archive room" }).click();
  await roomsList().getByRole("button", { name: "Archived rooms (1)" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Unarchive" }).click();
  await page.getByText("No archived rooms").waitFor();
  await page.keyboard.press("Escape");
  await roomsList().getByText("our-room").waitFor();
});

test("a second person finds the room with its unread messages, answers, leaves and joins again", async () => {
  const path = await createPlainRoom("team");
  const mara = await signInInvited(app, page, "mara@example.com");
  await openRoom("team");
  await page.getByRole("button", { name: /View \d members?/ }).click();
  const members = page.getByRole("complementary", { name: "Members" });
  await callApi(page, "POST", `${path}/messages`, { text: "before her time" });
  await members.getByRole("button", { name: "Add a person" }).click();
  await members.getByRole("button", { name: /mara/ }).click();
  await members.getByText("2 members").waitFor();
  await mara.reload();
  await openRoom("team", mara);
  await mara.getByText("before her time").waitFor();
  await mara.locator("[data-sidebar-bot-row]").first().click();
  await sendMessage("Welcome @mara@example.com");
  await sendMessage("Second line");

  await mara.reload();
  await roomsList(mara).getByText("2 unread").first().waitFor();
  await openRoom("team", mara);
  const marker = mara.locator("[data-new-marker]");
  await marker.waitFor();
  await marker.locator("xpath=following-sibling::li[1]").getByText("Welcome @mara").waitFor();
  await expect.poll(() => roomsList(mara).getByText("2 unread").count(), WAIT).toBe(0);
  const phone = await signInOnPhone();
  await sendMessage("Thank you", composer(mara));
  await messages().filter({ hasText: "Thank you" }).waitFor();
  await expect.poll(() => sentNotifications(app.outbox), WAIT).toHaveLength(1);
  const [notification] = await sentNotifications(app.outbox);
  expect(notification?.title).toMatch(/^mara.* in #team$/);
  await phone.evaluate((detail) => window.phone.emit("PushNotifications", "pushNotificationActionPerformed", detail), {
    notification,
  });
  await phoneScreen(phone).getByText("Thank you").waitFor();
  await phoneScreen(phone).getByText("before her time").tap();
  // The sticky label of the day must not cover the first message's actions.
  await phoneScreen(phone).getByRole("button", { name: "Reply in thread" }).first().tap();
  await phone.getByRole("complementary", { name: "Thread" }).waitFor();
  await phone.context().close();

  await mara.getByRole("button", { name: "View 2 members" }).click();
  const own = mara.getByRole("complementary", { name: "Members" }).getByRole("listitem").filter({ hasText: "(you)" });
  await own.hover();
  await own.getByRole("button", { name: "Leave" }).click();
  await mara.getByRole("alertdialog").getByRole("button", { name: "Leave" }).click();
  await composer(mara).waitFor({ state: "detached" });
  await roomsList(mara).getByText("team").waitFor({ state: "detached" });
  await roomsList(mara).getByRole("button", { name: "Add rooms" }).last().click();
  const dialog = mara.getByRole("dialog", { name: "Rooms" });
  await dialog.getByLabel("Rooms of").selectOption("Juno");
  await dialog.getByRole("listitem").filter({ hasText: "team" }).getByRole("button", { name: "Join" }).click();
  await composer(mara).waitFor();
  await mara.context().close();
});

test("a message whose answer is lost after its room was left is reported, and sending it again posts it once", async () => {
  const path = await createPlainRoom("storm");
  await openRoom("storm");
  const posts = "**/v1/projects/*/rooms/*/messages";
  let loseAnswer = () => {};
  const isLeft = new Promise<void>((resolve) => {
    loseAnswer = resolve;
  });
  await page.route(posts, async (route) => {
    if (route.request().method() !== "POST") return route.continue();
    await route.fetch();
    await isLeft;
    await route.abort();
  });
  await composer().fill("Is anybody there?");
  await composer().press("Enter");
  await page.getByRole("button", { name: "Tools" }).hover();
  await page.getByRole("menuitem", { name: "Today" }).click();
  await composer().waitFor({ state: "detached" });
  loseAnswer();
  const notice = page.getByRole("alert").filter({ hasText: "#storm · Could not send the message" });
  await notice.getByRole("button", { name: "Close" }).click();
  await page.unroute(posts);

  await page.getByRole("button", { name: "Back", exact: true }).click();
  await openRoom("storm");
  expect(await composer().inputValue()).toBe("Is anybody there?");
  const textBeforeCaret = (field: HTMLTextAreaElement) => field.value.slice(0, field.selectionStart);
  expect(await composer().evaluate(textBeforeCaret)).toBe("Is anybody there?");
  await composer().press("End"); // Enter is ignored directly after the dialog has opened.
  await composer().press("Enter");
  await expect.poll(() => composer().inputValue(), WAIT).toBe("");
  const response = await callApi(page, "GET", `${path}/messages`);
  expect((response as unknown as { messages: object[] }).messages).toHaveLength(1);
});

test("a room of 1,000 messages pages back to its start without a gap, and search steps through its hits", async () => {
  const path = await createPlainRoom("long");
  await page.evaluate(async (path) => {
    for (let start = 1; start <= 1000; start += 50) {
      const posts = Array.from({ length: 50 }, (_, index) => {
        const body = JSON.stringify({ text: `Message ${start + index}${start + index === 950 ? " needle" : ""}` });
        return fetch(`${path}/messages`, { method: "POST", body });
      });
      await Promise.all(posts);
    }
  }, path);
  await openRoom("long");
  const renderedSequences = () =>
    page.locator("main [data-seq]").evaluateAll((rows) => rows.map((row) => Number(row.getAttribute("data-seq"))));
  await expect.poll(async () => (await renderedSequences()).length, WAIT).toBe(200);
  for (let loaded = 200; loaded < 1000; loaded += 200) {
    const first = page.locator("main [data-seq]").first();
    const seq = await first.getAttribute("data-seq");
    const older = page.getByRole("button", { name: "Load older messages" });
    await older.scrollIntoViewIfNeeded();
    const { y: top } = await restingBox(first);
    await older.click();
    await expect.poll(async () => (await renderedSequences()).length, WAIT).toBe(loaded + 200);
    const distance = async () => Math.abs((await restingBox(page.locator(`main [data-seq="${seq}"]`))).y - top);
    // Allow a small shift, because the "older messages" control or a date separator may appear or disappear.
    await expect.poll(distance).toBeLessThan(40);
  }
  expect(await renderedSequences()).toEqual(Array.from({ length: 1000 }, (_, index) => index + 1));

  await page.getByRole("button", { name: "Search in this room" }).click();
  const field = page.getByRole("searchbox", { name: "Search in this room" });
  await field.fill("NEEDLE");
  await page.getByText("1 of 1").waitFor();
  await expect.poll(() => page.getByText(/^Message 950 needle$/).isVisible(), WAIT).toBe(true);
  await field.fill("message 99");
  await page.getByText("11 of 11").waitFor();
  await field.press("Enter");
  await page.getByText("10 of 11").waitFor();

  const sidebarSearch = page.getByRole("searchbox", { name: "Search bots and messages" });
  await sidebarSearch.fill("950 needle");
  await page.getByText("Messages in rooms are not searched here. Open a room to search it.").waitFor();
  await sidebarSearch.fill("");
});

test("in a narrow window the panels cover the room, Back leads to the list, and a reopened room can be typed in", async () => {
  await page.setViewportSize({ width: 390, height: 780 });
  await page.reload();
  await openRoom("launch-plan");
  await expectAccessible(page);
  await page.getByRole("button", { name: /View \d members/ }).click();
  const members = page.getByRole("complementary", { name: "Members" });
  expect(await restingBox(members)).toMatchObject({ x: 0, y: 0, width: 390 });
  await members.getByRole("button", { name: "Back to the room" }).click();
  const shortMessage = messages().filter({ hasText: /^Milobye$/ });
  await shortMessage.hover();
  const replyButton = shortMessage.getByRole("button", { name: "Reply in thread" });
  expect((await restingBox(replyButton)).x).toBeGreaterThanOrEqual(0);
  await page.getByRole("button", { name: "2 replies" }).click();
  const thread = page.getByRole("complementary", { name: "Thread" });
  await thread.getByText("say: in here").waitFor();
  await page.goBack();
  await thread.waitFor({ state: "detached" });
  await composer().fill(""); // a message box with a draft is not focused
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await roomsList().waitFor();
  await openRoom("launch-plan");
  await expect.poll(() => composer().evaluate((field) => field === document.activeElement), WAIT).toBe(true);
});
