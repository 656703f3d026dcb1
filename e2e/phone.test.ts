import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { botSettingsPanel } from "./bot-settings";
import { computerPanel, shellScreen, typeInShell } from "./computer-panel";
import { callApi, messageText, sendMessage, waitUntilIdle } from "./conversation";
import { goBack, openPhoneChat, phoneScreen, phoneTab } from "./phone";
import { installPhoneApp, openKeyboard, pressBackButton, sentNotifications } from "./phone-app";
import { restingBox } from "./resting-box";
import { drag, dragFrom, longPress, touch } from "./touch";

const PHONE = { viewport: { width: 390, height: 780 }, hasTouch: true, isMobile: true };
const WAIT = { interval: 200 };

let app: RunningApp;
let phone: Page;
/** A page on another device of the same user, with the desktop layout. */
let desktop: Page;
beforeAll(async () => {
  app = await startApp();
  phone = await app.signIn(await app.browser.newContext(PHONE));
});
beforeAll(async () => {
  desktop = await app.signIn();
});
beforeAll(async () => {
  const { bots } = await callApi(phone, "GET", "/api/bots");
  for (const title of ["Plans", "Letters", "Recipes"]) {
    const { bot } = await callApi(phone, "POST", `/api/bots/${idOf(bots, "Juno")}/tasks`);
    await callApi(phone, "PATCH", `/api/bots/${bot.id}/tasks/${bot.threadId}`, { title });
  }
});
afterAll(() => app?.stop());
beforeEach(async () => {
  await phone.reload();
  await waitForHome();
});

const idOf = (bots: readonly { id: string; name: string }[], name: string) =>
  bots.find((bot) => bot.name === name)?.id ?? "";
const screen = (page = phone) => phoneScreen(page);
const button = (name: string | RegExp, page = phone) => screen(page).getByRole("button", { name, exact: true });
const row = (name: string) =>
  screen()
    .getByRole("listitem")
    .filter({ has: phone.getByRole("button", { name, exact: true }) });
const bottomSheet = (name?: string, page = phone) => page.getByRole("dialog", { name });
const chooseInSheet = (name: string | RegExp, page = phone) =>
  bottomSheet(undefined, page).getByRole("button", { name }).tap();
/** Whether the middle of the field is in the top `visibleHeight` pixels of the window, and nothing covers it. */
const isInView = (field: Locator, visibleHeight: number) =>
  field.evaluate((own, limit) => {
    const { x, y, height } = own.getBoundingClientRect();
    const middle = y + height / 2;
    return middle < limit && own.contains(document.elementFromPoint(x + 9, middle));
  }, visibleHeight);
const waitForHome = (page = phone) => phoneTab(page, "Bots").waitFor();
const waitForThreads = (page = phone) => screen(page).getByRole("region", { name: "Threads" }).waitFor();
const waitForChat = (page = phone) =>
  screen(page)
    .getByRole("textbox", { name: /^Message / })
    .waitFor();
const threadTitles = () => screen().getByRole("listitem").getByRole("button").allInnerTexts();

/** Waits for a value in the desktop page, after requesting the latest changes. */
function expectOnDesktop<Value>(read: () => Promise<Value>) {
  return expect.poll(async () => {
    await callApi(desktop, "POST", "/api/bots/refresh");
    return read();
  }, WAIT);
}
const botOnDesktop = async (name: string) =>
  (await callApi(desktop, "GET", "/api/bots")).bots.find((bot) => bot.name === name);

test("going back twice leads from a chat to the home screen, by button, browser and swipe, also after a reload", async () => {
  const swipeBack = () => drag(phone, { x: 4, y: 400 }, { x: 260 });
  const ways = [() => goBack(phone), () => phone.goBack(), swipeBack];
  await expectAccessible(phone);
  for (const back of ways) {
    await openPhoneChat(phone, "Juno");
    await back();
    await waitForThreads();
    await back();
    await waitForHome();
  }
  await openPhoneChat(phone, "Juno");
  await phone.reload();
  await waitForHome();
  for (const back of ways) {
    await openPhoneChat(phone, "Juno");
    await back();
    await waitForThreads();
    await back();
    await waitForHome();
  }
});

