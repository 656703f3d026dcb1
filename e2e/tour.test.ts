import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { enterFirstCode, type RunningApp, startApp } from "./app";
import { openSettings } from "./app-settings";
import { callApi, sendMessage, waitUntilIdle } from "./conversation";
import { restingBox } from "./resting-box";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app?.stop());

const card = () => page.locator("[data-tour-card]");
const waitForStep = (text: string) => card().getByText(text).waitFor();
const button = (name: string) => card().getByRole("button", { name, exact: true });
const anchor = (name: string) => page.locator(`[data-tour="${name}"]`);
const composer = () => page.getByRole("textbox", { name: /^Message / });

const saveRecord = (onboarding: object) => callApi(page, "PUT", "/api/config", { onboarding });

/** Returns the loaded code files that only new users need. */
const loadedFirstRunFiles = () =>
  page.evaluate(() =>
    performance
      .getEntriesByType("resource")
      .map(({ name }) => name)
      .filter((name) => /welcome-flow|guided-tour|coach-mark|reel|plush-mascot/.test(name)),
  );

const isFocused = (element: Locator) => element.evaluate((node) => node === document.activeElement);

/** Waits until the button has the focus, and presses it. */
async function pressFocused(name: string): Promise<void> {
  await expect.poll(() => isFocused(button(name))).toBe(true);
  await page.keyboard.press("Enter");
}

/**
 * Presses Tab until the card's button has the focus, and presses that button. The message field has the focus at first.
 */
async function tabFromComposerAndPress(name: string): Promise<void> {
  await expect.poll(() => isFocused(composer())).toBe(true);
  for (let presses = 0; presses < 15 && !(await isFocused(button(name))); presses += 1)
    await page.keyboard.press("Tab");
  await pressFocused(name);
}

async function expectOnlyChat(): Promise<void> {
  await card().waitFor({ state: "detached" });
  await composer().waitFor();
  for (const name of ["computer-tabs", "apps-panel", "nav-apps", "automations-page"]) {
    await anchor(name).waitFor({ state: "detached" });
  }
}

test("the tour opens each part of the app and closes it again, by keyboard alone, and survives a reload", async () => {
  expect(await loadedFirstRunFiles()).toEqual([]);
  await saveRecord({ completedAt: new Date().toISOString(), version: 1 });
  await waitForStep("This is where you talk to your bots.");
  expect(await loadedFirstRunFiles()).not.toEqual([]);
  await tabFromComposerAndPress("Next");
  await waitForStep("This chip shows the model");
  await pressFocused("Next");
  await waitForStep("This button opens the Computer panel");
  await pressFocused("Next");
  await waitForStep("The bot's workspace.");
  await anchor("computer-tabs").waitFor();
  await pressFocused("Next");
  await waitForStep("The Tools menu.");
  await anchor("computer-tabs").waitFor({ state: "detached" });
  await page.reload();
  await waitForStep("The Tools menu.");
  await tabFromComposerAndPress("Next");
  await waitForStep("Connected apps.");
  await anchor("nav-apps").waitFor();
  await pressFocused("Next");

  await waitForStep("The marketplace.");
  await anchor("apps-panel").waitFor();
  await expect.poll(() => isFocused(button("Next"))).toBe(true);
  await expectAccessible(page);
  await anchor("apps-panel").getByRole("button").first().focus();
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Shift+Tab");
  await pressFocused("Next");

  await waitForStep("Bots that run on a schedule");
  await anchor("nav-automations").waitFor();
  await pressFocused("Next");
  await waitForStep("A calendar.");
  await anchor("automations-page").waitFor();
  await pressFocused("Next");
  await waitForStep("you're back in the chat");
  await tabFromComposerAndPress("Finish");
  await expectOnlyChat();
});

test("a replay goes on when the highlighted control is clicked, and does not interrupt typing", async () => {
  await openSettings(page, "General");
  await page.getByRole("button", { name: "Replay app tour" }).click();
  await waitForStep("This is where you talk to your bots.");
  await composer().click();
  await waitForStep("This chip shows the model");
  await page.keyboard.type("Hi there");
  expect(await composer().inputValue()).toBe("Hi there");
  await anchor("model").click();
  await waitForStep("This button opens the Computer panel");
  await anchor("computer").click();
  await waitForStep("The bot's workspace.");
  await anchor("computer-tabs").waitFor();
  await button("Next").click();
  await waitForStep("The Tools menu.");
  await anchor("tools").click();
  await waitForStep("Connected apps.");
  await anchor("nav-apps").click();
  await waitForStep("The marketplace.");
  await anchor("apps-panel").waitFor();
  await button("Next").click();
  await waitForStep("Bots that run on a schedule");
  await anchor("nav-automations").click();
  await waitForStep("A calendar.");
  await anchor("automations-page").waitFor();
  await button("Next").click();
  await button("Finish").click();
  await expectOnlyChat();
});

test("the first approval request is explained, once ever", async () => {
  const request = page.getByRole("region", { name: "Pending approval" });
  await sendMessage(page, "run `echo one`");
  await waitForStep("Shell commands and file edits arrive as cards like this.");
  await expectAccessible(page);
  const [ring, allow] = [page.locator(".coach-mark-ring"), request.getByRole("button", { name: "Allow once" })];
  const bottomOf = async (element: Locator) => {
    const { y, height } = await restingBox(element);
    return y + height;
  };
  // The ring must enclose the buttons, because everything outside it is dimmed.
  await expect.poll(async () => (await bottomOf(ring)) - (await bottomOf(allow))).toBeGreaterThan(0);
  await button("Got it").click();
  await card().waitFor({ state: "detached" });
  await request.getByRole("button", { name: "Allow once" }).click();
  await page.getByText("printed:").first().waitFor();
  await waitUntilIdle(page);

  await page.reload();
  await sendMessage(page, "run `echo two`");
  await anchor("approval").waitFor();
  await request.getByRole("button", { name: "Allow once" }).click();
  await page.getByText("printed:").nth(1).waitFor();
  await waitUntilIdle(page);
  expect(await card().count()).toBe(0); // A tip would remain visible until it is dismissed.
});

test("on a phone, the tour leaves out the controls that are not there, and keeps each card in view", async () => {
  const device = await app.browser.newContext({ viewport: { width: 390, height: 700 } });
  page = await device.newPage();
  await page.goto(app.address);
  await enterFirstCode(page, app.email, app.outbox);
  await page.getByRole("dialog", { name: "Welcome tour" }).getByRole("button", { name: "Skip tour" }).click();
  await waitForStep("This is where you talk to your bots.");
  const isInView = async () => {
    const { x, y, width, height } = await restingBox(card());
    return x >= 0 && y >= 0 && x + width <= 390 && y + height <= 700;
  };
  for (const number of [1, 2, 3, 4]) {
    await waitForStep(`Step ${number} of 4`);
    await expect.poll(isInView, { message: `step ${number}` }).toBe(true);
    await button("Next").click();
  }
  await button("Finish").click();
  await expectOnlyChat();
});
