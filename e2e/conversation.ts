import type { Locator, Page } from "playwright-core";
import type { Bot, ThreadFolder } from "../src/lib/records/bot";
import type { RunningApp } from "./app";

interface ApiResponse {
  readonly status: number;
  readonly bot: Bot;
  readonly bots: readonly Bot[];
  readonly project?: ThreadFolder;
  readonly error?: string;
}

/** Calls the in-page `/api/` backend. */
export function callApi(page: Page, method: string, path: string, body?: object): Promise<ApiResponse> {
  return page.evaluate(
    async ({ method, path, body }) => {
      const response = await fetch(path, { method, ...(body && { body: JSON.stringify(body) }) });
      return { ...(await response.json()), status: response.status };
    },
    { method, path, body },
  );
}

/** Creates and opens a bot, and completes one turn in which it says "I am NAME". Clears all injected faults. */
export async function setUpBot(app: RunningApp, page: Page, name: string): Promise<Bot> {
  await app.setFaults({ pace: 0 });
  const { id } = (await callApi(page, "POST", "/api/bots", { name })).bot;
  await page.locator(`[data-sidebar-bot-row="${id}"]`).click();
  await page.getByRole("textbox", { name: `Message ${name}` }).waitFor();
  await makeBotSay(page, `I am ${name}`);
  await app.setFaults({});
  return (await callApi(page, "GET", `/api/bots/${id}`)).bot;
}

export async function openNewBotDialog(page: Page): Promise<Locator> {
  await page.getByRole("button", { name: "New or share" }).click();
  await page.getByRole("menuitem", { name: "New Project" }).click();
  const dialog = page.getByRole("dialog", { name: "New Project" });
  await dialog.waitFor();
  return dialog;
}

/** Creates a bot as a user does. `role` is a template's title. */
export async function createBotInDialog(page: Page, role = "Blank bot"): Promise<void> {
  const dialog = await openNewBotDialog(page);
  await dialog.getByRole("button", { name: role }).click();
  await dialog.waitFor({ state: "detached" });
}

export async function sendMessage(page: Page, text: string): Promise<void> {
  const field = page.getByRole("textbox", { name: /^Message / });
  await field.fill(text);
  await field.press("Control+Enter"); // On a phone, Enter alone inserts a line break.
}

/** Makes the open bot reply with `text` and waits for the turn to end. */
export async function makeBotSay(page: Page, text: string): Promise<void> {
  await sendMessage(page, `say: ${text}`);
  await messageText(page, text).waitFor();
  await waitUntilIdle(page);
}

/** Sends `message`, then waits for a reply that contains `reply` and for the turn to end. */
export async function expectReply(page: Page, message: string, reply: string): Promise<void> {
  await sendMessage(page, message);
  await page.getByRole("log").getByText(reply).last().waitFor();
  await waitUntilIdle(page);
}

export function messageText(page: Page, text: string): Locator {
  return page.getByRole("log").getByText(text, { exact: true });
}

/** Scrolls up with the wheel, because only user input stops the transcript from following the latest message. */
export async function scrollUp(page: Page): Promise<void> {
  await page.getByRole("log").hover();
  await page.mouse.wheel(0, -400);
  await page.getByRole("button", { name: "Jump to latest" }).waitFor();
}

export function stopButton(page: Page): Locator {
  return page.getByRole("button", { name: "Stop this turn" }).last();
}

export function waitUntilIdle(page: Page): Promise<void> {
  return stopButton(page).waitFor({ state: "detached" });
}

export async function putToSleep(page: Page, { id, threadId }: Bot): Promise<void> {
  await page.evaluate(({ id, threadId }) => window.orvaneSdk?.session(id, threadId).stop(), { id, threadId });
}
