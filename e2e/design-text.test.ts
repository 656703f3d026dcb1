import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import type { DesignNodeInput, DesignStyle } from "../shared/design/types";
import { expectAccessible } from "./accessibility";
import { type DesignWindow, startDesignWindow } from "./design";
import { boxOf, clickBoard, expectHint, layer, showAtZoom } from "./design-canvas";

let designWindow: DesignWindow;
let page: Page;
beforeAll(async () => {
  designWindow = await startDesignWindow();
  page = designWindow.page;
});
afterAll(() => designWindow?.stop());

const textLayer = () => layer(page, "words");
const panel = () => page.getByLabel("Properties");
const field = (label: string) => panel().getByLabel(label, { exact: true });
const option = (name: string) => panel().getByRole("radio", { name });
const tool = (name: string) =>
  page.getByRole("toolbar", { name: "Text style" }).getByRole("button", { name, exact: true });
const selectedText = () => page.evaluate(() => getSelection()?.toString());

async function openText(text: string, style: DesignStyle = {}, fields: DesignNodeInput = {}) {
  const placed = { position: "absolute", left: "200px", top: "200px", "font-size": "32px", ...style };
  const tree = (shown: string) => ({ children: [{ id: "words", text: shown, style: placed, ...fields }] });
  const files = await designWindow.openDesign([{ id: "home", tree: tree(text) }]);
  await textLayer().click();
  return {
    files,
    saved: () => files.readBoard("home").children?.[0],
    changeOnDisk: (changed: string) => files.writeBoard("home", { id: "root", ...tree(changed) }),
  };
}

async function pressKeys(...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key);
}

async function enterValue(label: string, value: string) {
  await field(label).fill(value);
  await pressKeys("Enter");
}

function pasteText(text: string) {
  return textLayer().evaluate((element, plain) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", plain);
    clipboardData.setData("text/html", "<h1>Rich</h1>");
    element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  }, text);
}

/** Returns the bounding boxes of the layer and of each of its characters. */
function characterBoxes() {
  return textLayer().evaluate((element) => {
    const boxes = [element.getBoundingClientRect()];
    const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    for (let node = walker.nextNode(); node instanceof Text; node = walker.nextNode()) {
      for (const { index } of node.data.matchAll(/\S/g)) {
        const range = new Range();
        range.setStart(node, index);
        range.setEnd(node, index + 1);
        boxes.push(range.getBoundingClientRect());
      }
    }
    return boxes.map(({ x, y, height }) => [x, y, height].map((length) => length.toFixed(1)).join());
  });
}

test("one word is made bold, coloured, a link and larger, as one undo step", async () => {
  const { saved } = await openText("Hello world");
  await page.locator('[data-resize-handle="w"]').click({ position: { x: 6, y: 4 } }); // at the start of the text
  await expect.poll(selectedText).toBe("Hello world");
  await pressKeys("End", ...Array(5).fill("Shift+ArrowLeft"), "ControlOrMeta+b");
  await tool("Color").click();
  await tool("Pink").click();
  await expectAccessible(page);
  await tool("Color: #e8407f").click();
  await page.getByLabel("Hex").fill("#0090ff");
  await pressKeys("Escape", "Escape", "ControlOrMeta+k");
  await page.getByLabel("Link address").fill("example.com/a");
  await pressKeys("Enter");

  await panel().getByRole("heading", { name: "Typography · selected words" }).click();
  await enterValue("Size", "NaN");
  await enterValue("Size", "48");
  await field("Font").fill("cav");
  await page.getByRole("option", { name: "Caveat" }).click();
  await field("Weight").click();
  await page.getByRole("menuitemradio", { name: "Semibold" }).click();
  await option("Align center").click();
  await expect.poll(() => saved()?.style["text-align"]).toBe("center");
  expect(saved()?.spans).toBeUndefined();

  await page.getByLabel("Design canvas").click({ position: { x: 10, y: 10 } });
  const style = {
    "font-weight": "600",
    "font-family": "Caveat, cursive",
    color: "#0090ff",
    "text-decoration": "underline",
    "font-size": "48px",
  };
  await expect
    .poll(() => saved()?.spans)
    .toEqual([{ text: "Hello " }, { text: "world", style, href: "https://example.com/a" }]);
  expect(saved()?.style["font-size"]).toBe("32px");
  await pressKeys("ControlOrMeta+z");
  await expect.poll(() => saved()?.spans).toBeUndefined();
});

