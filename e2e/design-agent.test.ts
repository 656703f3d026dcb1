import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type BoardFixture, type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { layer, placed } from "./design-canvas";

let window: DesignWindow;
let page: Page;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

const text = (id: string, name: string) => ({ id, name, text: name, style: placed(40, 40, 300, 60) });
const BOARDS: readonly BoardFixture[] = [
  { id: "home", name: "Home", tree: { children: [text("title", "Headline")] } },
  { id: "about", name: "About", tree: { children: [text("title", "Story")] } },
];

const panel = () => page.getByRole("region", { name: "Design agent" });
const button = (name: string | RegExp) => panel().getByRole("button", { name, exact: true });
const review = () => page.getByRole("toolbar", { name: "Changes from this reply" });
const selectLayer = (name: string) => page.getByRole("treeitem", { name, exact: true }).click();
const colorOf = (files: DesignFiles, board: string) => files.readBoard(board).children?.[0]?.style.color;
const boardNames = (files: DesignFiles) => files.readManifest().pages[0]?.artboards.map(({ name }) => name);

async function openDesign(): Promise<DesignFiles> {
  const files = await window.openDesign(BOARDS);
  await panel().getByPlaceholder("Ask the agent").waitFor();
  return files;
}

async function switchMode(mode: "Orvane" | "Design"): Promise<void> {
  await page.getByRole("button", { name: /Switch between Orvane, Code and Design/ }).click();
  await page.getByRole("menuitemradio", { name: new RegExp(`^${mode}`) }).click();
}

async function sendPrompt(words: string): Promise<void> {
  await panel().getByLabel("Prompt").fill(words);
  await page.keyboard.press("Enter");
}

test("a prompt about the selection changes it live, and its chat comes back with the board", async () => {
  const files = await openDesign();
  await selectLayer("Headline");
  const marked = page.locator('[data-overlay="agent"]').waitFor();
  await sendPrompt("set color of it to red");
  await marked;
  await panel().getByText("Edited home.json").first().waitFor();
  const card = panel().getByRole("region", { name: "1 artboard changed" });
  await card.getByText("Home › Headline").waitFor();
  await card.getByText("color: red").waitFor();
  expect(colorOf(files, "home")).toBe("red");
  await expectAccessible(page);
  await panel().getByLabel("Prompt").fill("set the text of");
  await panel().getByRole("article", { name: "You" }).click();
  await button("Keep").click();
  await review().waitFor({ state: "detached" });
  await page.keyboard.type(' "Headline"');
  await page.reload();
  await page.getByRole("treeitem", { name: "Home", exact: true }).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Ask the agent about this" }).click();
  await panel().getByRole("article", { name: "You" }).getByText("set color of it to red").waitFor();
  await page.keyboard.type(' to "Hello again"'); // continues the unsent prompt
  await page.keyboard.press("Enter");
  await expect.poll(() => files.readBoard("home").children?.[0]?.text).toBe("Hello again");
  await button("Send").waitFor();
});

test("boards are built one after another, reviewed one by one, and undone without the user's own edits", async () => {
  const files = await openDesign();
  const progress = panel()
    .getByText(/Building [0-2] of 3 boards/)
    .waitFor();
  await sendPrompt('make boards "Menu", "Prices", "Contact"');
  await progress;
  await button("Undo all").waitFor();
  expect(boardNames(files)).toEqual(["Home", "About", "Menu", "Prices", "Contact"]);

  await review().getByText("1 of 3").waitFor();
  await review().getByRole("button", { name: "Next change" }).click();
  await review().getByText("Prices").waitFor();
  await panel().getByLabel("Prompt").focus();
  await review().getByRole("button", { name: "Undo this" }).click();
  await review().getByText("of 2").waitFor();
  await page.keyboard.press("Space"); // Held to pan the canvas. It must not press the button again.
  expect(await panel().getByLabel("Prompt").inputValue()).toBe("");
  await expect.poll(() => boardNames(files)).toEqual(["Home", "About", "Menu", "Contact"]);

  await selectLayer("Story");
  await page.keyboard.press("Delete");
  await expect.poll(() => files.readBoard("about").children).toEqual([]);
  await review().getByRole("button", { name: "Undo reply" }).click();
  await expect.poll(() => boardNames(files)).toEqual(["Home", "About"]);
  expect(files.readBoard("about").children).toEqual([]);
  await page.keyboard.press("Control+z");
  await expect.poll(() => boardNames(files)).toEqual(["Home", "About", "Menu", "Contact"]);
});

test("a change that is behind the review toolbar is moved into view when it is shown", async () => {
  await openDesign();
  await sendPrompt('set color of "Headline" to red');
  await button("Undo all").waitFor();
  const topOf = async (shown: Locator) => (await shown.boundingBox())?.y ?? Number.NaN;
  const headline = layer(page, "title", "home");
  const toolbarTop = await topOf(review());
  await headline.hover();
  await page.mouse.wheel(0, (await topOf(headline)) - toolbarTop - 4);
  await expect.poll(() => topOf(headline)).toBeCloseTo(toolbarTop + 4, 0);
  await review().getByTitle("Show it on the canvas").click();
  await expect.poll(() => topOf(headline)).toBeGreaterThan(toolbarTop + 40);
  await panel().getByLabel("Prompt").fill("Now");
  await review().getByRole("button", { name: "Keep all" }).click();
  await page.keyboard.type(" what?");
  expect(await panel().getByLabel("Prompt").inputValue()).toBe("Now what?");
});

