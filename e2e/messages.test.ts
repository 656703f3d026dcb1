import type { Page, Route } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { makeBotSay, messageText, sendMessage, setUpBot, stopButton, waitUntilIdle } from "./conversation";
import { goBack, phoneScreen } from "./phone";
import { restingBox } from "./resting-box";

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
afterEach(() => app.setFaults({}));
afterAll(() => app?.stop());

/** Returns the user's messages, without the first one, which `setUpBot` sent. */
async function userMessages(): Promise<readonly (string | undefined)[]> {
  const bubbles = await page.locator(".bubble-user").allInnerTexts();
  return bubbles.slice(1).map((text) => text.split("\n")[0]);
}

test("messages render before the platform receives them, and are answered in order", async () => {
  await setUpBot(app, page, "Ada");
  let letThrough = () => {};
  const held = new Promise<void>((resolve) => {
    letThrough = resolve;
  });
  await page.route("**/prompt", (route) => held.then(() => route.continue()));
  await sendMessage(page, "say: first");
  await sendMessage(page, "say: second");
  await stopButton(page).waitFor();
  await expect.poll(userMessages).toEqual(["say: first", "say: second"]);

  letThrough();
  await messageText(page, "second").waitFor();
  await waitUntilIdle(page);
  expect(await userMessages()).toEqual(["say: first", "say: second"]);
  expect(await page.getByRole("log").textContent()).toMatch(/(?<!say: )first.*(?<!say: )second/s);
});

test("an edit survives a reload, a lost response and leaving the thread, and preserves the old version and its replies", async () => {
  const other = await setUpBot(app, page, "Bea");
  const { id } = await setUpBot(app, page, "Ben");
  await makeBotSay(page, "old");
  await makeBotSay(page, "later");
  const message = page.locator("[data-mid]", { has: page.locator(".bubble-user", { hasText: "say: old" }) });
  await message.getByRole("button", { name: "Message actions" }).click();
  await message.getByRole("button", { name: "Edit message" }).click();
  const editor = page.getByRole("textbox", { name: "Edit message" });
  await editor.fill("say: new");
  await expectAccessible(page);
  const leaveAndReturn = async () => {
    await page.locator(`[data-sidebar-bot-row="${other.id}"]`).click();
    await editor.waitFor({ state: "detached" });
    await page.locator(`[data-sidebar-bot-row="${id}"]`).click();
    await expect.poll(() => editor.inputValue()).toBe("say: new");
  };
  await leaveAndReturn();
  await page.reload();
  await expect.poll(() => editor.inputValue()).toBe("say: new");
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  const loseResponse = (route: Route) => released.then(() => route.fetch()).then(() => route.abort());
  await page.route("**/revert", loseResponse, { times: 1 });
  await editor.press("Enter");
  await page.keyboard.type("Next");
  expect(await page.getByRole("textbox", { name: "Message Ben" }).inputValue()).toBe("Next");
  await leaveAndReturn();
  expect(await page.getByRole("button", { name: "Cancel" }).isDisabled()).toBe(true); // The edit is being sent.
  release();
  await messageText(page, "new").waitFor();
  await waitUntilIdle(page);
  expect(await userMessages()).toEqual(["say: new"]);

  // The page is closed when the agent has already removed the old version.
  const newest = page.locator("[data-mid]", { has: page.locator(".bubble-user", { hasText: "say: new" }) });
  await newest.getByRole("button", { name: "Message actions" }).click();
  await newest.getByRole("button", { name: "Edit message" }).click();
  await editor.fill("say: newest");
  const removed = new Promise<void>((resolve) => {
    void page.route("**/revert", (route) => route.fetch().then(() => resolve()), { times: 1 });
  });
  await editor.press("Enter");
  await removed;
  await page.reload();
  await messageText(page, "newest").waitFor();
  await waitUntilIdle(page);
  expect(await userMessages()).toEqual(["say: newest"]);
  await page.getByRole("button", { name: "Previous version" }).click();
  await messageText(page, "new").waitFor();

  await page.getByRole("button", { name: "Previous version" }).click();
  await messageText(page, "later").waitFor();
  expect(await userMessages()).toEqual(["say: old", "say: later"]);
  await page.getByRole("button", { name: "Next version" }).click();
  await messageText(page, "new").waitFor();

  await page.getByRole("button", { name: "Previous version" }).click();
  await sendMessage(page, "say: more");
  await page.getByText("Your message continues the newest version.").waitFor();
  await expect.poll(userMessages).toEqual(["say: newest", "say: more"]);
});

test("an edit sent while offline arrives once the connection is back", async () => {
  await setUpBot(app, page, "Kim");
  const laterCode = page.waitForResponse("**/assets/later-groups-*");
  await page.reload(); // Discards the code that earlier tests have loaded.
  await laterCode;
  const message = page.locator("[data-mid]", { has: page.locator(".bubble-user") });
  await message.getByRole("button", { name: "Message actions" }).click();
  await message.getByRole("button", { name: "Edit message" }).click();
  const editor = page.getByRole("textbox", { name: "Edit message" });
  await editor.fill("say: back again");
  const lostRequest = page.waitForEvent("requestfailed", (request) => request.url().endsWith("/revert"));
  await page.context().setOffline(true);
  try {
    await editor.press("Enter");
    await lostRequest;
  } finally {
    await page.context().setOffline(false);
  }
  await messageText(page, "back again").waitFor();
});