test("the default colour replaces one that was set for the whole text before", async () => {
  const { saved } = await openText("Hello world");
  for (const name of ["Pink", "Default"]) {
    await textLayer().click();
    await tool("Color").click();
    await tool(name).click();
    await page.getByLabel("Design canvas").click({ position: { x: 10, y: 10 } });
    await expect.poll(() => saved()?.style.color).toBe(name === "Pink" ? "#e8407f" : undefined);
    await textLayer().click();
  }
});

test("choosing a colour and then the default one in the same edit restores the text's own colour", async () => {
  const { saved } = await openText("Hello world", { color: "#0090ff" });
  await textLayer().click();
  await tool("Color").click();
  await tool("Pink").click();
  await textLayer().locator("span").waitFor();
  await tool("Default").click();
  await page.keyboard.type("Hi");
  await page.getByLabel("Design canvas").click({ position: { x: 10, y: 10 } });
  await expect.poll(() => saved()?.text).toBe("Hi");
  expect(saved()?.style.color).toBe("#0090ff");
});

test.each([
  { words: "Book a free ride", place: "canvas" },
  { words: "Book a free ride", place: "panel" },
  { words: "Book a free ride along the harbour, every Sunday at ten in the morning", place: "canvas" },
])("the button of an imported website has room for longer words ($words, $place)", async ({ words, place }) => {
  const centred = { display: "flex", "align-items": "center", "justify-content": "center" };
  const size = { width: "200px", height: "80px", padding: "0 10px", "white-space": "nowrap" };
  const { saved } = await openText("Buy", { ...centred, ...size, background: "#ffcc00" });
  if (place === "canvas") await pressKeys("Enter");
  else await panel().getByRole("textbox", { name: "Text", exact: true }).selectText();
  await page.keyboard.type(words);
  await clickBoard(page, 700, 500);
  await expect.poll(() => saved()?.text).toBe(words);
  await expect.poll(() => saved()?.style.width).toBe(undefined);
  expect(await textLayer().evaluate((element: HTMLElement) => element.offsetHeight)).toBeGreaterThanOrEqual(80);
  const isInside = (element: Element) => {
    const range = document.createRange();
    range.selectNodeContents(element);
    const [text, box] = [range.getBoundingClientRect(), element.getBoundingClientRect()];
    const board = element.closest("[data-design-artboard]")?.getBoundingClientRect();
    return (
      text.left >= box.left && text.right <= box.right && text.bottom <= box.bottom && box.right <= (board?.right ?? 0)
    );
  };
  expect(await textLayer().evaluate(isInside)).toBe(true);
});

test("a list with paragraph spacing does not shift when it is edited, and looks the same after reopening", async () => {
  const { files, saved } = await openText("One item that wraps\n\nThree", {
    width: "160px",
    "font-size": "16px",
    "font-family": "Arial",
  });
  async function expectNoShift() {
    const before = await characterBoxes();
    await page.getByLabel("Design canvas").press("Enter");
    await tool("Bold").waitFor();
    expect(await characterBoxes()).toEqual(before);
    await pressKeys("Escape");
    expect(await characterBoxes()).toEqual(before);
  }
  await expectNoShift();
  await option("Numbered list").click();
  await enterValue("¶", "12");
  for (const zoom of [0.3, 4, 1]) {
    await showAtZoom(page, textLayer(), zoom);
    await expectNoShift();
  }

  await pressKeys("Enter", "ArrowRight", "Shift+Enter", "F", "Shift+Enter", "x", "Backspace", "Backspace", "o");
  await pressKeys("ControlOrMeta+Home", "ArrowDown", "End", "Delete", "!", "Enter");
  await expect.poll(() => saved()?.text).toBe("One item that wraps!\nThree\nFo");
  await panel().getByRole("switch", { name: "Truncate with …" }).click();
  await enterValue("Lines", "2.7");
  await expect.poll(() => saved()?.style["-webkit-line-clamp"]).toBe("2");
  const html = await textLayer().evaluate((element) => element.outerHTML);
  await designWindow.openFolder(files.folder);
  expect(await textLayer().evaluate((element) => element.outerHTML)).toBe(html);
});