test("on the home screen, going back in the browser closes what is open, one after the other", async () => {
  const dialogs = phone.getByRole("dialog");
  await phoneTab(phone, "Settings").tap();
  await phone.getByRole("button", { name: "General" }).tap();
  await phone.goBack();
  await dialogs.getByRole("heading", { name: "Settings" }).waitFor();
  await phone.goBack();
  await dialogs.waitFor({ state: "detached" });
  await button("New").tap();
  await chooseInSheet(/^New Project/);
  await bottomSheet("New Project").waitFor();
  await phone.goBack();
  await dialogs.waitFor({ state: "detached" });
  await longPress(button("Juno"), bottomSheet("Juno"));
  await phone.goBack();
  await dialogs.waitFor({ state: "detached" });
  await waitForHome();
  await expect.poll(() => phone.evaluate(() => history.state.phoneDepth)).toBe(0); // The next step back leaves the app.
});

test("in a chat, Enter inserts a line break, and the whole rows of its menu work", async () => {
  await openPhoneChat(phone, "Milo");
  const field = screen().getByRole("textbox", { name: "Message Milo" });
  await field.pressSequentially("think for 5 seconds\nsay: two");
  expect(await field.inputValue()).toBe("think for 5 seconds\nsay: two");
  expect(await field.evaluate((element) => Number.parseFloat(getComputedStyle(element).fontSize))).toBe(16);
  await button("Send message").tap();
  await screen().getByRole("button", { name: "Stop this turn" }).first().waitFor();
  // The placeholder of the desktop layout does not fit here.
  expect(await field.getAttribute("placeholder")).toBe("Message Milo");
  await messageText(phone, "two").waitFor();
  await waitUntilIdle(phone);

  const openMenu = () => button("More").tap();
  await openMenu();
  await bottomSheet("Milo").getByText("Model", { exact: true }).tap();
  await phone.getByRole("dialog", { name: "Choose model" }).waitFor();
  await phone.goBack();
  await bottomSheet("Milo").getByText("Export conversation", { exact: true }).tap();
  await phone.getByRole("menu", { name: "Export options" }).waitFor();
  await phone.goBack();
  await bottomSheet("Milo").getByText("Usage", { exact: true }).tap();
  await botSettingsPanel(phone).waitFor();
});

test('without a connection, an error notice does not cover "Back"', async () => {
  await openPhoneChat(phone, "Juno");
  await goBack(phone);
  await phone.context().setOffline(true);
  try {
    await button("New thread").tap();
    const error = phone.getByRole("alert").filter({ hasText: "unreachable" });
    await error.waitFor();
    await button("Back").tap({ trial: true, timeout: 2000 }); // shorter than the notice stays
    expect(await error.isVisible()).toBe(true);
  } finally {
    await phone.context().setOffline(false);
  }
});

test("without a connection, an opened thread does not say that the bot's computer is being set up", async () => {
  await openPhoneChat(phone, "Juno");
  await goBack(phone);
  let failedStarts = 0;
  phone.on("requestfailed", (request) => {
    if (/\/start\b/.test(request.url())) failedStarts += 1;
  });
  await phone.context().setOffline(true);
  try {
    await button("Letters").tap();
    await expect.poll(() => failedStarts, WAIT).toBeGreaterThan(2);
    expect(await screen().getByText("Setting up this bot's computer").count()).toBe(0);
  } finally {
    await phone.context().setOffline(false);
  }
});

test("a message with a long link stays on the screen", async () => {
  await openPhoneChat(phone, "Milo");
  const link = `https://example.com/${"document".repeat(12)}`;
  await sendMessage(phone, `say: ${link}`);
  await waitUntilIdle(phone);
  for (const text of await screen().getByRole("log").getByText(link).all()) {
    const { x, width } = await restingBox(text);
    expect(x).toBeGreaterThan(0);
    expect(x + width).toBeLessThan(PHONE.viewport.width);
  }
});

