import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi, sendMessage, setUpBot, stopButton, waitUntilIdle } from "./conversation";
import { openPhoneChat } from "./phone";
import { restingBox } from "./resting-box";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app.stop());

const buttonIn = (scope: Page | Locator) => scope.locator('[data-tour="model"]');
const pickerOf = (shown: Page) => shown.getByRole("dialog", { name: "Choose model" });

async function expectAnswerFrom(model: string): Promise<void> {
  await sendMessage(page, "which model are you");
  await page.getByRole("log").getByText(`runs on ${model}, with the effort default`).waitFor();
  await waitUntilIdle(page);
}

async function startThread(): Promise<void> {
  await page.getByRole("button", { name: "Open Mo's profile" }).first().click();
  await page.getByRole("dialog", { name: "Mo's profile" }).getByRole("button", { name: "New thread" }).click();
  await page.getByRole("button", { name: "What can you do for me?" }).waitFor();
}

test("a picked model answers in its own thread only, unless it also becomes the bot's default", async () => {
  await setUpBot(app, page, "Mo");
  await app.setFaults({ pace: 0 });
  const button = buttonIn(page);
  const picker = pickerOf(page);
  await button.click();
  await expect.poll(() => picker.getByRole("menuitemradio").count()).toBe(5);
  await picker.getByRole("button", { name: "Show all 8 models" }).click();
  await picker.getByRole("img", { name: "Price unknown" }).waitFor();
  await expectAccessible(page);
  await picker.getByRole("searchbox").fill("bir");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await expectAnswerFrom("birch");

  await startThread();
  await expectAnswerFrom("harbor");
  await button.click();
  await picker.getByRole("button", { name: "Thread + bot default" }).click();
  await picker.getByRole("menuitemradio", { name: /^Alder/ }).click();
  await expectAnswerFrom("alder");
  await startThread();
  await expectAnswerFrom("alder");

  await page.reload();
  await page.getByRole("button", { name: /^All threads/ }).click();
  await page.getByRole("searchbox", { name: "Search threads" }).fill("I am Mo");
  await page.keyboard.press("Enter");
  await expect.poll(() => button.innerText()).toBe("Birch · Fernhill");

  await sendMessage(page, "think for 60 seconds");
  await expect.poll(() => button.isDisabled()).toBe(true);
  expect(await button.getAttribute("aria-description")).toBe("Stop this thread's turn before changing its model");
  await stopButton(page).click();
  await waitUntilIdle(page);
});

test("a model list that failed to load says so, and loads when the picker is reopened", async () => {
  const { bots } = await callApi(page, "GET", "/api/bots");
  await app.setFaults({ refuse: Object.fromEntries(bots.map(({ id }) => [`/v1/projects/${id}/model-picker`, 500])) });
  await page.reload();
  await buttonIn(page).click();
  await pickerOf(page).getByText("The models have not loaded.").waitFor();
  await page.keyboard.press("Escape");
  await app.setFaults({});
  await buttonIn(page).click();
  await pickerOf(page).getByRole("button", { name: "Show all 8 models" }).waitFor();
  await page.keyboard.press("Escape");
});

test("on a phone, More offers the thread's tools, and the picker fits above its button", async () => {
  await page.setViewportSize({ width: 390, height: 760 });
  await openPhoneChat(page, "Mo");
  await page.getByRole("button", { name: "More", exact: true }).click();
  const sheet = page.getByRole("dialog", { name: "Mo", exact: true });
  await expect.poll(() => sheet.innerText()).toMatch(/Model.*Find in conv.*View on web.*Export conv.*Usage.*Kick/s);
  await expectAccessible(page);
  await buttonIn(sheet).click();
  await pickerOf(page).waitFor();
  await expectAccessible(page);
  const { y, height } = await restingBox(pickerOf(page));
  expect(y).toBeGreaterThanOrEqual(0);
  expect(y + height).toBeLessThan((await restingBox(buttonIn(sheet))).y);
  await page.keyboard.press("Escape");
  await sheet.getByRole("button", { name: "Find in conversation" }).click();
  await page.getByPlaceholder("Find in conversation").waitFor();
});

test("with several engines, the picker offers accounts, efforts, variants and local models", async () => {
  const gallery = await app.open("/gallery?screen=model-picker");
  const button = buttonIn(gallery.getByRole("region", { name: "Thread" }));
  const picker = pickerOf(gallery);
  const pressButton = (name: string) => picker.getByRole("button", { name, exact: true }).click();
  const label = async () => (await button.innerText()).replace(/\s+/g, " ");
  await button.click();
  await pressButton("X-High");
  await expect.poll(label).toBe("Work · Sonnet 5 · X-High");
  await expectAccessible(gallery);

  await picker.getByRole("combobox", { name: "Account" }).selectOption("Personal");
  await picker.getByText("2 models will appear after setup.").waitFor();
  await pressButton("Orvane");
  await picker.getByText(/^Claude subscription: sign in/).waitFor();
  await expect.poll(() => picker.getByRole("menuitemradio").count()).toBe(2);
  await pressButton("Claude");
  await picker.getByText("Use PowerShell for this command.").waitFor();
  await picker.getByText("./sign-in-sample-engine").waitFor();
  await pressButton("Workstation");
  await picker.getByRole("menu", { name: "Loaded now" }).getByText("Medium").waitFor();

  await pressButton("Variants");
  await picker.getByText("Version 1.5.0 is out.").waitFor();
  await expectAccessible(gallery);
  await picker.getByRole("menuitemradio").click();
  await gallery.getByRole("button", { name: "Switch with Ask" }).click();
  await expect.poll(label).toBe("Kimi K3");
  await expect
    .poll(() => gallery.evaluate(() => window.galleryServer?.state.bots[0]?.tasks[0]?.approvalMode))
    .toBe("ask");
  await button.click();
  await picker.getByText("No variant selected.").waitFor();
  await pressButton("deep");
  await expect.poll(label).toBe("Kimi K3 · deep");
  await pressButton("Clear variant selection");
  await expect.poll(label).toBe("Kimi K3");

  await gallery.getByRole("button", { name: "Simple mode" }).click();
  await buttonIn(gallery.getByRole("region", { name: "Bot default" })).click();
  await picker.getByRole("searchbox").and(gallery.locator(":focus")).waitFor();
  await gallery.keyboard.type("haiku");
  await expectAccessible(gallery);
  await picker.getByRole("button", { name: "Haiku 4.5" }).first().click();
  await gallery.getByRole("region", { name: "Bot default" }).getByText("Haiku 4.5").waitFor();
});
