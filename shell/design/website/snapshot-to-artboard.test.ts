import { normalizeArtboard } from "@shared/design/artboard";
import { MAX_ARTBOARD_BYTES } from "@shared/design/limits";
import type { DesignNodeInput } from "@shared/design/types";
import { formatJson } from "@shared/design/values";
import { expect, test } from "vitest";
import { fitBoardFile } from "./fit-board-file";
import type { PageRecord, PageSnapshot } from "./page-snapshot";
import { snapshotToArtboard } from "./snapshot-to-artboard";

const FILL = { "background-color": "rgb(1, 2, 3)" };
const BORDER = { "border-left-width": "2px", "border-left-style": "solid", "border-left-color": "rgb(0, 0, 0)" };

/** Returns the record of a 100×50 element at position (10, 10). */
function record(t: string, s: PageRecord["s"], fields: Partial<PageRecord> = {}): PageRecord {
  return { t, x: 10, y: 10, w: 100, h: 50, s: { position: "static", ...s }, ...fields };
}

function snapshot(k: PageRecord[], fields: Partial<PageSnapshot> = {}): Partial<PageSnapshot> {
  return { url: "https://www.site.example/a", width: 1440, height: 900, root: record("body", {}, { k }), ...fields };
}

function layersOf(...k: PageRecord[]): readonly DesignNodeInput[] {
  return snapshotToArtboard(snapshot(k)).tree.children ?? [];
}

test("the board takes its size and name from the page", () => {
  const size = { width: 0, height: 8000, fullHeight: 8000, title: " " };
  expect(snapshotToArtboard(snapshot([], size))).toMatchObject({
    ...{ width: 1440, height: 6000, cut: true, title: "site.example", nodes: 1, truncated: false },
  });
  expect(snapshotToArtboard(snapshot([], { url: "", fullHeight: 900 }))).toMatchObject({
    title: "Website",
    cut: false,
  });
  for (const nothing of [null, "page", {}, { root: null }]) {
    expect(() => snapshotToArtboard(nothing)).toThrow("That page had nothing to import");
  }
});

test("a box that draws becomes a frame, and the children of others go into the frame above", () => {
  const words = record("p", { "line-height": "25px" }, { x: 22, y: 20, tx: "Hello", th: 25 });
  const [card] = layersOf(record("div", {}, { k: [record("div", { ...FILL, ...BORDER }, { k: [words] })] }));
  expect(card).toMatchObject({ type: "frame", style: { left: "10px", "border-left": "2px solid rgb(0, 0, 0)" } });
  expect(card?.children).toMatchObject([
    { type: "text", text: "Hello", tag: "p", style: { left: "10px", top: "10px" } },
  ]);
});

test("the lines of a headline keep the gradient of its letters", () => {
  const gradient = { "background-image": "linear-gradient(red, blue)", "background-clip": "text" };
  const clear = { color: "rgba(0, 0, 0, 0)" };
  const lines = ["Fresh", "bread"].map((tx) => record("span", clear, { k: [record("b", clear, { tx })] }));
  const style = { ...gradient, color: "transparent" };
  expect(layersOf(record("h1", { ...gradient, ...clear }, { k: lines }))).toMatchObject([
    { text: "Fresh", style },
    { text: "bread", style },
  ]);
});

test("a line through an old price also crosses the words in elements of their own", () => {
  const price = (s: PageRecord["s"]) => record("span", s, { k: [record("b", {}, { tx: "$120" })] });
  const styles: PageRecord["s"][] = [{}, { display: "inline-block" }, { position: "absolute" }, { float: "right" }];
  const layers = layersOf(record("div", { "text-decoration-line": "line-through" }, { k: styles.map(price) }));
  const lines = layers.map(({ style }) => style?.["text-decoration-line"]);
  expect(lines).toEqual(["line-through", undefined, undefined, undefined]);
});

test("layers lie in the page's painting order", () => {
  const box = (name: string, s: PageRecord["s"], fields?: Partial<PageRecord>) =>
    record("div", { ...FILL, ...s }, { n: name, k: [], ...fields });
  const layers = layersOf(
    box("dialog", { position: "absolute" }, { top: true, bd: box("backdrop", {}) }),
    box("ten", { position: "absolute", "z-index": "10" }),
    box("two", {}, { zi: 2 }),
    box("relative", { position: "relative", "z-index": "auto" }),
    box("flow", {}),
    record("div", {}, { z: true, zi: 3, k: [box("three", {})] }),
    box("clipping", { "overflow-x": "hidden" }, { k: [box("fixed", { position: "fixed" })] }),
    box("below", { position: "absolute", "z-index": "-1" }),
  );
  const names = ["below", "flow", "clipping", "relative", "fixed", "two", "three", "ten", "backdrop", "dialog"];
  expect(layers.map(({ name }) => name)).toEqual(names);
  expect(layers.at(-1)?.style).toMatchObject({ "z-index": "11" });
});