test("a finger scrolls a terminal's output, and a program that fills the screen", async () => {
  await openPhoneChat(phone, "Milo");
  await button("More").tap();
  await chooseInSheet("Bot's computer");
  await computerPanel(phone).getByRole("button", { name: "Terminal" }).tap();
  const lines = shellScreen(phone).locator("div");
  await typeInShell(phone, "seq 1 300");
  await lines.getByText("300", { exact: true }).waitFor();
  await dragFrom(shellScreen(phone), { y: 200 });
  await lines.getByText("300", { exact: true }).waitFor({ state: "detached" });
  await phone.keyboard.type("seq 1 300 | less\n");
  await expect.poll(() => lines.first().innerText(), WAIT).toBe("1");
  await dragFrom(shellScreen(phone), { y: -200 });
  await expect.poll(() => lines.first().innerText(), WAIT).not.toBe("1");
});

test("going back from a file on a bot's computer leads to its folder, and at last to the chat", async () => {
  await openPhoneChat(phone, "Juno");
  await button("More").tap();
  await chooseInSheet("Bot's computer");
  const panel = computerPanel(phone);
  const entry = (name: string) => panel.locator(`[data-path$="/${name}"]`);
  await panel.getByRole("button", { name: "Terminal", exact: true }).tap();
  await typeInShell(phone, "mkdir notes && echo Milk > notes/list.txt && echo done");
  await shellScreen(phone).getByText("done", { exact: true }).waitFor();
  await panel.getByRole("button", { name: "Computer", exact: true }).tap();
  await entry("notes").tap();
  await entry("list.txt").tap();
  await panel.getByText("Milk", { exact: true }).waitFor();
  await phone.goBack();
  await entry("list.txt").waitFor();
  await phone.goBack();
  await entry("notes").waitFor();
  await phone.goBack();
  await panel.waitFor({ state: "detached" });
});

test("forward in the browser and quick taps keep the history in step with the screen", async () => {
  await button("Juno").tap();
  await waitForThreads();
  await phone.goBack();
  await waitForHome();
  await phone.goForward();
  await button("Juno").tap();
  await waitForThreads();
  await button("Recipes").tap();
  await waitForChat();
  await goBack(phone);
  await screen().getByRole("button", { name: "Letters" }).tap(); // The navigation back may still be running.
  await waitForChat();
  await phone.goBack();
  await waitForThreads();
  await phone.goBack();
  await waitForHome();
});

test("after the user has followed links in a previewed page, going back leads from screen to screen", async () => {
  await openPhoneChat(phone, "Juno");
  await phone.evaluate(async () => {
    const frame = Object.assign(document.createElement("iframe"), { src: "/html-frame.html" });
    document.querySelector("[role=log]")?.append(frame);
    // A page that has not finished loading adds no entries.
    await new Promise((resolve) => frame.addEventListener("load", () => setTimeout(resolve), { once: true }));
    for (const link of ["#one", "#two"]) if (frame.contentWindow) frame.contentWindow.location.hash = link;
  });
  await goBack(phone);
  await waitForThreads();
  await screen().getByRole("button", { name: "Letters" }).tap();
  await waitForChat();
  await phone.goBack();
  await waitForThreads();
  await phone.goBack();
  await waitForHome();
});

test("while a thread loads, the phone does not show the former one, where a message would go", async () => {
  const openThread = (name: string) => screen().getByRole("button", { name, exact: true }).first().tap();
  await button("Juno").tap();
  await openThread("Letters");
  await sendMessage(phone, "say: Dear Ada");
  await messageText(phone, "Dear Ada").waitFor();
  await waitUntilIdle(phone);
  await goBack(phone);
  await openThread("Plans");
  await waitForChat();
  await phone.reload(); // Only the open thread is loaded again.
  await button("Juno").tap();
  await app.setFaults({ delay: { "/v1/": 60_000 } });
  await openThread("Letters");
  await screen().getByRole("heading", { name: "Letters" }).waitFor();
  expect(await screen().getByRole("textbox").count()).toBe(0);
  await app.setFaults({}); // Ends the delays.
  await waitForChat();
  await messageText(phone, "Dear Ada").waitFor();
});

