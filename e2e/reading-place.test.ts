import type { Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { writeLongThread } from "./long-thread";

/** What happened to the messages in view, from one frame to the next, in pixels. */
interface Movement {
  /** The furthest that a message has gone up and down on the screen. */
  readonly up: number;
  readonly down: number;
  /** The most that two messages moved apart within a frame. */
  readonly apart: number;
  /** How far the end was out of view at most. */
  readonly behind: number;
}

declare global {
  interface Window {
    /** Watches the thread until the answer is called. */
    watchThread(): () => Movement;
  }
}

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await page.waitForFunction(() => window.orvaneSdk);
  await writeLongThread(app, page, 100);
  await page.evaluate(installWatch);
});
afterAll(() => app?.stop());
beforeEach(async () => {
  for (const bot of [/^Milo/, /^Juno/]) await page.getByRole("button", { name: bot }).click();
  await page.getByText("Answer 99.").last().waitFor();
});

const thread = () => page.getByRole("log");
const jumpToLatest = () => page.getByRole("button", { name: "Jump to latest messages" });
const isWorking = () => page.getByText("is working");

async function watch(deed: () => Promise<unknown>): Promise<Movement> {
  const watching = await page.evaluateHandle(() => window.watchThread());
  await deed();
  return watching.evaluate((stop) => stop());
}

async function turnWheel(pixels: number): Promise<void> {
  await thread().hover();
  await page.mouse.wheel(0, pixels);
  await page.waitForTimeout(100);
}

async function beginReply(words: number): Promise<void> {
  await page.getByRole("textbox", { name: /^Message / }).fill(`answer in ${words} words`);
  await page.keyboard.press("Enter");
  await page.getByText("Writing…").waitFor();
}

test("a reply is followed until the wheel is turned; then the thread stands still to the pixel", async () => {
  await beginReply(300);
  const followed = await watch(() => page.waitForTimeout(2000));
  expect(followed.behind).toBeLessThan(1);
  expect(followed.up).toBeGreaterThan(0);

  await turnWheel(-100);
  const height = () => thread().evaluate(({ scrollHeight }) => scrollHeight);
  const before = await height();
  const read = await watch(() => isWorking().waitFor({ state: "detached" }));
  expect(await height()).toBeGreaterThan(before + 100);
  expect(read).toMatchObject({ up: 0, down: 0, apart: 0 });

  await jumpToLatest().click();
  await expect.poll(async () => (await watch(() => page.waitForTimeout(50))).behind).toBeLessThan(1);
});

test("earlier messages come above without moving what is read", async () => {
  const drawn = () => page.locator("[data-mid]").count();
  expect(await drawn()).toBeLessThanOrEqual(120);
  const movement = await watch(async () => {
    for (let turn = 0; turn < 200 && !(await page.getByText("Question 0,").isVisible()); turn++) await turnWheel(-400);
  });
  expect(movement).toMatchObject({ up: 0, apart: 0 });
  expect(movement.down).toBeLessThanOrEqual(400);
  expect(await drawn()).toBeLessThan(150);
});

test("another width of the window and a late picture leave the line that is read where it is", async () => {
  await turnWheel(-2000);
  const first = thread().locator("[data-mid]", { hasText: "Question 9" }).first();
  await first.evaluate((element) => element.scrollIntoView());
  await page.waitForTimeout(100);
  const top = async () => Math.round((await first.boundingBox())?.y ?? Number.NaN);
  const before = await top();
  await page.setViewportSize({ width: 800, height: 750 });
  await page.waitForTimeout(200);
  expect(await top()).toBe(before);
  await first.evaluate((element) => {
    const picture = document.createElement("p");
    picture.style.height = "321px";
    element.previousElementSibling?.append(picture);
  });
  await page.waitForTimeout(100);
  expect(await top()).toBe(before);
  await page.setViewportSize({ width: 1100, height: 750 });
});

test("a search leads to words said long ago, and stays there while a reply is written", async () => {
  await beginReply(200);
  await page.keyboard.press("Control+f");
  await page.getByRole("searchbox", { name: "Find in conversation" }).fill("Answer 5.");
  await page.getByText("1 of 1").waitFor();
  const found = page.getByText("Answer 5.");
  await found.waitFor();
  await page.waitForTimeout(500);
  const movement = await watch(() => isWorking().waitFor({ state: "detached" }));
  expect(movement).toMatchObject({ up: 0, down: 0 });
  expect(await found.isVisible()).toBe(true);
  await page.getByRole("button", { name: "Close find" }).click();
});

function installWatch(): void {
  window.watchThread = () => {
    const column = document.querySelector("[role=log]");
    if (!column) throw new Error("No thread is shown");
    let tops = new Map<Element, number>();
    let movement = { up: 0, down: 0, apart: 0, behind: 0 };
    let isOver = false;
    const look = () => {
      const view = column.getBoundingClientRect();
      const now = new Map<Element, number>();
      for (const message of column.querySelectorAll("[data-mid]")) {
        const { top, bottom } = message.getBoundingClientRect();
        if (bottom > view.top && top < view.bottom) now.set(message, top);
      }
      const moves = [...now].flatMap(([message, top]) => {
        const before = tops.get(message);
        return before === undefined ? [] : top - before;
      });
      const [least, most] = [Math.min(0, ...moves), Math.max(0, ...moves)];
      const apart = moves.length > 0 ? Math.max(...moves) - Math.min(...moves) : 0;
      movement = {
        up: Math.max(movement.up, -least),
        down: Math.max(movement.down, most),
        apart: Math.max(movement.apart, apart),
        behind: Math.max(movement.behind, column.scrollHeight - column.clientHeight - column.scrollTop),
      };
      tops = now;
    };
    const next = () => {
      // An observer reports first right before the frame is painted, after those that were there before it.
      const observer = new ResizeObserver(() => {
        observer.disconnect();
        if (isOver) return;
        look();
        requestAnimationFrame(next);
      });
      observer.observe(column);
    };
    requestAnimationFrame(next);
    return () => {
      isOver = true;
      return movement;
    };
  };
}
