import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { stopButton } from "./conversation";
import { writeLongThread } from "./long-thread";

/** The movement of the visible messages between consecutive frames, in pixels. */
interface Movement {
  /** The largest upward and downward movement of any message. */
  readonly up: number;
  readonly down: number;
  /** The largest movement of two messages relative to each other. */
  readonly apart: number;
  /** The largest distance between the viewport and the bottom of the thread. */
  readonly behind: number;
}

declare global {
  interface Window {
    /** Starts recording movement. The returned function stops and returns the result. */
    watchThread(): () => Movement;
  }
}

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await page.waitForFunction(() => window.orvaneSdk);
  await writeLongThread(app, page, 101); // two messages more than are loaded at first
  await page.evaluate(installWatch);
});
afterAll(() => app?.stop());
beforeEach(async () => {
  await openBot("Milo");
  await openBot("Juno");
  await message("Answer 99.").waitFor();
});
afterEach(async () => {
  await page.setViewportSize({ width: 1100, height: 750 });
  await stopReply();
});

const thread = () => page.getByRole("log");
const message = (text: string) => thread().locator("[data-mid]", { hasText: text });
const jumpToLatest = () => page.getByRole("button", { name: "Jump to latest messages" });
const findField = () => page.getByRole("searchbox", { name: "Find in conversation" });
const height = () => thread().evaluate(({ scrollHeight }) => scrollHeight);
const hasFocus = (element: Locator) => element.evaluate((own) => own === document.activeElement);

async function openBot(name: string): Promise<void> {
  await page
    .getByRole("button", { name: new RegExp(`^${name}`) })
    .first()
    .click();
  await page.getByRole("log", { name: `Conversation with ${name}` }).waitFor();
}

async function recordMovement(action: () => Promise<unknown>): Promise<Movement> {
  const watching = await page.evaluateHandle(() => window.watchThread());
  await action();
  return watching.evaluate((stop) => stop());
}

/** Waits until scrolling has stopped. Counts frames rather than time, because a busy machine renders few frames. */
function scrollSettled(): Promise<void> {
  return thread().evaluate(async (column) => {
    for (let still = 0, top = Number.NaN; still < 6; top = column.scrollTop) {
      await new Promise(requestAnimationFrame);
      still = column.scrollTop === top ? still + 1 : 0;
    }
  });
}

async function scrollWheel(pixels: number): Promise<void> {
  await thread().hover();
  const turn = await thread().evaluateHandle((column) => ({
    hasCome: new Promise((resolve) => column.addEventListener("wheel", resolve, { once: true, passive: true })),
  }));
  await page.mouse.wheel(0, pixels);
  await turn.evaluate(async ({ hasCome }) => void (await hasCome));
  await scrollSettled();
}

/** Starts a reply long enough to stream until the test stops it. */
async function beginReply(): Promise<void> {
  await page.getByRole("textbox", { name: /^Message / }).fill("answer in 5000 words");
  await page.keyboard.press("Enter");
  await thread().getByText("Writing…").waitFor();
}

async function waitForReplyToGrow(): Promise<void> {
  const before = await height();
  await expect.poll(height).toBeGreaterThan(before + 100);
}

async function stopReply(): Promise<void> {
  const stop = stopButton(page);
  if (await stop.isVisible()) await stop.click();
  await stop.waitFor({ state: "detached" });
}

async function findInThread(words: string): Promise<void> {
  await page.keyboard.press("Control+f");
  await findField().fill(words);
  await page.getByText("1 of 1", { exact: true }).waitFor();
  await message(words).waitFor();
  await scrollSettled();
}

test("earlier messages are loaded and added above without moving the visible ones", async () => {
  await page.keyboard.press("Control+f");
  await findField().fill("zebra");
  await page.getByText("No matches in the newest messages").waitFor();
  await findField().fill("Answer 99.");
  await page.getByText("1 of 1+", { exact: true }).waitFor();
  await page.keyboard.press("Escape");
  const countRendered = () => page.locator("[data-mid]").count();
  expect(await countRendered()).toBeLessThanOrEqual(120);
  // The first messages load slowly, so that the user reaches the top before them.
  let letThrough = () => {};
  const held = new Promise<void>((resolve) => {
    letThrough = resolve;
  });
  await page.route("**/assets/older-messages-*", (route) => held.then(() => route.continue()));
  const scrollUpUntil = (isReached: () => Promise<boolean>) =>
    expect.poll(() => scrollWheel(-500).then(isReached)).toBe(true);
  const movement = await recordMovement(async () => {
    await scrollUpUntil(() => thread().evaluate(({ scrollTop }) => scrollTop === 0));
    letThrough();
    await scrollUpUntil(() => message("Question 0,").isVisible());
  });
  expect(movement).toMatchObject({ up: 0, apart: 0 });
  expect(movement.down).toBeLessThanOrEqual(500);
  await expect.poll(countRendered).toBeLessThan(150);
  // Old messages rendered by scrolling must not be announced by screen readers.
  expect(await thread().locator('[data-mid]:not([aria-live="off"] *)').count()).toBe(0);
});

