import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { haveSaid, meetBot, said, stopButton, untilFree, write } from "./talk";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterEach(() => app.faults({}));
afterAll(() => app?.stop());

/** The user's messages, without the first one that `setUpBot` sent. */
async function written(): Promise<readonly (string | undefined)[]> {
  const bubbles = await page.locator(".bubble-user").allInnerTexts();
  return bubbles.slice(1).map((text) => text.split("\n")[0]);
}

test("messages render before the platform receives them, and are answered in order", async () => {
  await meetBot(app, page, "Ada");
  let letThrough = () => {};
  const held = new Promise<void>((resolve) => {
    letThrough = resolve;
  });
  await page.route("**/prompt", (route) => held.then(() => route.continue()));
  await write(page, "say: first");
  await write(page, "say: second");
  await stopButton(page).waitFor();
  await expect.poll(written, { timeout: 15_000 }).toEqual(["say: first", "say: second"]);

  letThrough();
  await said(page, "second").waitFor();
  await untilFree(page);
  expect(await written()).toEqual(["say: first", "say: second"]);
  expect(await page.getByRole("log").textContent()).toMatch(/(?<!say: )first.*(?<!say: )second/s);
});

test("editing a message preserves the old version and its replies", async () => {
  await meetBot(app, page, "Ben");
  await haveSaid(page, "old");
  await haveSaid(page, "later");
  const message = page.locator("[data-mid]", { has: page.locator(".bubble-user", { hasText: "say: old" }) });
  await message.getByRole("button", { name: "Message actions" }).click();
  await message.getByRole("button", { name: "Edit message" }).click();
  await page.getByRole("textbox", { name: "Edit message" }).fill("say: new");
  await page.keyboard.press("Enter");
  await said(page, "new").waitFor();
  await untilFree(page);
  expect(await written()).toEqual(["say: new"]);

  await page.getByRole("button", { name: "Previous version" }).click();
  await said(page, "later").waitFor();
  expect(await written()).toEqual(["say: old", "say: later"]);
  await page.getByRole("button", { name: "Next version" }).click();
  await said(page, "new").waitFor();
});
