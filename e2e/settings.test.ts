import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { type RunningApp, startApp } from "./app";
import { callApi } from "./conversation";

/** `desk` and `laptop` are two devices of one user, with the same thread open. */
let app: RunningApp;
let desk: Page;
let laptop: Page;
let bot: Bot;
beforeAll(async () => {
  app = await startApp();
  desk = await app.signIn();
  ({ bot } = await callApi(desk, "POST", "/api/bots", { name: "Ada" }));
  await openBot(desk);
  await sendToBot(desk, "say: Good morning");
  await conversationIn(desk).getByText("Good morning", { exact: true }).waitFor();
  laptop = await app.signIn(await app.browser.newContext());
  await openBot(laptop);
  await conversationIn(laptop).getByText("Good morning", { exact: true }).waitFor();
});
afterAll(() => app?.stop());

const fieldIn = (page: Page) => page.getByRole("textbox", { name: /^Message / });
const conversationIn = (page: Page) => page.getByRole("log");
const levelIn = (page: Page) => page.getByRole("button", { name: / for Orvane$/ });
const requestIn = (page: Page) => page.getByRole("region", { name: "Pending approval" });

async function openBot(page: Page): Promise<void> {
  await fieldIn(page).waitFor();
  await page.keyboard.press("Control+k");
  await page.getByRole("combobox").fill("Ada");
  await page.getByRole("option", { name: "Ada" }).first().click();
  await page.getByRole("heading", { name: "Ada" }).waitFor();
}

async function sendToBot(page: Page, text: string): Promise<void> {
  await fieldIn(page).fill(text);
  await fieldIn(page).press("Enter");
}

async function chooseLevel(page: Page, name: string): Promise<void> {
  await levelIn(page).click();
  await page.getByRole("menuitemradio", { name }).click();
}

test("a message sent right after an approval level change uses the new level, also with a second device open", async () => {
  await fieldIn(desk).fill("write `one.txt`: Tea");
  await chooseLevel(desk, "Approve for me");
  await fieldIn(desk).press("Enter");
  await conversationIn(desk).getByText("I wrote").waitFor();
  expect(await desk.getByText("wants to edit a file").count()).toBe(0);
  expect(await laptop.getByText("wants to edit a file").count()).toBe(0);
  await levelIn(laptop).and(laptop.getByLabel("Approve for me for Orvane")).waitFor();

  await fieldIn(desk).fill("write `two.txt`: Tea");
  await chooseLevel(desk, "Ask for approval");
  await fieldIn(desk).press("Enter");
  await requestIn(desk).getByText("Change a file?").waitFor();
  await requestIn(laptop).getByRole("button", { name: "Deny" }).click();
  await laptop.getByText("You said no").waitFor();
  await requestIn(desk).waitFor({ state: "detached" });
});

test("concurrent changes from two devices to a bot and its threads persist on both", async () => {
  const tasks = `/api/bots/${bot.id}/tasks`;
  const { threadId: first } = (await callApi(desk, "GET", `/api/bots/${bot.id}`)).bot;
  const { threadId: second } = (await callApi(laptop, "POST", tasks)).bot;
  await Promise.all([
    callApi(desk, "PATCH", `${tasks}/${first}`, { approvalMode: "edits" }),
    callApi(desk, "PATCH", `/api/bots/${bot.id}`, { color: "red" }),
    callApi(laptop, "PATCH", `${tasks}/${second}`, { approvalMode: "auto" }),
    callApi(laptop, "PATCH", `/api/bots/${bot.id}`, { pinned: true }),
  ]);
  const agreed = { color: "red", pinned: true, levels: { [first]: "edits", [second]: "auto" } };
  for (const page of [desk, laptop]) await expect.poll(() => settingsAfterRefresh(page)).toMatchObject(agreed);
});

async function settingsAfterRefresh(page: Page): Promise<object> {
  await callApi(page, "POST", "/api/bots/refresh");
  const { color, pinned, tasks } = (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot;
  return { color, pinned, levels: Object.fromEntries(tasks.map((task) => [task.threadId, task.approvalMode])) };
}

test("a second window on the same device shows a change immediately", async () => {
  const other = await app.open();
  await fieldIn(other).waitFor();
  // Makes sure that the settings are not synchronised through the platform.
  await other.route("**/me/client-state", (route) => route.abort());
  const level = await levelIn(desk).getAttribute("aria-label");
  await chooseLevel(desk, level?.startsWith("Ask") ? "Approve for me" : "Ask for approval");
  const shownLevel = () => levelIn(desk).getAttribute("aria-label");
  await expect.poll(shownLevel).not.toBe(level);
  const changed = (await shownLevel()) ?? "";
  await other.getByLabel(changed).waitFor();
});