test("in a narrow window, a thread that was opened with Enter takes what is typed next", async () => {
  const narrow = await app.signIn(await app.browser.newContext({ viewport: { width: 640, height: 700 } }));
  await button("Juno", narrow).press("Enter");
  await waitForThreads(narrow); // A row that is still hidden cannot take the focus, and would miss the key.
  await screen(narrow).locator("li button[aria-current]").first().press("Enter");
  const field = screen(narrow).getByRole("textbox", { name: "Message Juno" });
  await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);
  await narrow.goBack();
  await waitForThreads(narrow);
  await narrow.goBack();
  await expect.poll(() => narrow.evaluate(() => document.activeElement?.textContent)).toBe("Juno");
  await narrow.context().close();
});

test("a row is swiped and pinned; scrolling, diagonal moves, two fingers and long presses do not swipe it", async () => {
  await button("Juno").tap();
  await waitForThreads();
  await expectAccessible(phone);
  const pinButton = (name: string) => row(name).getByRole("button", { name: "Pin to top" });
  await dragFrom(row("Plans"), { x: -90, y: 90 });
  const { x, y } = await restingBox(row("Plans"));
  const twoFingerPoints = (dx: number) => [
    { x: x + 200 + dx, y: y + 20 },
    { x: x + 240 + dx, y: y + 40 },
  ];
  await touch(phone, twoFingerPoints(0).slice(0, 1), twoFingerPoints(0), twoFingerPoints(-60), twoFingerPoints(-120));
  await longPress(button("Plans"), bottomSheet("Plans"));
  await phone.goBack();
  await bottomSheet("Plans").waitFor({ state: "detached" });
  expect(await pinButton("Plans").isVisible()).toBe(false);

  await dragFrom(row("Plans"), { x: -120 });
  await pinButton("Plans").waitFor();
  await dragFrom(row("Letters"), { x: -120 });
  await pinButton("Plans").waitFor({ state: "hidden" }); // Opening one menu closes the other.
  await pinButton("Letters").tap();
  await expect.poll(threadTitles).toEqual(["Letters", "Recipes", "Plans"]);
  await phone.reload();
  await button("Juno").tap();
  await expect.poll(threadTitles).toEqual(["Letters", "Recipes", "Plans"]);
});

test("renaming a thread, moving it to a folder and deleting it show on the desktop", async () => {
  const juno = await botOnDesktop("Juno");
  await button("Juno").tap();
  const { project } = await callApi(phone, "POST", `/api/bots/${juno?.id}/projects`, { name: "Home" });
  await longPress(button("Plans"), bottomSheet("Plans"));
  await chooseInSheet("Rename thread");
  await bottomSheet("Rename thread").getByRole("textbox").fill("Big plans");
  await chooseInSheet("Save");
  await longPress(button("Big plans"), bottomSheet("Big plans"));
  await expectAccessible(phone);
  await chooseInSheet("Home");
  await screen().getByRole("region", { name: "Home" }).getByRole("button", { name: "Big plans" }).waitFor();
  await longPress(button("Recipes"), bottomSheet("Recipes"));
  await chooseInSheet("Delete thread");
  await chooseInSheet("Delete thread");
  await button("Recipes").waitFor({ state: "detached" });
  const threads = async () =>
    (await botOnDesktop("Juno"))?.tasks.map(({ title, projectId }) => [title, projectId ?? null]).sort();
  await expectOnDesktop(threads).toEqual([
    ["Big plans", project?.id],
    ["Letters", null],
  ]);
});

