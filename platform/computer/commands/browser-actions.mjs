import { mkdir, writeFile } from "node:fs/promises";
import { dirname, resolve } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { listTargets, revealTarget } from "./page-targets.mjs";

/**
 * @typedef {import("./browser-page.mjs").Page} Page
 * @typedef {(page: Page, args: string[], folder: string) => Promise<string>} Run Returns the text to print.
 * @typedef {{ ref: string, kind: string, label: string }} Target
 */

const MAX_WAIT_MS = 60_000;
const KEY_CODES = new Map(
  Object.entries({
    ...{ Backspace: 8, Tab: 9, Enter: 13, Escape: 27, Delete: 46, PageUp: 33, PageDown: 34, End: 35, Home: 36 },
    ...{ ArrowLeft: 37, ArrowUp: 38, ArrowRight: 39, ArrowDown: 40 },
  }),
);

/** @type {Run} */
async function open(page, [address = ""]) {
  const scheme = /^(?:localhost|127\.|0\.0\.0\.0)/.test(address) ? "http" : "https";
  const url = /^[a-z]+:\/\//i.test(address) ? address : `${scheme}://${address}`;
  const { errorText } = await page.send("Page.navigate", { url });
  if (errorText) throw new Error(`${url} can't be opened (${errorText})`);
  await page.waitForNavigation();
  return `Opened ${url}`;
}

/** @type {Run} */
async function click(page, [target = ""]) {
  const { x, y } = await locate(page, target);
  for (const type of ["mouseMoved", "mousePressed", "mouseReleased"]) {
    await page.send("Input.dispatchMouseEvent", { type, x, y, button: "left", clickCount: 1 });
  }
  await page.waitForNavigation();
  return `Clicked ${target}`;
}

/** @type {Run} */
async function hover(page, [target = ""]) {
  const { x, y } = await locate(page, target);
  await page.send("Input.dispatchMouseEvent", { type: "mouseMoved", x, y });
  return `Pointing at ${target}`;
}

/** @type {Run} */
async function fill(page, [target = "", ...words]) {
  const { isEditable } = await locate(page, target, { selectsText: true });
  if (!isEditable) throw new Error(`${target} is not a text field`);
  await page.send("Input.insertText", { text: words.join(" ") });
  return `Filled ${target}`;
}

/** @type {Run} */
async function press(page, [name = ""]) {
  const key = name === "Space" ? " " : name;
  const windowsVirtualKeyCode = key.length === 1 ? key.toUpperCase().charCodeAt(0) : KEY_CODES.get(key);
  if (!windowsVirtualKeyCode) throw new Error(`Unknown key: ${name}`);
  const text = key.length === 1 ? key : key === "Enter" ? "\r" : undefined;
  await page.send("Input.dispatchKeyEvent", { type: "keyDown", key, windowsVirtualKeyCode, text });
  await page.send("Input.dispatchKeyEvent", { type: "keyUp", key, windowsVirtualKeyCode });
  await page.waitForNavigation();
  return `Pressed ${name}`;
}

/** @type {Run} */
async function scroll(page, [direction]) {
  if (direction !== "down" && direction !== "up") throw new Error("Scroll down or up");
  const scrollScreens = (/** @type {number} */ count) => scrollBy({ top: count * innerHeight, behavior: "instant" });
  await page.evaluate(scrollScreens, direction === "down" ? 0.8 : -0.8);
  return `Scrolled ${direction}`;
}

/** @type {Run} */
async function pause(_page, [milliseconds = ""]) {
  if (!/^\d+$/.test(milliseconds) || Number(milliseconds) > MAX_WAIT_MS) {
    throw new Error(`Wait between 0 and ${MAX_WAIT_MS} milliseconds`);
  }
  await wait(Number(milliseconds));
  return `Waited ${milliseconds} ms`;
}

/** @type {Run} */
async function back(page) {
  const { currentIndex, entries } = await page.send("Page.getNavigationHistory");
  const previous = entries[currentIndex - 1];
  if (!previous || previous.url === "about:blank") throw new Error("There is no page to go back to");
  await page.send("Page.navigateToHistoryEntry", { entryId: previous.id });
  await page.waitForNavigation();
  return `Went back to ${previous.url}`;
}

/** @type {Run} */
async function snapshot(page) {
  const heading = await page.evaluate(() => `${document.title}\n${location.href}`);
  // biome-ignore lint/performance/useDomNodeTextContent: the rendered text is wanted, without scripts and hidden parts
  const text = await page.evaluate(() => document.body?.innerText ?? "");
  /** @type {Target[]} */
  const targets = await page.evaluate(listTargets);
  const lines = targets.map(({ ref, kind, label }) => `[${ref}] ${kind} ${JSON.stringify(label)}`);
  return [heading, text, lines.join("\n")].map((part) => part.trim()).join("\n\n");
}

/** @type {Run} */
async function screenshot(page, [file = ""], folder) {
  const path = resolve(folder, file);
  const format = /\.jpe?g$/i.test(path) ? "jpeg" : /\.webp$/i.test(path) ? "webp" : "png";
  const { data } = await page.send("Page.captureScreenshot", { format });
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, data, "base64");
  return `Saved ${path}`;
}

/**
 * Finds a target in the page: a reference that `snapshot` printed, the label of a link, button or field, or a CSS
 * selector.
 */
async function locate(/** @type {Page} */ page, /** @type {string} */ target, { selectsText = false } = {}) {
  /** @type {Target[]} */
  const targets = await page.evaluate(listTargets);
  const listed = targets.find(({ ref, label }) => [ref, `@${ref}`, `[${ref}]`, label].includes(target));
  const found = await page.evaluate(revealTarget, listed ? `[data-agent-ref=${listed.ref}]` : target, selectsText);
  if (!found) throw new Error(`Nothing on the page matches ${target}`);
  return found;
}

/** @type {ReadonlyMap<string, { parameters: string[], run: Run }>} */
export const ACTIONS = new Map([
  ["open", { parameters: ["ADDRESS"], run: open }],
  ["click", { parameters: ["TARGET"], run: click }],
  ["hover", { parameters: ["TARGET"], run: hover }],
  ["fill", { parameters: ["TARGET", "TEXT"], run: fill }],
  ["press", { parameters: ["KEY"], run: press }],
  ["scroll", { parameters: ["down|up"], run: scroll }],
  ["wait", { parameters: ["MS"], run: pause }],
  ["back", { parameters: [], run: back }],
  ["snapshot", { parameters: [], run: snapshot }],
  ["screenshot", { parameters: ["FILE"], run: screenshot }],
]);

export const USAGE = [
  "Use one of these commands:",
  ...[...ACTIONS].map(([name, { parameters }]) => `  ${[name, ...parameters].join(" ")}`),
  "A target is a CSS selector, a reference that snapshot printed, or a label.",
].join("\n");
