import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { haveSaid, meetBot, said, stopButton, untilFree, write } from "./talk";

const RICH_MARKDOWN = [
  "## Totals",
  "See [the report](https://example.com/report), `totals.ts` and $x^2$.",
  "- [x] Export\n- [ ] Compare",
  "| Month | Total |\n| --- | --- |\n| March | 12 |",
  "```ts\nconst total = 12; // rounded once\n```",
].join("\n\n");

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterEach(() => app.faults({}));
afterAll(() => app?.stop());

/** What the person wrote after the greeting. */
async function written(): Promise<readonly (string | undefined)[]> {
  const bubbles = await page.locator(".bubble-user").allInnerTexts();
  return bubbles.slice(1).map((text) => text.split("\n")[0]);
}

test("messages stand there before the platform knows of them, and are answered in their order", async () => {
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

test("an edited message keeps its older version, with what followed that", async () => {
  await meetBot(app, page, "Ben");
  await haveSaid(page, "old");
  await haveSaid(page, "later");
  const message = page.locator("[data-mid]", { has: page.locator(".bubble-user", { hasText: "say: old" }) });
  await message.getByRole("button", { name: "Message actions" }).click();
  await message.getByRole("button", { name: "Edit message" }).click();
  await page.getByRole("textbox", { name: "Edit message" }).fill("say: new");
  await expectAccessible(page);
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

test("a reply with rich markdown is accessible, on a desktop and on a phone", async () => {
  await meetBot(app, page, "Cleo");
  await write(page, `say: ${RICH_MARKDOWN}`);
  await page.getByRole("log").getByRole("table").first().waitFor();
  await untilFree(page);
  await expectAccessible(page);

  await page.setViewportSize({ width: 390, height: 780 });
  await page.locator(".phone-shell").waitFor();
  await expectAccessible(page);
  await page.locator("[data-sidebar-bot-row]", { hasText: "Cleo" }).click();
  await page.getByRole("log").getByRole("table").first().waitFor();
  await expectAccessible(page);
});
