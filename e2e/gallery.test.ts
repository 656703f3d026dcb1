import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.open("/primitives");
});
afterAll(() => app?.stop());

const button = (name: string) => page.locator(`button:text-is("${name}")`).last();
const scroller = () => page.locator("div:has(> main)");

test("keys lead through a dialog, its menu and a question, and back to where they began", async () => {
  await button("Dialog").press("Enter");
  await button("PopoverMenu").focus();
  const steps = [
    ["Enter", "ModalShell"],
    ["Tab", "Cancel"], // leaves the menu for what follows its button
    ["Shift+Tab", "PopoverMenu"],
    ["Enter", "ModalShell"],
    ["Enter", "Cancel"],
    ["Shift+Tab", "Archive room"],
    ["Tab", "Cancel"],
    ["Escape", "PopoverMenu"],
    ["Escape", "Dialog"],
  ] as const;
  for (const [key, focused] of steps) {
    await page.keyboard.press(key);
    await expect.poll(() => page.locator(":focus").textContent()).toBe(focused);
  }
});

test("a tooltip stays at its control while the page scrolls", async () => {
  await button("Tooltip").press("Shift+Tab");
  await page.keyboard.press("Tab");
  const tooltip = page.locator("[role=tooltip]");
  await tooltip.waitFor();
  await scroller().evaluate((element) => element.scrollBy(0, 200));
  const distance = async () => {
    const [control, tip] = [await button("Tooltip").boundingBox(), await tooltip.boundingBox()];
    return control && tip ? Math.abs(tip.y - control.y) : Number.NaN;
  };
  await expect.poll(distance).toBeLessThan(50);
});

test("no part is wider than a phone, in German either", async () => {
  await page.setViewportSize({ width: 390, height: 780 });
  await page.locator(".phone-shell > main").waitFor();
  await page.locator("select[aria-label=Language]").selectOption("de");
  await button("Speichern").waitFor();
  expect(await scroller().evaluate((element) => element.scrollWidth - element.clientWidth)).toBe(0);
});
