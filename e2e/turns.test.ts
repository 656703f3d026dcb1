import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import {
  callApi,
  makeBotSay,
  messageText,
  putToSleep,
  sendMessage,
  setUpBot,
  stopButton,
  waitUntilIdle,
} from "./conversation";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterEach(() => app.setFaults({}));
afterAll(() => app?.stop());

const LONG_TIMEOUT = { timeout: 120_000 };
const WORDS = Array.from({ length: 1000 }, (_, index) => `w${index}`);
/** Makes a reply last longer than the test's actions. */
const SLOW_REPLY = { pace: 200 };

const rows = () => page.getByRole("log").locator("[data-mid]");
const wakingNotice = () =>
  page
    .getByRole("log")
    .getByRole("status")
    .filter({ hasText: /computer/ });

async function replyWords(): Promise<readonly string[]> {
  const replies = await rows()
    .filter({ hasNot: page.locator(".bubble-user") })
    .allInnerTexts();
  return replies.join(" ").match(/\bw\d+\b/g) ?? [];
}

/** Waits until the reply has grown by more than 20 words. */
async function waitForMoreWords(): Promise<void> {
  const { length } = await replyWords();
  await expect.poll(async () => (await replyWords()).length, LONG_TIMEOUT).toBeGreaterThan(length + 20);
}

test("a reply is complete and not duplicated after a reload and a broken connection", async () => {
  await setUpBot(app, page, "Ada");
  await app.setFaults(SLOW_REPLY);
  await sendMessage(page, `say: ${WORDS.join(" ")}`);
  await waitForMoreWords();
  await page.reload();
  await stopButton(page).waitFor();
  await waitForMoreWords();
  const rejected = page.waitForResponse((response) => response.url().includes("/global/event") && !response.ok());
  await app.setFaults({ ...SLOW_REPLY, eventStream: "cut" });
  await rejected;
  await app.setFaults({ pace: 3 });
  await waitUntilIdle(page);
  await expect.poll(replyWords, LONG_TIMEOUT).toEqual(WORDS);
  const ids = await rows().evaluateAll((all) => all.map((row) => row.getAttribute("data-mid")));
  expect(ids).toEqual([...new Set(ids)]);
});

test("a platform restart during a reply is reported in the thread, and the next message works", async () => {
  await setUpBot(app, page, "Ben");
  await app.setFaults(SLOW_REPLY);
  await sendMessage(page, `say: ${WORDS.join(" ")}`);
  await waitForMoreWords();
  await app.restart();
  await page.getByRole("log").getByText("stopped before this turn had ended").waitFor();
  await waitUntilIdle(page);
  await makeBotSay(page, "Here again");
});

test("a message to a sleeping computer is delivered once across a reload, and never if it was stopped", async () => {
  const bot = await setUpBot(app, page, "Cleo");
  await app.setFaults({ wake: 600_000 });
  await putToSleep(page, bot);
  await sendMessage(page, "say: Good morning");
  await wakingNotice().waitFor();
  await page.reload();
  await app.setFaults({});
  await messageText(page, "Good morning").waitFor();
  await waitUntilIdle(page);

  await app.setFaults({ wake: 600_000 });
  await putToSleep(page, bot);
  await sendMessage(page, "say: Never said");
  await wakingNotice().waitFor();
  await stopButton(page).click();
  await waitUntilIdle(page);
  await page.goto("about:blank");
  await app.restart(); // Resets the injected wake delay.
  await page.goto(app.address);
  await makeBotSay(page, "Awake");
  const { messages } = (await callApi(page, "GET", `/api/bots/${bot.id}`)).bot;
  expect(messages.flatMap((row) => (row.kind === "text" ? row.text : [])).slice(-6)).toEqual([
    "say: Good morning",
    "Good morning",
    "say: Never said",
    "⚠ This message was not sent",
    "say: Awake",
    "Awake",
  ]);
});

test("a second window lists a thread created in the first, with its reply", async () => {
  const { id } = await setUpBot(app, page, "Dora");
  const second = await app.open();
  await messageText(second, "I am Dora").waitFor();
  await app.setFaults({ pace: 0 });
  const { threadId } = (await callApi(page, "POST", `/api/bots/${id}/tasks`)).bot;
  await callApi(page, "POST", `/api/bots/${id}/messages`, { threadId, text: "say: Elsewhere" });
  await second.locator(`[data-sidebar-thread-row="${threadId}"]`).click();
  await messageText(second, "Elsewhere").waitFor();
  await second.close();
});

test("ten working threads do not block other requests", async () => {
  await setUpBot(app, page, "Emil");
  const path = `/api/bots/${(await callApi(page, "POST", "/api/bots", { name: "Busy" })).bot.id}`;
  for (let count = 0; count < 10; count++) {
    const { threadId } = (await callApi(page, "POST", `${path}/tasks`)).bot;
    await callApi(page, "POST", `${path}/messages`, { threadId, text: "think for 600 seconds" });
  }
  const busyThreads = async () =>
    (await callApi(page, "GET", path)).bot.tasks.filter(({ busy, title }) => busy && /Think/.test(title));
  await expect.poll(busyThreads, LONG_TIMEOUT).toHaveLength(10);
  await makeBotSay(page, "Still here");
  await callApi(page, "DELETE", path);
});
