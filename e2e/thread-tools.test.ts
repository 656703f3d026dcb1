import { readFileSync } from "node:fs";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { callApi, makeBotSay, messageText, sendMessage, setUpBot, waitUntilIdle } from "./conversation";

const HOSTILE_NAME = "<img onerror=alert(1) src=x> *_[x]";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  await app.context.grantPermissions(["clipboard-read", "clipboard-write"]);
  page = await app.signIn();
});
afterAll(() => app.stop());

async function clickAndDownload(button: Locator): Promise<{ name: string; text: string }> {
  const [file] = await Promise.all([page.waitForEvent("download"), button.click()]);
  return { name: file.suggestedFilename(), text: readFileSync(await file.path(), "utf8") };
}

test("All threads finds, switches, renames, moves and deletes threads, and jumps to a waiting one", async () => {
  await setUpBot(app, page, "Waiter");
  await sendMessage(page, 'ask me "Tea or coffee?" (tea, coffee)');
  await page.getByRole("log").getByText("Tea or coffee?", { exact: true }).first().waitFor();
  const { id } = await setUpBot(app, page, "Switchy");
  await app.setFaults({ pace: 0 });
  await callApi(page, "POST", `/api/bots/${id}/projects`, { name: "Plans" });
  const button = page.getByRole("button", { name: /^All threads/ });
  const switcher = page.getByRole("dialog", { name: "All threads" });
  const titleField = switcher.getByRole("textbox", { name: "Rename thread" });
  // Do not search by name, because threads without a title are also listed as "New thread".
  const newThread = switcher.locator("[data-new-thread]");
  const row = (title: string) => switcher.locator("[data-thread-title]", { hasText: title });
  const threads = async () => (await callApi(page, "GET", `/api/bots/${id}`)).bot.tasks;
  await button.click();
  await newThread.click();
  await page.getByRole("button", { name: "What can you do for me?" }).waitFor();
  await makeBotSay(page, "Second");

  await button.click();
  await row("I am Switchy").dblclick();
  await messageText(page, "I am Switchy").waitFor();
  await titleField.fill("Design review");
  await titleField.press("Enter");
  await switcher.getByLabel("Move Design review to folder").selectOption("Plans");
  await expect.poll(async () => (await threads()).find(({ projectId }) => projectId)?.title).toBe("Design review");
  await expectAccessible(page);

  await row("Second").click({ button: "right" });
  await titleField.fill("Old notes");
  await page.getByRole("log").click({ position: { x: 5, y: 5 } });
  await expect.poll(async () => (await threads()).map(({ title }) => title)).toContain("Old notes");

  await button.press("Enter");
  await switcher.getByRole("searchbox").fill("old");
  for (const key of ["ArrowDown", "Tab", "Tab", "Tab", "Enter"]) await page.keyboard.press(key);
  await page.getByRole("alertdialog").getByText("“Old notes” is deleted").waitFor();
  for (const key of ["Tab", "Enter"]) await page.keyboard.press(key);
  await switcher.getByText("Nothing matches “old”").waitFor();
  await expect.poll(async () => (await threads()).length).toBe(1);
  await page.keyboard.press("Escape");
  await page.keyboard.type("waiter");
  await page.keyboard.press("Enter");
  await page.getByRole("textbox", { name: "Message Waiter" }).waitFor();

  await button.click();
  await newThread.click();
  await page.getByRole("button", { name: "What can you do for me?" }).waitFor();
  await makeBotSay(page, "Elsewhere");
  await page.evaluate(() => localStorage.setItem("vym-show-threads", "0"));
  await page.reload();
  const activity = page.getByRole("combobox", { name: "Other activity (1)" });
  await activity.waitFor();
  await activity.selectOption({ index: 1 });
  await messageText(page, "I am Waiter").waitFor();
  expect(await button.count()).toBe(0);
  await page.evaluate(() => localStorage.removeItem("vym-show-threads"));
  await page.reload();
});

