import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  await app.faults({ pace: 0 });
  page = await app.signIn();
  await say("hello");
  await transcript().getByText("small agent").waitFor();
  await isFree();
  await app.faults({});
});
afterEach(() => app.faults({}));
afterAll(() => app?.stop());

const transcript = () => page.getByRole("log");
const rows = () => transcript().locator("[data-mid]");
const stopButton = () => page.getByRole("button", { name: "Stop this turn" }).last();

async function say(text: string): Promise<void> {
  const field = page.getByRole("textbox", { name: /^Message / });
  await field.fill(text);
  await field.press("Enter");
}

/** Waits until the bot has nothing more to do. */
async function isFree(): Promise<void> {
  await stopButton().waitFor({ state: "detached", timeout: 40_000 });
}

test("a reply is whole and stands there once, though the page was reloaded and its connection broke", async () => {
  const words = Array.from({ length: 400 }, (_, index) => `w${index}`);
  await say(`say: ${words.join(" ")}`);
  await transcript().getByText("w20 ").nth(1).waitFor(); // the first is the question
  await page.reload();
  await transcript().getByText("w60 ").last().waitFor();
  await app.faults({ eventStream: "cut" });
  await page.waitForTimeout(2000);
  await app.faults({});
  await isFree();
  expect((await rows().last().innerText()).match(/\bw\d+\b/g)).toEqual(words);
  const ids = await rows().evaluateAll((all) => all.map((row) => row.getAttribute("data-mid")));
  expect(ids).toEqual([...new Set(ids)]);
});

test("after a restart of the platform in mid-reply the thread says what happened, and the next message works", async () => {
  await say("answer in 500 words");
  await page.waitForTimeout(1500);
  await app.restart();
  await transcript().getByText("stopped before this turn had ended").waitFor({ timeout: 40_000 });
  await isFree();
  await say("say: Here again");
  await transcript().getByText("Here again", { exact: true }).waitFor();
});

test("a message to a sleeping computer is delivered once, whatever page does it, and a stopped one is not", async () => {
  const sleep = () =>
    page.evaluate(async () => {
      const { bots } = await (await fetch("/api/bots")).json();
      await window.orvaneSdk?.session(bots[0].id, bots[0].threadId).stop();
    });
  await app.faults({ wake: 3000 });
  await sleep();
  await say("say: Good morning");
  await transcript().getByText("say: Good morning").waitFor();
  await page.waitForTimeout(300);
  await page.reload();
  await transcript().getByText("Good morning", { exact: true }).waitFor();
  await isFree();
  expect(await transcript().getByText("Good morning", { exact: true }).count()).toBe(1);
  await sleep();
  await say("say: Never said");
  await page.waitForTimeout(1000);
  await stopButton().click();
  await isFree();
  await page.waitForTimeout(4000);
  expect(await transcript().getByText("Never said", { exact: true }).count()).toBe(0);
});

test("ten threads at work leave room for everything else", async () => {
  const threads = await page.evaluate(async () => {
    const ask = async (path: string, body: object) =>
      (await fetch(path, { method: "POST", body: JSON.stringify(body) })).json();
    const { bots } = await (await fetch("/api/bots")).json();
    const path = `/api/bots/${bots[1].id}`;
    const made = [];
    for (let count = 0; count < 10; count++) made.push((await ask(`${path}/tasks`, {})).bot.threadId);
    for (const threadId of made) await ask(`${path}/messages`, { threadId, text: "answer in 300 words" });
    return made;
  });
  expect(new Set(threads).size).toBe(10);
  await page.waitForTimeout(1000);
  await say("say: Still here");
  await transcript().getByText("Still here", { exact: true }).waitFor();
});