test("repeated spaces stay where they were typed, in every sizing", async () => {
  const { saved } = await openText("Old");
  await pressKeys("Enter");
  await page.keyboard.type(" a   b");
  const typed = await characterBoxes();
  await pressKeys("Enter");
  expect(await characterBoxes()).toEqual(typed);
  await option("Auto width").click();
  await expect.poll(() => saved()?.style["white-space"]).toBe("pre");
  await option("Fixed size").click();
  await expect.poll(() => saved()?.style).toMatchObject({ "white-space": "pre-wrap", width: expect.any(String) });
  expect(saved()?.text).toBe(" a   b");
});

test("typing, composing, pasting and undoing while editing a button", async () => {
  const { saved } = await openText("Old", {}, { tag: "button" });
  await pressKeys("Enter", "a", " ", "b", "Shift+Enter", "c", "Backspace", "d", "ControlOrMeta+a", "ControlOrMeta+i");
  await textLayer().dispatchEvent("keydown", { key: "я", code: "KeyZ", ctrlKey: true }); // Ctrl+Z on a Ukrainian layout
  await pressKeys("ArrowRight");
  await pressKeys("e", "Backspace", "ControlOrMeta+z", "Backspace"); // The undo only brings back the deleted letter.
  const input = await page.context().newCDPSession(page);
  await input.send("Input.imeSetComposition", { text: "にほん", selectionStart: 3, selectionEnd: 3 });
  await textLayer().dispatchEvent("keydown", { key: "Enter", isComposing: true });
  await input.send("Input.insertText", { text: "日本" });
  await expectHint(page, "A text can be up to 20,000 characters", () => pasteText(`\r\n\v${"😀".repeat(15_000)}`));
  await pressKeys("Enter");
  await expect.poll(() => saved()?.text).toBe(`a b\nd日本\n\n${"😀".repeat(9995)}`);
  expect(saved()?.spans).toBeUndefined();
});

test("pasting a copied layer into a text, or into its field in the panel, inserts its words", async () => {
  const { saved } = await openText("Salt & <pepper>\nSugar");
  await pressKeys("ControlOrMeta+c");
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toContain("Salt");
  await pressKeys("Enter", "ArrowRight", "Space", "ControlOrMeta+v", "Escape");
  await expect.poll(() => saved()?.text).toBe("Salt & <pepper>\nSugar Salt & <pepper>\nSugar");
  await page.getByRole("textbox", { name: "Text", exact: true }).fill("Add ");
  await pressKeys("ControlOrMeta+v");
  await expect.poll(() => saved()?.text).toBe("Add Salt & <pepper>\nSugar");
  await page.evaluate(() => navigator.clipboard.writeText('<img data-node="photo">')); // has no words
  await pressKeys("ControlOrMeta+a", "ControlOrMeta+v", "ControlOrMeta+End", "!");
  await expect.poll(() => saved()?.text).toBe("Add Salt & <pepper>\nSugar!");
});

test("an edit outlives a change on disk and the closing of the page, and a new text starts in editing", async () => {
  const { files, saved, changeOnDisk } = await openText("First");
  await pressKeys("Enter");
  changeOnDisk("Second");
  await expect.poll(() => textLayer().textContent()).toBe("Second");
  await pressKeys("End", "!");
  changeOnDisk("Third");
  await expect.poll(() => panel().getByRole("textbox", { name: "Text" }).inputValue()).toBe("Third");
  await page.reload();
  await expect.poll(() => saved()?.text).toBe("Second!");

  const { x, y } = await boxOf(textLayer());
  await pressKeys("t");
  await page.mouse.click(x, y + 150);
  await expect.poll(selectedText).toBe("Text");
  await pressKeys("N", "e", "w");
  await page.getByRole("button", { name: "Close design" }).dispatchEvent("click");
  await expect.poll(() => files.readBoard("home").children?.[1]?.text).toBe("New");
});

