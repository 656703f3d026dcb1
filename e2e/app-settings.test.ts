import { readFileSync } from "node:fs";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { closeSettings, openSettings, settingsDialog } from "./app-settings";
import { makeBotSay, messageText, sendMessage, setUpBot, waitUntilIdle } from "./conversation";
import { goBack, phoneTab } from "./phone";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await setUpBot(app, page, "Ada");
});
afterAll(() => app?.stop());

const skinOf = (window: Page) => window.evaluate(() => document.documentElement.dataset.skin);
const heading = (name: string) => settingsDialog(page).getByRole("heading", { name, level: 2 });
const cellsOf = (row: Locator) => row.locator("th, td").allInnerTexts();

test("the search finds sections, and Escape clears it before it closes the dialog", async () => {
  const dialog = await openSettings(page);
  await expectAccessible(page);
  await page.keyboard.type("skin");
  await heading("Appearance").waitFor();
  await expectAccessible(page);
  await page.keyboard.type("X");
  await dialog.getByText("Nothing matches “skinX”").waitFor();
  await page.keyboard.press("Escape");
  await dialog.getByRole("button", { name: "Experimental" }).click();
  await dialog.getByRole("switch", { name: "Allow bots to draft skills" }).waitFor();
  await expectAccessible(page);

  await dialog.getByRole("searchbox").press("Shift+Tab");
  await page.keyboard.press("Space");
  await dialog.getByRole("switch", { name: "Allow bots to draft skills", checked: false }).waitFor();

  const wide = page.viewportSize() ?? { width: 1280, height: 720 };
  await page.setViewportSize({ ...wide, width: 390 });
  await expect.poll(() => page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
  await page.setViewportSize(wide);
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
});

test("preferences apply at once, also in a second window, and survive a reload", async () => {
  const second = await app.open();
  const newThread = second
    .getByRole("complementary")
    .getByRole("button", { name: /^New thread/ })
    .first();
  await newThread.waitFor({ state: "attached" });
  await page.bringToFront();

  const dialog = await openSettings(page, "Appearance");
  await dialog.getByRole("button", { name: /^Daylight/ }).click();
  expect(await skinOf(page)).toBe("daylight");
  await dialog.getByRole("switch", { name: "Show threads" }).click();
  await newThread.waitFor({ state: "detached" });
  await dialog.getByRole("combobox", { name: "Send messages with" }).selectOption("Shift+Enter");

  await dialog.getByRole("button", { name: "General" }).click();
  await dialog.getByRole("combobox", { name: "App language" }).selectOption("Deutsch");
  const german = page.getByRole("dialog", { name: "Einstellungen" });
  await german.getByRole("combobox").selectOption("");
  await dialog.getByRole("textbox", { name: "Your name" }).fill(" Alex Kim ");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Alex Kim" }).waitFor();

  const field = page.getByRole("textbox", { name: /^Message / });
  await field.fill("say: one");
  await field.press("Enter");
  expect(await field.inputValue()).toBe("say: one\n");
  await field.press("Shift+Enter");
  await messageText(page, "one").waitFor();

  for (const refresh of [() => second.bringToFront(), () => second.reload()]) {
    await refresh();
    await expect.poll(() => skinOf(second)).toBe("daylight");
    await second.getByRole("button", { name: "Alex Kim" }).waitFor();
  }
  await second.close();
  await (await openSettings(page, "Appearance")).getByRole("combobox").selectOption("Enter");
  await closeSettings(page);
});

test("the bot rows, every grouping of the history and the CSV file agree", async () => {
  await makeBotSay(page, "three");
  const dialog = await openSettings(page, "Usage");
  await dialog.getByText("Daily credits").waitFor();
  const history = dialog.getByRole("table").nth(1);
  await history.waitFor();
  const [, turns, , cost] = await cellsOf(history.locator("tfoot tr"));
  expect(turns).toBe("3");
  await expect
    .poll(() => cellsOf(dialog.getByRole("table").first().locator("tbody tr")))
    .toEqual(["Ada", turns, expect.any(String), cost]);
  for (const grouping of ["Model", "Person", "Day", "Engine", "Bot"]) {
    await dialog.getByRole("tab", { name: grouping }).click();
    await history.getByRole("columnheader", { name: grouping, exact: true }).waitFor();
    expect((await cellsOf(history.locator("tbody tr"))).slice(1)).toEqual([turns, cost, cost]);
  }
  await expectAccessible(page);

  const download = page.waitForEvent("download");
  await dialog.getByRole("button", { name: "Export CSV" }).click();
  expect((await download).suggestedFilename()).toMatch(/^orvane-usage-[\d-]{10}-to-[\d-]{10}\.csv$/);
  expect(readFileSync(await (await download).path(), "utf8")).toContain(",Ada,3,");
  await closeSettings(page);
});

async function toggleSetting(section: string, name: string): Promise<void> {
  await (await openSettings(page, section)).getByRole("switch", { name }).click();
  await closeSettings(page);
}

test("simple mode and the tool-call switch each hide the steps of a turn", async () => {
  await sendMessage(page, "search the web for tides");
  const log = page.getByRole("log");
  const steps = log.getByRole("button", { name: /Searched the web/ });
  await steps.waitFor();
  await waitUntilIdle(page);
  for (const [section, name] of [
    ["General", "Simple mode"],
    ["Appearance", "Show tool calls in chat"],
  ] as const) {
    await toggleSetting(section, name);
    await steps.waitFor({ state: "detached" });
    await toggleSetting(section, name);
    await steps.waitFor();
  }
});

test("a phone shows the list of sections first", async () => {
  await page.setViewportSize({ width: 390, height: 750 });
  await goBack(page); // A window that becomes narrow keeps its conversation open.
  await goBack(page);
  await phoneTab(page, "Settings").click();
  const dialog = settingsDialog(page);
  await heading("Settings").waitFor();
  await expectAccessible(page);
  for (const section of ["Usage", "General"]) {
    await dialog.getByRole("button", { name: section }).click();
    await heading(section).waitFor();
    expect(await heading(section).evaluate((title) => title === document.activeElement)).toBe(true);
    await expectAccessible(page);
    const overflow = await dialog
      .locator(".overflow-y-auto")
      .last()
      .evaluate((panel) => panel.scrollWidth - panel.clientWidth);
    expect(overflow).toBe(0);
    await dialog.getByRole("button", { name: "Back" }).click();
  }
  await dialog.getByRole("button", { name: "General" }).click();
  await page.goBack();
  await heading("Settings").waitFor();
  await dialog.getByRole("button", { name: "General" }).click();
  await dialog.getByRole("button", { name: "Sign out" }).click();
  await page.getByRole("button", { name: "Send code" }).waitFor();
});