test("rooms, teams and the bot menu take effect, and deleting asks first", async () => {
  await button("New").tap();
  await chooseInSheet(/^New team/);
  await bottomSheet("New team").getByRole("textbox").fill("Sales");
  await phone.goBack();
  await bottomSheet("New team").waitFor({ state: "detached" });
  await button("New").tap();
  await chooseInSheet(/^New team/);
  await expect.poll(() => bottomSheet("New team").getByRole("textbox").inputValue()).toBe("Sales");
  await bottomSheet("New team").getByRole("checkbox", { name: "Milo" }).tap();
  await expectAccessible(phone);
  await chooseInSheet("Create team");
  const team = (name: string) => screen().getByRole("region", { name, exact: true });
  await team("Sales").getByRole("button", { name: "Milo" }).waitFor();

  await button("New").tap();
  await chooseInSheet(/^New room/);
  await bottomSheet("New room").getByRole("textbox").fill("Launch");
  await chooseInSheet("Sales");
  await bottomSheet("New room").getByRole("checkbox", { name: "Juno" }).tap();
  await chooseInSheet("Create room");
  await screen().getByRole("heading", { name: "Launch", exact: true }).waitFor();
  await goBack(phone);
  await team("Sales").getByRole("button", { name: "Launch" }).waitFor();

  await longPress(button("Sales team, 2 items"), bottomSheet("Sales"));
  await chooseInSheet("Rename team");
  await bottomSheet("Sales").getByRole("textbox").fill("Shop ");
  await chooseInSheet("Save name");
  await team("Shop").getByRole("button", { name: "Launch" }).waitFor();
  await expectOnDesktop(async () => (await botOnDesktop("Milo"))?.section).toBe("Shop");

  const openMenu = (name: string) => longPress(button(name), bottomSheet(name));
  await openMenu("Milo");
  await expectAccessible(phone);
  await chooseInSheet("No team");
  await expectOnDesktop(async () => (await botOnDesktop("Milo"))?.section).toBeUndefined();
  await openMenu("Milo");
  await chooseInSheet("Pin");
  await expectOnDesktop(async () => (await botOnDesktop("Milo"))?.pinned).toBe(true);
  await openMenu("Milo");
  await chooseInSheet("Duplicate");
  await button("Milo copy").waitFor();
  await openMenu("Milo copy");
  await chooseInSheet("Delete bot");
  await chooseInSheet("Cancel");
  await chooseInSheet("Delete bot");
  await chooseInSheet("Remove from Orvane");
  await button("Milo copy").waitFor({ state: "detached" });
  await openMenu("Milo");
  await chooseInSheet("Archive");
  await chooseInSheet("Archive");
  await button("Milo").waitFor({ state: "detached" });
  await expectOnDesktop(async () => (await botOnDesktop("Milo"))?.hidden).toBe(true);

  await openMenu("Juno");
  await chooseInSheet("Edit Profile");
  await botSettingsPanel(phone).waitFor();
  await phone.goBack(); // Closes only the profile.
  await waitForChat();
  await goBack(phone);
  await goBack(phone);
  await longPress(button("Shop team, 1 item"), bottomSheet("Shop"));
  await chooseInSheet(/^Remove team/);
  await team("Shop").waitFor({ state: "detached" });
  await button("Launch").waitFor();
});

test("pulling the list during a streaming reply loses and doubles nothing", async () => {
  await openPhoneChat(phone, "Juno");
  await app.setFaults({ pace: 300 }); // ms per word, so that the reply still streams during all pulls
  await sendMessage(phone, "answer in 80 words");
  await screen().getByRole("button", { name: "Stop this turn" }).first().waitFor();
  await goBack(phone);
  for (let pull = 0; pull < 3; pull += 1) {
    const refreshed = phone.waitForEvent("request", (request) => request.url().includes("/v1/projects"));
    await drag(phone, { x: 200, y: 260 }, { y: 220 });
    await refreshed;
    await screen().locator("[aria-busy=true]").waitFor({ state: "detached" });
  }
  const thread = screen().locator("[aria-current]");
  await restingBox(thread); // The list slides back.
  await thread.tap();
  await app.setFaults({});
  const isBusy = async () => (await callApi(phone, "GET", "/api/bots")).bots.find(({ name }) => name === "Juno")?.busy;
  await expect.poll(isBusy, WAIT).toBe(false);
  await waitUntilIdle(phone);
  const messages = () => screen().getByRole("article").allInnerTexts();
  const wordCounts = async () => (await messages()).map((text) => text.split(/\s+/).length);
  await expect.poll(wordCounts, WAIT).toEqual([3, 2, 4, 80]); // begins with "say: Dear Ada" and its reply
  const shown = await messages();
  await phone.reload();
  await openPhoneChat(phone, "Juno");
  await expect.poll(messages, WAIT).toEqual(shown);
});