test("positioned content stays above the sections that overlap it", () => {
  const size = { x: 0, w: 1440, h: 300 };
  const section = (n: string, y: number, s: PageRecord["s"], ...k: PageRecord[]) =>
    record("div", { ...FILL, ...s }, { ...size, y, n, k });
  const cards = (y: number, s: PageRecord["s"] = {}) =>
    record(
      "div",
      { position: "relative", ...s },
      { y, h: 90, k: [record("div", FILL, { y, h: 90, n: "card", k: [] })] },
    );
  const namesOf = (...k: PageRecord[]) => layersOf(...k).map(({ name, children }) => [name, children?.length]);

  // A positioned header lies above the hero, even if it has no background and the hero comes later in the page.
  const links = record("a", {}, { tx: "Prices" });
  const header = record("header", { position: "absolute" }, { ...size, k: [links] });
  expect(layersOf(header, section("hero", 0, {})).map(({ name }) => name)).toEqual(["hero", "Prices"]);

  const hero = section("hero", 0, { position: "relative" });
  // The cards stay in their section, which can then be moved and exported as a whole.
  const [above, below] = [section("next", 300, BORDER, cards(250)), section("next", 300, {})];
  expect(namesOf(hero, above)).toEqual([
    ["hero", 0],
    ["next", 1],
  ]);
  expect(namesOf(section("first", 0, {}, cards(250)), below)).toEqual([
    ["next", 0],
    ["first", 1],
  ]);
  expect(namesOf(section("first", 0, {}, cards(250, { "z-index": "10" })), below)).toEqual([
    ["next", 0],
    ["first", 1],
  ]);
  const chain = [
    section("first", 0, {}, cards(250)),
    section("second", 300, {}, cards(550)),
    section("third", 600, {}),
  ];
  expect(namesOf(...chain).map(([name]) => name)).toEqual(["third", "second", "first"]);
  // A section that covers the cards on the page does so on the board.
  const later = section("next", 300, { position: "relative" });
  expect(namesOf(section("first", 0, {}, cards(250)), later)).toEqual([
    ["first", 1],
    ["next", 0],
  ]);
  // The background of a section stays below a header that lies over it.
  const bar = record("header", { ...FILL, position: "absolute" }, { ...size, h: 60, n: "bar", k: [] });
  expect(namesOf(bar, section("first", 0, {}, cards(250)), below)).toEqual([
    ["next", 0],
    ["first", 1],
    ["bar", 0],
  ]);
});

test.each([
  ["http://site.example/a.png", false],
  [`https://site.example/${"a".repeat(4000)}`, false],
  [`data:image/png;base64,${"a".repeat(150_000)}`, true],
  [`data:image/png;base64,${"a".repeat(200_000)}`, false],
  ["data:text/html,a", false],
])("a picture shows only if a board can load it: %.40s", (src, isShown) => {
  expect(layersOf(record("img", {}, { src, alt: "" }))).toHaveLength(isShown ? 1 : 0);
});

test("a picture that its frame crops keeps its size", () => {
  const pictureOf = (w: number) => record("img", {}, { w, src: "https://site.example/a.png", alt: "" });
  const [frame] = layersOf(record("div", { ...FILL, ...BORDER }, { k: [pictureOf(99), pictureOf(98)] }));
  const [cropped, whole] = frame?.children ?? [];
  expect(cropped?.style).toMatchObject({ width: "99px", "max-width": "none" }); // or the board would shrink it
  expect(whole?.style).not.toHaveProperty("max-width");
});

test("a mask that the board cannot load hides the box's fill", () => {
  const lost = { ...FILL, "mask-image": 'url("https://site.example/icon.svg")' };
  expect(layersOf(record("i", lost, { k: [] }))).toEqual([]);
  const background = { ...FILL, "background-image": 'url("http://site.example/a.png")' };
  const [plain] = layersOf(record("i", background, { k: [] }));
  expect(plain?.style).toMatchObject(FILL);
  expect(plain?.style).not.toHaveProperty("background-image");
});

test("words stay where the page has them", () => {
  const line = { "font-size": "16px", "line-height": "40px" };
  const run: PageRecord = { t: "#text", x: 10, y: 50, w: 80.2, h: 18, tx: "between", ch: 18 };
  const wrapped: PageRecord = { ...run, h: 58, tx: "beside an icon, on two lines", ti: 20 };
  const link = record(
    "a",
    { ...line, display: "inline" },
    { y: 51, h: 18, th: 18, tx: "link", href: "javascript:alert(1)" },
  );
  const code = record("div", { "white-space": "pre-wrap" }, { th: 18, tx: "    return 1;" });
  const low = { "font-size": "40px", "line-height": "44px", display: "inline" };
  const title = record("a", low, { y: 200, h: 92, th: 92, tx: "A title on two low lines" });
  const [words, inline, indented, statement, headline] = layersOf(
    record("div", line, { k: [run, link, wrapped, code, title] }),
  );
  expect(words?.style).toMatchObject({ top: "39px", width: "83px", "line-height": "40px", "white-space": "nowrap" });
  expect(inline).toMatchObject({ href: undefined, style: { top: "51px", height: "18px", "line-height": "18px" } });
  expect(indented?.style).toMatchObject({ left: words?.style?.left, "text-indent": "20px" });
  expect(statement).toMatchObject({ text: "    return 1;", style: { "white-space": "pre" } });
  expect(headline?.style).toMatchObject({ top: "202px", height: "88px" });
});

