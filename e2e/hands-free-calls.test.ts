import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function say(page: Page, text: string): Promise<void> {
  await page.getByLabel("You say").fill(text);
  await page.getByRole("button", { name: "Say it" }).click();
}

test("a bot's reply is read aloud, then the call listens again, until the user hangs up", async () => {
  const page = await app.open("/gallery?screen=hands-free-call");
  const call = page.getByRole("dialog");
  await call.getByText("Say something…").waitFor();
  await say(page, "what is new");
  await call.getByText("The report is ready.").waitFor();
  await call.getByText("Say something…").waitFor();
  await say(page, "and now");
  await call.getByRole("button", { name: "Interrupt" }).click();
  await call.getByText("Say something…").waitFor();
  await page.keyboard.press("Escape");
  await call.waitFor({ state: "detached" });
});

test("a group answers in turn, if it was addressed", async () => {
  const page = await app.open("/gallery?screen=hands-free-group-call");
  const call = page.getByRole("dialog");
  await call.getByText("Say a name").waitFor();
  await say(page, "status please");
  await call.getByText(/^Say a member's name — .* — or say everyone\.$/).waitFor();
  await say(page, "hey everyone, status please");
  for (const reply of ["The report is ready.", "tomorrow morning."]) await call.getByText(reply).waitFor();
  await call.getByText("Say a name").waitFor();
  expect(await call.getByRole("alert").count()).toBe(0);

  // Space interrupts the voice, but it presses a button that has the focus.
  await say(page, "hey everyone, status please");
  await call.getByRole("button", { name: "Interrupt" }).waitFor();
  await call.getByRole("button", { name: "Hang up" }).last().press("Space");
  await call.waitFor({ state: "detached" });
});