test("what another app shares lands below what the draft already held", async () => {
  await openPhoneChat(phone, "Juno");
  const field = screen().getByRole("textbox", { name: "Message Juno" });
  await field.fill("Look at this");
  await button("More").tap();
  await chooseInSheet("Bot's computer");
  await computerPanel(phone).waitFor();
  await phone.evaluate(() => {
    const detail = { title: "Tea", text: "How to brew it", uris: "file://a\nfile://b" };
    window.dispatchEvent(new CustomEvent("orvane-share", { detail }));
  });
  await expectAccessible(phone);
  await chooseInSheet("Juno");
  await computerPanel(phone).waitFor({ state: "detached" }); // it would cover the chat
  await waitForChat();
  await expect.poll(() => field.inputValue()).toBe("Look at this\n\nTea\nHow to brew it\nfile://a\nfile://b");
  await field.fill("");

  await phone.route(/phone-layout/, async (route) => {
    await phone.evaluate(() =>
      window.dispatchEvent(new CustomEvent("orvane-share", { detail: { text: "Shared while starting" } })),
    );
    await route.continue();
  });
  await phone.reload();
  await bottomSheet("Share to a project").getByText("Shared while starting").waitFor();
  await phone.unroute(/phone-layout/);
});

test("damaged or disabled storage leaves the lists usable", async () => {
  await phone.evaluate(() => {
    for (const key of ["orvane-pinned-threads", "orvane-thread-previews", "orvane.phone.collapsedTeams.v1"]) {
      localStorage.setItem(key, '{"a":[1');
    }
  });
  await phone.reload();
  await button("Juno").tap();
  await phone.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException("full", "QuotaExceededError");
    };
  });
  await dragFrom(row("Letters"), { x: -120 });
  await screen().getByRole("button", { name: "Pin to top" }).tap();
  await screen().getByRole("img", { name: "Pinned" }).waitFor();
});

test("in the phone app, the on-screen keyboard does not cover the field of a sheet", async () => {
  const device = await app.browser.newContext(PHONE);
  await installPhoneApp(device);
  const native = await app.signIn(device);
  const expectAboveKeyboard = async (field: Locator) => {
    await field.tap();
    const visible = await openKeyboard(native);
    await expect.poll(() => isInView(field, visible)).toBe(true);
    await native.setViewportSize(PHONE.viewport);
  };
  await button("New", native).tap();
  await chooseInSheet(/^New team/, native);
  await expectAboveKeyboard(bottomSheet("New team", native).getByRole("textbox"));
  await pressBackButton(native);
  await phoneTab(native, "Routines").tap();
  await button("New", native).tap();
  await native.getByText("Scheduled task").tap();
  await native.getByRole("button", { name: "More options" }).tap();
  await expectAboveKeyboard(native.getByRole("textbox", { name: "Add instructions for the bot" }));
  await device.close();
});

