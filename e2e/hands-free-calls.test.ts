import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

async function speakText(page: Page, text: string): Promise<void> {
  await page.getByLabel("You say").fill(text);
  await page.getByRole("button", { name: "Say it" }).click();
}

/** Speaks `text`, and waits until each reply has been displayed. A reply is only visible while it is spoken. */
async function sayAndHear(page: Page, text: string, ...replies: readonly string[]): Promise<void> {
  const heard = replies.map((reply) => page.getByRole("dialog").getByText(reply).waitFor());
  await Promise.all([...heard, speakText(page, text)]);
}

/** Prevents the bots' voices from starting, so that they cannot end before a test interrupts them. */
const holdVoices = (page: Page) =>
  page.evaluate(() => window.galleryServer?.setFaults({ delayMs: 600_000, only: "/api/tts/" }));

test("a bot's reply is read aloud, then the call listens again, until the user hangs up", async () => {
  const page = await app.open("/gallery?screen=hands-free-call");
  const call = page.getByRole("dialog");
  await call.getByText("Say something…").waitFor();
  await sayAndHear(page, "what is new", "The report is ready.");
  await call.getByText("Say something…").waitFor();
  await holdVoices(page);
  await speakText(page, "and now");
  await call.getByRole("button", { name: "Interrupt" }).click();
  await call.getByText("Say something…").waitFor();
  await page.keyboard.press("Escape");
  await call.waitFor({ state: "detached" });
});

test("a group answers in turn, if it was addressed", async () => {
  const page = await app.open("/gallery?screen=hands-free-group-call");
  const call = page.getByRole("dialog");
  await call.getByText("Say a name").waitFor();
  await speakText(page, "status please");
  await call.getByText(/^Say a member's name — .* — or say everyone\.$/).waitFor();
  await sayAndHear(page, "hey everyone, status please", "The report is ready.", "tomorrow morning.");
  await call.getByText("Say a name").waitFor();
  expect(await call.getByRole("alert").count()).toBe(0);

  // Space interrupts the voice, unless a button has the focus.
  await holdVoices(page);
  await speakText(page, "hey everyone, status please");
  await call.getByRole("button", { name: "Interrupt" }).waitFor();
  await call.getByRole("button", { name: "Hang up" }).last().press("Space");
  await call.waitFor({ state: "detached" });
});