test("typing goes on at the caret when an agent moves the layer above another one or into a frame", async () => {
  const { files, saved } = await openText("Old");
  const words = saved() ?? expect.fail("not saved");
  const box: DesignNodeInput = { id: "box", type: "frame" };
  const writeLayers = (...children: DesignNodeInput[]) => files.writeBoard("home", { id: "root", children });
  await pressKeys("Enter");
  await page.keyboard.type("Fresh bread");
  await pressKeys(...Array<string>(5).fill("ArrowLeft"));
  writeLayers(words, box);
  await layer(page, "box").waitFor({ state: "attached" });
  writeLayers(box, words);
  await page.locator('[data-node="box"] + [data-node="words"]').waitFor();
  await page.keyboard.type("rye ");
  writeLayers({ ...box, children: [words] });
  await layer(page, "box").locator('[data-node="words"][contenteditable]').waitFor();
  await page.keyboard.type("and wheat ");
  await expect.poll(() => textLayer().textContent()).toBe("Fresh rye and wheat bread");
});

test("the canvas follows the caret, which the agent's prompt would otherwise cover", async () => {
  const agentPrompt = page.locator("[data-covers-canvas]");
  await openText("Long");
  await pressKeys("Enter");
  await pasteText(`${"line\n".repeat(40)}end`);
  const roomBelow = () =>
    page.evaluate(() => {
      const { bottom } = getSelection()?.getRangeAt(0).getClientRects()[0] ?? { bottom: Number.POSITIVE_INFINITY };
      return (document.querySelector("[data-covers-canvas]")?.getBoundingClientRect().top ?? 0) - bottom;
    });
  await expect.poll(roomBelow).toBeGreaterThan(0);

  // Beside the prompt, the caret is visible, so nothing moves.
  const [width = 0, height = 0] = await page.evaluate(() => [innerWidth, innerHeight]);
  onTestFinished(() => page.setViewportSize({ width, height }));
  await page.setViewportSize({ width: 1600, height });
  const { saved } = await openText("Short");
  const [canvas, prompt] = [await boxOf(page.getByLabel("Design canvas")), await boxOf(agentPrompt)];
  const { x, y } = await boxOf(textLayer());
  await page.mouse.wheel(x - canvas.x - 20, y - prompt.y);
  await expect.poll(async () => (await boxOf(textLayer())).y).toBeCloseTo(prompt.y, 0);
  const before = await boxOf(textLayer());
  await pressKeys("Enter", "I", "Enter");
  await expect.poll(() => saved()?.text).toBe("I");
  expect(await boxOf(textLayer())).toMatchObject({ x: before.x, y: before.y });

  // Panning must not end the editing of a text, because the next letters would choose tools.
  await pressKeys("Enter", "I");
  const free = { x: canvas.x + canvas.width - 100, y: canvas.y + 40 };
  await page.mouse.move(free.x, free.y);
  await page.mouse.down({ button: "middle" });
  await page.mouse.move(free.x + 50, free.y, { steps: 2 });
  await page.mouse.up({ button: "middle" });
  await expect.poll(async () => (await boxOf(textLayer())).x).toBeCloseTo(before.x + 50, 0);
  await pressKeys("t", "Enter");
  await expect.poll(() => saved()?.text).toBe("It");
});