test("a bot's panels do not extend under the phone's status bar, where nothing can be tapped", async () => {
  const insets = { top: 59 };
  const session = await phone.context().newCDPSession(phone);
  await session.send("Emulation.setSafeAreaInsetsOverride", { insets });
  const expectBelowStatusBar = async (control: Locator) =>
    expect((await restingBox(control)).y).toBeGreaterThanOrEqual(insets.top);
  await openPhoneChat(phone, "Juno");
  await button("More").tap();
  await chooseInSheet("Bot's computer");
  await expectBelowStatusBar(computerPanel(phone).getByRole("button", { name: "Close" }));
  await computerPanel(phone).getByRole("button", { name: "Bot settings" }).tap();
  await expectBelowStatusBar(botSettingsPanel(phone).getByRole("button", { name: "Close settings" }));
  await session.detach();
});

test("in the phone app, a finished turn notifies until the user signs out, a tap opens its thread, and Back closes a sheet first", async () => {
  const device = await app.browser.newContext(PHONE);
  await installPhoneApp(device, { storeVersion: "1.2.10" });
  const native = await app.signIn(device);
  const banner = native.getByRole("status").filter({ hasText: "Orvane 1.2.10 is ready" });
  await banner.getByRole("button", { name: "Update" }).tap();
  await expect.poll(() => native.evaluate(() => window.phone.calls)).toContain("AppUpdate.performImmediateUpdate");
  await banner.getByRole("button", { name: "Later" }).tap();

  await phoneTab(native, "Settings").tap();
  await native.getByRole("button", { name: "General" }).tap();
  await native.getByText("On — this phone hears when a bot finishes a turn.").waitFor();
  await pressBackButton(native);
  await native.getByRole("heading", { name: "Settings" }).waitFor();
  await pressBackButton(native);
  await native.getByRole("dialog").waitFor({ state: "detached" });

  await desktop.locator("[data-sidebar-bot-row]", { hasText: "Juno" }).click();
  await sendMessage(desktop, "say: The tea is ready");
  await messageText(desktop, "The tea is ready").waitFor();
  await expect.poll(() => sentNotifications(app.outbox), WAIT).toMatchObject([{ token: "phone-1" }]);
  const [notification] = await sentNotifications(app.outbox);
  expect(notification?.title).toMatch(/^Juno/);
  const tapNotification = (data: object | undefined) =>
    native.evaluate((detail) => window.phone.emit("PushNotifications", "pushNotificationActionPerformed", detail), {
      notification: { data },
    });
  await button(/Switch to Orvane Code/, native).tap();
  await bottomSheet("Switch to", native).getByRole("button", { name: "Orvane Code" }).tap();
  const code = native.getByRole("dialog", { name: "Orvane Code" });
  await code.waitFor();
  await tapNotification(notification?.data);
  await messageText(native, "The tea is ready").waitFor();
  await code.waitFor({ state: "detached" }); // it would cover the thread

  const { bot } = await callApi(desktop, "POST", `/api/bots/${(await botOnDesktop("Juno"))?.id}/tasks`);
  await device.setOffline(true);
  await tapNotification({ projectId: bot.id, sessionId: bot.threadId });
  const retry = native.getByRole("button", { name: "Try again" });
  await retry.waitFor();
  expect(await native.getByText("no longer here").count()).toBe(0);
  await device.setOffline(false);
  await retry.tap();
  await messageText(native, "The tea is ready").waitFor({ state: "detached" });

  await pressBackButton(native);
  await waitForThreads(native);
  await pressBackButton(native);
  await waitForHome(native);
  await button("New", native).tap();
  await bottomSheet("New", native).waitFor();
  await pressBackButton(native);
  await bottomSheet("New", native).waitFor({ state: "detached" });
  await pressBackButton(native);
  await expect.poll(() => native.evaluate(() => window.phone.calls)).toContain("App.exitApp");

  await phoneTab(native, "Settings").tap();
  await native.getByRole("button", { name: "General" }).tap();
  await native.getByRole("button", { name: "Sign out" }).tap();
  await native.getByRole("button", { name: "Send code" }).waitFor();
  await sendMessage(desktop, "say: One more cup");
  await messageText(desktop, "One more cup").waitFor();
  await waitUntilIdle(desktop);
  expect(await sentNotifications(app.outbox)).toHaveLength(1);
  await device.close();
});