test("a turn whose board the user has edited since is not undone", async () => {
  const files = await openDesign();
  await sendPrompt('set color of "Headline" to red');
  await button("Undo all").waitFor();
  await selectLayer("Headline");
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => files.readBoard("home").children?.[0]?.style.left).toBe("41px");
  await button("Undo all").click();
  const refusal = panel().getByText(`Can't undo this turn: "Home" has changed since.`);
  await refusal.waitFor();
  expect(colorOf(files, "home")).toBe("red");
  await button("Keep").click();
  await refusal.waitFor({ state: "detached" });
});

test("a command waits for the user, and Stop ends a turn", async () => {
  const files = await openDesign();
  const isFileCreated = (name: string) => existsSync(join(files.folder, name));
  await sendPrompt("run `touch denied`");
  await button("Allow once").waitFor();
  await expectAccessible(page);
  await button("Deny").click();
  await button("Send").waitFor();
  expect(isFileCreated("denied")).toBe(false);

  await sendPrompt("run `touch allowed`");
  await button("Allow once").click();
  await expect.poll(() => isFileCreated("allowed")).toBe(true);
  await button("Send").waitFor();

  await sendPrompt('ask me "Which bread?" (Rye, Brioche)');
  await button("Brioche").click();
  await button("Submit").click();
  await panel().getByText("Answered", { exact: true }).waitFor();
  await button("Send").waitFor();

  await sendPrompt("run `touch stopped`");
  await button("Allow once").waitFor();
  await button("Stop").click();
  await panel().getByText("Closed", { exact: true }).waitFor();
  await button("Send").waitFor();

  await sendPrompt("stay silent for 70 seconds");
  await selectLayer("Headline");
  await button("Stop").click();
  await button("Stop").waitFor({ state: "detached" });
  await page.keyboard.type("Noo");
  await page.keyboard.press("Backspace"); // On the canvas, it would delete the selected layer.
  await button("Auto").click();
  await page.keyboard.type(", wait"); // The space must not press Auto again.
  expect(await panel().getByLabel("Prompt").inputValue()).toBe("No, wait");
  expect(await button("Auto").getAttribute("aria-pressed")).toBe("true");
  expect(files.readBoard("home").children).toHaveLength(1);

  await sendPrompt("stay silent for 70 seconds");
  await button("Stop").click();
  await button("Stop").waitFor({ state: "detached" });
  await layer(page, "title", "home").hover();
  await page.keyboard.press("t"); // The tool for texts.
  expect(await panel().getByLabel("Prompt").inputValue()).toBe("");
});

test("a turn goes on while the user is elsewhere, and can be answered, reviewed and undone afterwards", async () => {
  const files = await openDesign();
  const notice = (title: string | RegExp) => page.getByRole("status").filter({ hasText: title });
  await sendPrompt('set color of "Headline" to red\nrun `until test -e back; do sleep 0.1; done`');
  await switchMode("Orvane");
  await notice("Design is waiting for you").getByRole("button", { name: "Show" }).click();
  await button("Allow once").waitFor();
  await switchMode("Orvane");
  await switchMode("Design");
  await button("Allow once").click();
  await switchMode("Orvane");
  writeFileSync(join(files.folder, "back"), "");
  await notice("Design is ready").getByRole("button", { name: "Show" }).click();
  expect(colorOf(files, "home")).toBe("red");
  await button("Undo all").click();
  await expect.poll(() => colorOf(files, "home")).toBeUndefined();
});

test("a page that is reloaded during a turn shows it on, with its open question and Stop", async () => {
  await openDesign();
  await sendPrompt('set color of "Headline" to red\nask me "Which bread?"');
  const ownAnswer = panel().getByLabel("Type your answer");
  await ownAnswer.fill("Brioche");
  await page.reload();
  await button("Stop").waitFor();
  await ownAnswer.press("End");
  await ownAnswer.press("Shift+Enter");
  await page.keyboard.type("and rye");
  await ownAnswer.press("Enter");
  await panel()
    .getByText(/You answered: Brioche\s+and rye/)
    .waitFor();
  await button("Send").waitFor();
  expect(await panel().getByRole("article", { name: "You" }).count()).toBe(1);
});

test("after a reload during a turn, the card of its changes says that the earlier ones stay", async () => {
  const files = await openDesign();
  await sendPrompt('set color of "Headline" to red\nask me "Which bread?"\nset font-size of "Headline" to 50px');
  await button("Submit").waitFor();
  await page.reload();
  await button("Stop").waitFor();
  await panel().getByLabel("Type your answer").fill("Brioche");
  await button("Submit").click();
  await panel().getByText("Earlier changes of this turn are not included.").waitFor();
  await button("Undo all").click();
  await page.getByText("Undone, except for earlier changes of this turn").waitFor();
  expect(colorOf(files, "home")).toBe("red");
});

test("a broken board can be repaired with one click", async () => {
  const files = await openDesign();
  await sendPrompt('break board "Home"');
  await page.getByText("This artboard can't be shown").waitFor();
  await button("Fix it").click();
  await page.getByText("This artboard can't be shown").waitFor({ state: "detached" });
  await button("Send").waitFor();
  expect(files.readBoard("home").children?.[0]?.name).toBe("Headline");
});