test("a selection over the whole thread includes the messages that were not rendered", async () => {
  await message("Answer 99.").getByText("Answer 99.").click();
  await thread().evaluate((log) => log.scrollTo(0, 300));
  const between = message("Answer 70.");
  await expect.poll(() => between.count()).toBe(0);
  await message("Answer 45.")
    .getByText("Answer 45.")
    .click({ modifiers: ["Shift"] });
  await between.waitFor({ state: "attached" });
  const selected = await page.evaluate(() =>
    document
      .getSelection()
      ?.toString()
      .match(/^Answer \d+/gm),
  );
  expect(selected?.slice(0, -1)).toEqual(Array.from({ length: 53 }, (_, index) => `Answer ${46 + index}`));
});

test("text that is selected down to the Jump to latest button ends there, not at the end of the thread", async () => {
  await scrollWheel(-1000);
  const { x = 0, y = 0 } = (await jumpToLatest().boundingBox()) ?? {};
  await page.mouse.move(x, y - 150);
  await page.mouse.down();
  await page.mouse.move(x + 10, y + 10, { steps: 3 });
  await page.mouse.up();
  const selected = await page.evaluate(() => getSelection()?.toString());
  expect(selected).toContain("It takes a few lines");
  expect(selected).not.toContain("Answer 99.");
});

test("copying a thread with messages that are not loaded says that they are missing", async () => {
  await thread().press("Control+a");
  await page.keyboard.press("Control+c");
  await page.getByText("Only part of this conversation was copied.").waitFor();
});

test("a window resize and a late-loading image do not move the visible line", async () => {
  await scrollWheel(-2000);
  const read = message("Question 90,");
  await read.evaluate((element) => element.scrollIntoView());
  await scrollSettled();
  const topOfMessage = async () => Math.round((await read.boundingBox())?.y ?? Number.NaN);
  const before = await topOfMessage();
  await page.setViewportSize({ width: 800, height: 750 });
  await scrollSettled();
  expect(await topOfMessage()).toBe(before);
  await message("Answer 89.").evaluate((element) => {
    const picture = document.createElement("p");
    picture.style.height = "321px";
    element.append(picture);
  });
  await scrollSettled();
  expect(await topOfMessage()).toBe(before);
});

test("keyboard navigation continues from the scroll position and never loses the focus", async () => {
  await findInThread("Answer 70.");
  await page.keyboard.press("Escape");
  await expect.poll(() => hasFocus(message("Answer 70.").getByRole("article"))).toBe(true);

  await thread().focus();
  const tabbed = await recordMovement(() => page.keyboard.press("Tab").then(scrollSettled));
  expect(tabbed).toMatchObject({ up: 0, down: 0 });
  expect(await thread().locator("button:focus").count()).toBe(1);

  await jumpToLatest().press("Enter");
  await expect.poll(() => hasFocus(thread())).toBe(true);
  await scrollSettled();
  await page.getByRole("textbox", { name: /^Message / }).press("PageUp");
  await jumpToLatest().waitFor();
});

test("find jumps to an old message, and the view stays there while a reply streams", async () => {
  await beginReply();
  await findInThread("Answer 5.");
  expect(await recordMovement(() => page.waitForTimeout(1000))).toMatchObject({ up: 0, down: 0 });
  expect(await message("Answer 5.").isVisible()).toBe(true);

  // Reaching the last rendered message must not count as reaching the end of the thread.
  const later = page.getByRole("button", { name: /^Show later messages/ });
  for (let turn = 0; turn < 4; turn++) await scrollWheel(5000);
  await stopReply();
  await thread().getByText("is working").waitFor({ state: "detached" });
  await scrollWheel(5000);
  expect(await jumpToLatest().isVisible()).toBe(true);
  expect(await recordMovement(() => later.click().then(scrollSettled))).toMatchObject({ up: 0, down: 0 });
  expect(await message("Question 60,").isVisible()).toBe(true);

  // Switching threads closes an open find bar.
  await openBot("Milo");
  expect(await findField().count()).toBe(0);
  expect(await page.getByRole("button", { name: "Find in conversation" }).count()).toBe(1);
});