test("the first Ctrl+A after the start selects only the thread's messages", async () => {
  await page.reload();
  const log = page.getByRole("log");
  await log.getByText("back again").first().waitFor();
  const copyingCode = page.waitForResponse("**/assets/copy-rich-text-*");
  await log.press("Shift");
  const address = (await copyingCode).url();
  await page.evaluate(`import(${JSON.stringify(address)}).then(() => {})`); // resolves once the code has run
  await log.press("Control+a");
  const selected = await page.evaluate(() => document.getSelection()?.toString());
  expect(selected).toContain("back again");
  expect(selected).not.toContain("$"); // the account's balance in the sidebar
});

test("a copied conversation has the whole text of a folded message, and no empty lines between tasks", async () => {
  await app.context.grantPermissions(["clipboard-read"]);
  await setUpBot(app, page, "Lena");
  await sendMessage(page, `say: - [x] Tea\n- [ ] Milk\n\n${`${"long".repeat(25)} `.repeat(35)}end`);
  await messageText(page, "Milk").waitFor();
  await waitUntilIdle(page);
  await page.getByRole("log").press("Control+a");
  await page.keyboard.press("Control+c");
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  expect(copied).toMatch(/long end.*☑ Tea\n☐ Milk\n\nlong/s);
  expect(await page.getByText("Only part of this conversation was copied.").count()).toBe(0);
});

test("in a contrast theme, the letters of a formula and the covers of spoilers are visible", async () => {
  await setUpBot(app, page, "Noor");
  await sendMessage(page, "say: The mean is $\\bar{x}$, not ~~twelve~~");
  const log = page.getByRole("log");
  const letter = log.locator(".katex-html .mathnormal").last();
  await letter.waitFor();
  await waitUntilIdle(page);
  await page.emulateMedia({ forcedColors: "active" });
  for (const visible of [letter, log.getByRole("button", { name: "Reveal spoiler" })]) {
    const { x, y, width, height } = await restingBox(visible);
    const clip = { x: x + width / 2, y, width: width / 2, height };
    const picture = await page.screenshot({ clip });
    await visible.evaluate((element) => element.style.setProperty("visibility", "hidden"));
    expect(picture.equals(await page.screenshot({ clip }))).toBe(false);
  }
  await page.emulateMedia({ forcedColors: null });
});

test("a reply with rich markdown is accessible, on a desktop and on a phone, and copied without its buttons", async () => {
  await app.context.grantPermissions(["clipboard-read"]);
  await setUpBot(app, page, "Cleo");
  await sendMessage(page, `say: ${RICH_MARKDOWN}`);
  const table = page.getByRole("log").getByRole("table").first();
  await table.waitFor();
  await waitUntilIdle(page);
  await expectAccessible(page);
  await table.evaluate((element) => document.getSelection()?.selectAllChildren(element.closest(".chat-md") ?? element));
  await page.keyboard.press("Control+c");
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  expect(copied).toMatch(/^Totals\n\nSee the report, totals.ts and \$x\^2\$.\n/);
  expect(copied).toMatch(/March\t12\nconst total = 12; \/\/ rounded once$/);
  const readHtml = () =>
    page.evaluate(async () => {
      const [item] = await navigator.clipboard.read();
      return (await (await item?.getType("text/html"))?.text()) ?? "";
    });
  const copiedRichText = (await readHtml()).replace(/<[^>]*>/g, "");
  expect(copiedRichText).toMatch(/^TotalsSee the report, totals.ts and \$x\^2\$\./);
  expect(copiedRichText).toMatch(/March12const total = 12; \/\/ rounded once$/);

  // Words within one paragraph or cell keep their colours. The light text of a dark skin would be unreadable on white.
  const ink = await table.evaluate((element) => {
    document.getSelection()?.selectAllChildren(element.querySelector("td") ?? element);
    return getComputedStyle(element).color;
  });
  await page.keyboard.press("Control+c");
  const colors = (await readHtml()).match(/(?<=[ "]color: )rgb\([^)]*\)/g);
  expect(colors).toContainEqual(expect.any(String));
  expect(colors).not.toContain(ink);
  expect(await table.evaluate((element) => getComputedStyle(element).color)).toBe(ink);

  await page.setViewportSize({ width: 390, height: 780 });
  await phoneScreen(page).getByRole("log").getByRole("table").first().waitFor();
  await expectAccessible(page);
  await goBack(page);
  await goBack(page);
  await phoneScreen(page).getByRole("button", { name: "Cleo", exact: true }).waitFor();
  await expectAccessible(page);
});