test("vertical text of several words stays on one line, and at its place beside an icon", () => {
  const vertical = { "writing-mode": "vertical-rl", "font-size": "16px", "line-height": "20px" };
  const fields = { y: 200, w: 20, h: 150, tx: "Open until six" };
  const [tab, link, words] = layersOf(
    record("div", vertical, { ...fields, th: 18 }),
    record("a", { ...vertical, display: "inline" }, { ...fields, th: 18 }),
    record("div", vertical, { k: [{ t: "#text", x: 10, ...fields, ch: 150 }] }),
  );
  for (const layer of [tab, link, words]) expect(layer?.style).toMatchObject({ top: "200px", "white-space": "nowrap" });
  expect(link?.style).toMatchObject({ height: "150px", "line-height": "20px" });
});

test("the text of a tall field stays in its middle, and that of a button on its left", () => {
  const [field, button] = layersOf(
    record("input", { "line-height": "20px" }, { tx: "Your email address" }),
    record("button", FILL, { k: [record("span", { "text-align": "left" }, { tx: "Menu" })] }),
  );
  expect(field?.style).toMatchObject({ height: "50px", "line-height": "50px", "white-space": "nowrap" });
  expect(button?.style).toMatchObject({ "text-align": "left" }); // Browsers centre it by default.
});

test("a menu item with a transparent border aligns with the others", () => {
  const clear = { "border-left-width": "3px", "border-left-style": "solid", "border-left-color": "rgba(0, 0, 0, 0)" };
  const [item] = layersOf(record("a", { ...clear, "padding-left": "20px" }, { tx: "Customers" }));
  expect(item?.style).toMatchObject({ "padding-left": "23px" });
});

test("a triangle that consists of borders does not become a rectangle", () => {
  const clear = { "border-top-width": "8px", "border-top-style": "solid", "border-top-color": "rgba(0, 0, 0, 0)" };
  const borders = { ...BORDER, "border-left-width": "12px", ...clear };
  const [tip, card] = layersOf(record("i", borders, { w: 12, h: 8, k: [] }), record("div", borders, { k: [] }));
  expect(tip?.style).toMatchObject({
    ...{ "border-left": "12px solid rgb(0, 0, 0)", "border-top": "8px solid transparent" },
  });
  expect(card?.style).not.toHaveProperty("border-top");
});

test("a placeholder is fainter than other text, but the background of its field is not", () => {
  const fieldOf = (color: string) =>
    layersOf(record("input", { ...FILL, color }, { tx: "Search", ph: true }))[0]?.style;
  expect(fieldOf("rgb(15, 23, 42)")).toMatchObject({ ...FILL, color: "rgb(15 23 42 / 0.6)" });
  expect(fieldOf("oklch(0.2 0.04 265)")).toMatchObject({ color: "oklch(0.2 0.04 265 / 0.6)" });
  expect(fieldOf("rgba(0, 0, 0, 0.5)")).toMatchObject({ color: "rgba(0, 0, 0, 0.5)" });
  expect(fieldOf("rgb(15, 23, 42)")).not.toHaveProperty("opacity");
});

test("a deep page keeps its last words, and frames end before the format's limit", () => {
  let deep = record("p", {}, { tx: "bottom" });
  for (let level = 0; level < 5000; level++) deep = record("div", level % 200 === 0 ? FILL : {}, { k: [deep] });
  const { tree, nodes } = snapshotToArtboard(snapshot([deep]));
  const file = formatJson(normalizeArtboard(tree));
  expect(file.match(/"id"/g)).toHaveLength(nodes);
  expect(file).toContain('"bottom"');
});

test("only as many layers are made as a board can hold and save", () => {
  const paragraphs = Array.from({ length: 6000 }, (_, index) => record("p", { color: "red" }, { tx: `${index}` }));
  expect(snapshotToArtboard(snapshot(paragraphs))).toMatchObject({ nodes: 5000, truncated: true });
  expect(snapshotToArtboard(snapshot(paragraphs.slice(0, 4999)))).toMatchObject({ nodes: 5000, truncated: false });

  const long = paragraphs.map((paragraph) => ({ ...paragraph, tx: `${paragraph.tx} ${"é".repeat(500)}` }));
  const board = snapshotToArtboard(snapshot([record("div", FILL, { k: long })]));
  const fitted = fitBoardFile(normalizeArtboard(board.tree), board.nodes);
  const size = Buffer.byteLength(formatJson(fitted.tree));
  expect(size).toBeLessThan(MAX_ARTBOARD_BYTES);
  expect(size).toBeGreaterThan(0.95 * MAX_ARTBOARD_BYTES);
  const shown = fitted.tree.children?.[0]?.children ?? [];
  expect([shown.length + 2, shown.at(-1)?.text?.split(" ")[0]]).toEqual([fitted.nodes, `${fitted.nodes - 3}`]);
});