test("the view follows a streaming reply until the user scrolls, then does not move at all", async () => {
  await beginReply();
  const followed = await recordMovement(waitForReplyToGrow);
  expect(followed.behind).toBeLessThan(1);
  expect(followed.up).toBeGreaterThan(0);

  await scrollWheel(-100);
  expect(await recordMovement(waitForReplyToGrow)).toMatchObject({ up: 0, down: 0, apart: 0 });

  const messageBox = page.getByRole("textbox", { name: /^Message / });
  await messageBox.focus();
  await jumpToLatest().click();
  await expect.poll(async () => (await recordMovement(() => page.waitForTimeout(50))).behind).toBeLessThan(1);
  await jumpToLatest().waitFor({ state: "detached" });
  expect(await hasFocus(messageBox)).toBe(true);
});

test("editing the user's last message scrolls it into view, although a longer reply is below it", async () => {
  await page.setViewportSize({ width: 1100, height: 240 });
  const isInView = (element: Locator) =>
    element.evaluate((own) => {
      const { x, y } = own.getBoundingClientRect();
      return own.contains(document.elementFromPoint(x + 9, y + 9));
    });
  await expect.poll(() => isInView(thread().getByRole("article", { name: "You" }).last())).toBe(false);
  await page.getByRole("textbox", { name: /^Message / }).press("ArrowUp");
  const editor = page.getByRole("textbox", { name: "Edit message" });
  await expect.poll(() => isInView(editor)).toBe(true);

  // The user can still scroll down to the reply, also while it grows.
  await thread().hover();
  await page.mouse.wheel(0, 9999);
  await expect.poll(() => isInView(editor)).toBe(false);
  await page.setViewportSize({ width: 1100, height: 230 });
  await page.waitForTimeout(300);
  expect(await isInView(editor)).toBe(false);
  await editor.press("Escape");
});

test("the view still follows a thread that shrinks and grows between two frames", async () => {
  const filler = await thread().evaluateHandle((column) => {
    const last = document.createElement("div");
    last.style.height = "100px";
    column.firstElementChild?.append(last);
    return last;
  });
  await scrollSettled();
  await filler.evaluate((last) => {
    last.style.height = "0";
    last.getBoundingClientRect(); // Forces a layout, which clamps the scroll position.
    last.style.height = "400px";
  });
  await scrollSettled();
  expect((await recordMovement(scrollSettled)).behind).toBeLessThan(1);
  expect(await jumpToLatest().count()).toBe(0);
});

test("the view still follows while an input method replaces several lines of the draft", async () => {
  const messageBox = page.getByRole("textbox", { name: /^Message / });
  await messageBox.focus();
  const keyboard = await page.context().newCDPSession(page);
  for (const text of ["word ".repeat(60), "word ".repeat(61)]) {
    await keyboard.send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
    await scrollSettled();
    expect((await recordMovement(scrollSettled)).behind).toBeLessThan(1);
  }
  await messageBox.fill("");
});

test("a pinned message that is not loaded after a reload is loaded and shown by its bar", async () => {
  await thread().focus();
  await expect
    .poll(async () => {
      await scrollWheel(-5000);
      return message("Question 0,").isVisible();
    })
    .toBe(true);
  const question = thread().locator("article", { hasText: "Question 0," });
  await question.getByRole("button", { name: "Message actions" }).click();
  await question.getByRole("button", { name: "Pin message" }).click();
  await page.getByTitle("Jump to the pinned message").getByText("Question 0,").waitFor();
  await page.reload();
  await message("Answer 99.").waitFor();
  await page.getByRole("button", { name: "Jump to the pinned message" }).click();
  await expect.poll(() => message("Question 0,").isVisible()).toBe(true);
  await page.getByRole("button", { name: "Unpin message" }).first().click();
});

function installWatch(): void {
  window.watchThread = () => {
    const column = document.querySelector("[role=log]");
    if (!column) throw new Error("No thread is shown");
    let tops = new Map<Element, number>();
    let movement = { up: 0, down: 0, apart: 0, behind: 0 };
    let isOver = false;
    const sample = () => {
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
    const waitForFrame = () => {
      // A new ResizeObserver fires just before paint, after the app's own observers have run.
      const observer = new ResizeObserver(() => {
        observer.disconnect();
        if (isOver) return;
        sample();
        requestAnimationFrame(waitForFrame);
      });
      observer.observe(column);
    };
    requestAnimationFrame(waitForFrame);
    return () => {
      isOver = true;
      return movement;
    };
  };
}
