import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { ask, haveSaid, meetBot, putToSleep, said, stopButton, untilFree, write } from "./talk";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterEach(() => app.faults({}));
afterAll(() => app?.stop());

const PATIENT = { timeout: 30_000 };
const WORDS = Array.from({ length: 1000 }, (_, index) => `w${index}`);

const rows = () => page.getByRole("log").locator("[data-mid]");
const waking = () =>
  page
    .getByRole("log")
    .getByRole("status")
    .filter({ hasText: /computer/ });

async function wordsSaid(): Promise<readonly string[]> {
  const replies = await rows()
    .filter({ hasNot: page.locator(".bubble-user") })
    .allInnerTexts();
  return replies.join(" ").match(/\bw\d+\b/g) ?? [];
}

/** Waits until the reply has grown by more than 20 words. */
async function untilMoreIsSaid(): Promise<void> {
  const { length } = await wordsSaid();
  await expect.poll(async () => (await wordsSaid()).length, PATIENT).toBeGreaterThan(length + 20);
}

test("a reply is complete and not duplicated after a reload and a broken connection", async () => {
  await meetBot(app, page, "Ada");
  await app.faults({ pace: 50 });
  await write(page, `say: ${WORDS.join(" ")}`);
  await untilMoreIsSaid();
  await page.reload();
  await stopButton(page).waitFor();
  await untilMoreIsSaid();
  const refused = page.waitForResponse((response) => response.url().includes("/global/event") && !response.ok());
  await app.faults({ pace: 50, eventStream: "cut" });
  await refused;
  await app.faults({ pace: 3 });
  await untilFree(page);
  await expect.poll(wordsSaid, PATIENT).toEqual(WORDS);
  const ids = await rows().evaluateAll((all) => all.map((row) => row.getAttribute("data-mid")));
  expect(ids).toEqual([...new Set(ids)]);
});

test("a platform restart during a reply is reported in the thread, and the next message works", async () => {
  await meetBot(app, page, "Ben");
  await write(page, `say: ${WORDS.join(" ")}`);
  await untilMoreIsSaid();
  await app.restart();
  await page.getByRole("log").getByText("stopped before this turn had ended").waitFor({ timeout: 40_000 });
  await untilFree(page);
  await haveSaid(page, "Here again");
});

test("a message to a sleeping computer is delivered once across a reload, and never if it was stopped", async () => {
  const bot = await meetBot(app, page, "Cleo");
  await app.faults({ wake: 3000 });
  await putToSleep(page, bot);
  await write(page, "say: Good morning");
  await waking().waitFor();
  await page.reload();
  await said(page, "Good morning").waitFor();
  await untilFree(page);

  await app.faults({ wake: 600_000 });
  await putToSleep(page, bot);
  await write(page, "say: Never said");
  await waking().waitFor();
  await stopButton(page).click();
  await untilFree(page);
  await page.goto("about:blank");
  await app.restart(); // resets the injected wake delay
  await page.goto(app.address);
  await haveSaid(page, "Awake");
  const { messages } = (await ask(page, "GET", `/api/bots/${bot.id}`)).bot;
  expect(messages.flatMap((row) => (row.kind === "text" ? row.text : [])).slice(-6)).toEqual([
    "I am Cleo",
    "say: Good morning",
    "Good morning",
    "say: Never said",
    "say: Awake",
    "Awake",
  ]);
});

test("a second window lists a thread created in the first, with its reply", async () => {
  const { id } = await meetBot(app, page, "Dora");
  const second = await app.open();
  await said(second, "I am Dora").waitFor();
  await app.faults({ pace: 0 });
  const { threadId } = (await ask(page, "POST", `/api/bots/${id}/tasks`)).bot;
  await ask(page, "POST", `/api/bots/${id}/messages`, { threadId, text: "say: Elsewhere" });
  await second.locator(`[data-sidebar-thread-row="${threadId}"]`).click();
  await said(second, "Elsewhere").waitFor();
  await second.close();
});

test("ten working threads do not block other requests", async () => {
  await meetBot(app, page, "Emil");
  const path = `/api/bots/${(await ask(page, "POST", "/api/bots", { name: "Busy" })).bot.id}`;
  for (let count = 0; count < 10; count++) {
    const { threadId } = (await ask(page, "POST", `${path}/tasks`)).bot;
    await ask(page, "POST", `${path}/messages`, { threadId, text: "think for 120 seconds" });
  }
  const atWork = async () =>
    (await ask(page, "GET", path)).bot.tasks.filter(({ busy, title }) => busy && /Think/.test(title));
  await expect.poll(atWork, PATIENT).toHaveLength(10);
  await haveSaid(page, "Still here");
  await ask(page, "DELETE", path);
});