test("a served site is shared and revoked; the thread is exported, replayed, compacted and viewed on the web", async () => {
  const { id, threadId } = await setUpBot(app, page, "Host");
  await app.setFaults({ pace: 0 });
  await callApi(page, "PATCH", `/api/bots/${id}/tasks/${threadId}`, { approvalMode: "auto" });
  await callApi(page, "PATCH", `/api/bots/${id}`, { name: HOSTILE_NAME });
  const lines = [
    'write `site/index.html`: <script src="/app.js"></script><a href="/about/">About</a>',
    'write `site/app.js`: document.title = "Scripted"',
    "write `site/about/index.html`: <h1>About us</h1>",
    "run `echo '<img src=x>'`",
    "serve `site` on port 3200",
  ];
  await sendMessage(page, lines.join("\n"));
  const footer = page.locator("[data-run-footer]");
  await expect.poll(() => footer.innerText()).toMatch(/^Worked for .+ · 5 steps · harbor · \$0\.\d+/);
  // Text that is copied from past the end of the reply does not include the footer.
  await page.getByRole("log").press("Control+a");
  await page.keyboard.press("Control+c");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/:3200 of my computer\.$/);
  await page.evaluate(() => getSelection()?.empty());
  await page
    .getByRole("button", { name: /^Open .*'s profile/ })
    .first()
    .click();
  await page.getByRole("dialog").getByText("Ready").waitFor();
  await expectAccessible(page);
  await page.keyboard.press("Escape");
  const replay = await clickAndDownload(footer.getByRole("button", { name: "Share" }));
  expect(replay.text).toContain("echo &#39;&lt;img src=x&gt;&#39;");
  expect(replay.text).not.toMatch(/<img|<script/);
  await footer.getByRole("button", { name: "Replay" }).click();
  await page.getByRole("button", { name: /: poke or drag$/ }).waitFor();
  await page.getByRole("button", { name: "Bot's computer", pressed: true }).click();

  const menu = page.getByRole("menu", { name: "Export options" });
  const item = (name: string | RegExp) => menu.getByRole("menuitem", { name });
  await page.getByRole("button", { name: "Export conversation" }).click();
  await item(/^Share the site/).click();
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toMatch(/^http/);
  await expectAccessible(page);
  const visitor = await (await app.browser.newContext()).newPage();
  await visitor.goto(await page.evaluate(() => navigator.clipboard.readText()));
  expect(await visitor.title()).toBe("Scripted");
  await visitor.getByRole("link", { name: "About" }).click();
  await visitor.getByText("About us").waitFor();
  await item(/^Revoke link/).click();
  await item(/^Revoke link/).waitFor({ state: "detached" });
  expect((await visitor.reload())?.status()).toBe(410);

  // The response to the first attempt is lost, and the menu closes before the second.
  await app.setFaults({ lose: ["/v1/projects"] });
  await item(/^Share the site/).click();
  await menu.getByRole("alert").first().waitFor();
  await page.keyboard.press("Escape");
  await app.setFaults({ pace: 0 });
  await page.getByRole("button", { name: "Export conversation" }).click();
  await item(/^Share the site/).click();
  await expect.poll(() => item(/^Revoke link/).count()).toBe(1);
  expect(await menu.getByRole("alert").count()).toBe(0);

  await page.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error("Denied"));
  });
  await item(/^Share the site/).click();
  await menu.getByRole("alert").getByText("Clipboard unavailable — the link is shown below.").waitFor();
  await item(/^Compact this thread/).click();
  await item(/^Compacted/).waitFor();
  const markdown = await clickAndDownload(item("Download as .md"));
  expect(markdown.name).toMatch(/^img-onerror-alert-1-src-x-x-transcript-[\d-]+\.md$/);
  expect(markdown.text).toContain("\nI am Host\n");
  await waitUntilIdle(page);
  await makeBotSay(page, "Still here");

  const [opened] = await Promise.all([
    app.context.waitForEvent("page"),
    page.getByText("View on web").locator("..").click(),
  ]);
  await opened.getByLabel("Email").fill(app.email);
  await opened.getByRole("button", { name: "Sign in" }).click();
  await opened.getByLabel("Code from the email").waitFor();
  await opened.getByLabel("Code from the email").fill((await app.readMails()).find(({ code }) => code)?.code ?? "");
  await opened.getByRole("button", { name: "Sign in" }).click();
  await opened.getByText("Still here", { exact: true }).waitFor();
  await opened.getByText(`A conversation with ${HOSTILE_NAME}`).waitFor();
  expect(await opened.locator("img, script").count()).toBe(0);
  await expectAccessible(opened);
});