test("a frame that clips a long text stays in place after the text was edited", async () => {
  const style = {
    position: "absolute",
    left: "200px",
    top: "200px",
    width: "300px",
    height: "80px",
    overflow: "hidden",
  };
  const words = { id: "words", text: "Title", style: { "font-size": "32px" } };
  await designWindow.openDesign([
    { id: "home", tree: { children: [{ id: "card", type: "frame", style, children: [words] }] } },
  ]);
  await textLayer().dblclick();
  await pressKeys("End");
  await pasteText("\n\n\nend");
  await page.keyboard.type("!");
  const card = layer(page, "card");
  await expect.poll(() => card.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(0);
  await pressKeys("Enter");
  await expect.poll(() => card.evaluate(({ scrollTop }) => scrollTop)).toBe(0);
});

test("a picked web font is drawn in its real bold, and an unknown one falls back", async () => {
  const { saved } = await openText("Hamburgefonstiv", { "font-weight": "700" });
  const loadedWeights = (family: string) =>
    page.evaluate(
      (name) =>
        [...document.fonts].flatMap((face) => (face.family === name && face.status === "loaded" ? face.weight : [])),
      family,
    );
  await field("Font").fill("lo");
  await expectAccessible(page);
  await page.getByRole("option", { name: "Lora" }).click();
  await expect.poll(() => saved()?.style["font-family"]).toBe("Lora, serif");
  await expect.poll(() => loadedWeights("Lora")).toContain("700");
  const outline = page.locator('[data-overlay="selected"]');
  await expect.poll(async () => (await boxOf(outline)).width - (await boxOf(textLayer())).width).toBeCloseTo(0, 0);

  await panel().getByRole("button", { name: "Font features" }).click();
  await panel().getByRole("switch", { name: "Slashed zero" }).click();
  await panel().getByRole("switch", { name: "Old-style numbers" }).click();
  await expect.poll(() => saved()?.style["font-variant-numeric"]).toBe("slashed-zero oldstyle-nums");

  const refused: (string | null)[] = [];
  page.on(
    "request",
    (request) => request.url().includes("Nowhere") && refused.push(new URL(request.url()).searchParams.get("family")),
  );
  await enterValue("Font", "Nowhere Sans");
  await expect.poll(() => refused).toEqual(["Nowhere Sans:wght@400;700", "Nowhere Sans"]);
  // Website imports tighten the letters of missing fonts. Another font resets this, or its letters would be squeezed.
  await enterValue("Track", "-2");
  await enterValue("Font", "Lora");
  await expect.poll(() => saved()?.style["font-family"]).toBe("Lora, serif");
  expect(saved()?.style["letter-spacing"]).toBeUndefined();
  await enterValue("Track", "-2");
  await enterValue("Font", "");
  await expect.poll(() => saved()?.style["font-family"]).toBeUndefined();
  expect(saved()?.style["letter-spacing"]).toBe("-2px");
});

test("edited words survive becoming a list, and a notice keeps them if the layer is deleted on disk", async () => {
  const { files, saved } = await openText("Old");
  await pressKeys("Enter", "Backspace");
  await page.keyboard.type("שלום");
  await pressKeys("ControlOrMeta+a", "ControlOrMeta+b", "ControlOrMeta+End");
  await page.keyboard.type("😀");
  await pressKeys("Shift+Enter", "b", "ControlOrMeta+a");
  await option("Bulleted list (each line a point)").click();
  await expect.poll(() => textLayer().locator("li").allTextContents()).toEqual(["שלום😀", "b"]);
  await pressKeys("ControlOrMeta+End", "Backspace", "Backspace", "Backspace", "Escape");
  await expect.poll(saved).toMatchObject({ tag: "ul", text: "שלום", style: { "font-weight": "700" } });

  await pressKeys("Enter", "x", "Backspace", "y", "Shift+Enter", "z");
  expect(await textLayer().locator("li").allTextContents()).toEqual(["y", "z"]);
  await pressKeys("ControlOrMeta+a");
  await tool("Bold").waitFor();
  files.writeBoard("home", { id: "root" });
  await textLayer().waitFor({ state: "detached" });
  await tool("Bold").waitFor({ state: "detached" });
  expect(saved()).toBeUndefined();
  const notice = page.getByRole("status").filter({ hasText: "Your text was:" });
  await notice.getByText("y z").waitFor();
  await notice.getByRole("button", { name: "Copy text" }).click();
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe("y\nz");
});

test("a font service that hangs delays neither editing nor saving", async () => {
  const { saved } = await openText("Waiting");
  await page.route("**/css2?*", () => {});
  await enterValue("Font", "Roboto Mono");
  await page.locator('link[data-design-font="roboto mono"]').waitFor({ state: "attached" });
  await textLayer().dblclick();
  await pressKeys("ControlOrMeta+a", "O", "k", "Enter");
  await expect.poll(saved).toMatchObject({ text: "Ok", style: { "font-family": '"Roboto Mono", monospace' } });
  await page.unrouteAll({ behavior: "ignoreErrors" });
});
