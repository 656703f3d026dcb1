import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { callApi, sendMessage, waitUntilIdle } from "./conversation";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await app.setFaults({ pace: 0 });
});
afterAll(() => app?.stop());

const reply = (text: string) => page.getByRole("log").getByText(text).last();

test("the abilities suggestion is answered with one introduction, and help with the grouped list", async () => {
  await sendSuggestion("Abe", "What can you do for me?");
  await reply("for the full list").waitFor();
  await waitUntilIdle(page);
  expect(await page.getByRole("log").getByText("no language model").count()).toBe(1);

  await sendMessage(page, "help");
  await reply("Plans and memory").waitFor();
  await page.getByRole("cell", { name: "read `notes.txt`" }).waitFor();
});

test("the computer suggestion lists the workspace", async () => {
  await sendSuggestion("Cleo", "Show me what's on your computer");
  await reply("is still empty").waitFor();
  await waitUntilIdle(page);

  await sendMessage(page, "run `touch todo.$((6 * 7))`\nShow me what's on your computer");
  await page.getByRole("button", { name: "Allow once" }).click();
  await reply("todo.42").waitFor();
});

test("the set-up suggestion asks for the user's name, which later replies use", async () => {
  await sendSuggestion("Seth", "Help me set you up for my work");
  const answer = page.getByRole("log").getByRole("textbox");
  await answer.fill("Sam");
  await answer.press("Enter");
  await reply("change how I answer").waitFor();
  await waitUntilIdle(page);

  await sendMessage(page, "What can you do?");
  await reply("Sam, hello").waitFor();
});

/** Sends a suggestion as the first message to a new bot. */
async function sendSuggestion(botName: string, suggestion: string): Promise<void> {
  const { id } = (await callApi(page, "POST", "/api/bots", { name: botName })).bot;
  await page.locator(`[data-sidebar-bot-row="${id}"]`).click();
  const composer = page.getByRole("textbox", { name: `Message ${botName}` });
  await composer.waitFor();
  await page.getByRole("button", { name: suggestion }).click();
  await expect.poll(() => composer.inputValue()).toBe(suggestion);
  await composer.press("Enter");
}
