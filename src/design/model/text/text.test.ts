import { rangeLook } from "@shared/design/span-editing";
import type { DesignNode } from "@shared/design/types";
import { expect, test } from "vitest";
import { setStyleEntries } from "../style-patch";
import { offeredFontFeatures } from "./font-features";
import { replaceRange, setLink, truncateText } from "./run-edits";
import { prepareTextBlocks } from "./text-export";
import { lineClampCss, linesThatFit, setListStyle, textDecorationCss } from "./text-options";

const HEADING: DesignNode = { id: "t", type: "text", name: "T", tag: "h2", text: "a\n\nc", style: {} };
const BOLD = { "font-weight": "700" };

test("truncation is bounded, and turning it off removes only what belongs to it", () => {
  const clamped = setStyleEntries({}, lineClampCss({}, 1500));
  expect(clamped["-webkit-line-clamp"]).toBe("999");
  expect(setStyleEntries(clamped, lineClampCss(clamped, null))).toEqual({});
  const unclamped = { display: "flex", overflow: "hidden" };
  expect(setStyleEntries(unclamped, lineClampCss(unclamped, null))).toEqual(unclamped);
});

test.each([
  ["1.5", 2],
  ["150%", 2],
  ["10px", 5],
  ["normal", 2],
  ["90px", 1],
])("with a line height of %s, %i lines fit into 50 pixels", (lineHeight, lines) => {
  expect(linesThatFit({ "line-height": lineHeight }, { width: 100, height: 50 })).toBe(lines);
});

test("changing the decoration keeps its hand-written colour and style", () => {
  const patch = textDecorationCss({ "text-decoration": "underline wavy red" }, "strike");
  expect(patch["text-decoration"]).toBe("line-through wavy red");
});

test("turning a list off gives a paragraph, but a heading stays one", () => {
  expect(setListStyle(HEADING, "none")).toEqual(HEADING);
  expect(setListStyle(setListStyle(HEADING, "bullet"), "none")).toEqual({ ...HEADING, tag: "p" });
});

test("a list is exported as one layer per line, or with its markers spelled out", () => {
  const list = setListStyle({ ...HEADING, style: { "--paragraph-spacing": "8px" } }, "number");
  expect(prepareTextBlocks(list, false).children).toMatchObject([
    { id: "t-line-1", tag: "li", text: "a", style: {} },
    { text: "\u00a0", style: { "margin-top": "8px" } },
    { text: "c" },
  ]);
  expect(prepareTextBlocks(list, true)).toEqual({ ...HEADING, tag: "p", text: "1. a\n2. \n3. c" });
  const frame: DesignNode = { id: "f", type: "frame", name: "F", style: {}, children: [HEADING] };
  expect(prepareTextBlocks(frame, false)).toBe(frame);
});

test("a feature that changes no width is not offered, unless it cannot be measured", () => {
  const offered = offeredFontFeatures((_, feature) => (feature?.id === "tabular" ? 120 : 100));
  expect([...offered]).toEqual(["tabular", "oldstyle", "zero", "small-caps"]);
});

test.each([
  ["example.com/a", "https://example.com/a"],
  [" MAILTO:a@b.c ", "MAILTO:a@b.c"],
  ["#top", "#top"],
  ["javascript:alert(1)", "https://javascript:alert(1)"],
  [" ", undefined],
])("the typed link %j becomes %j", (typed, href) => {
  const [run] = setLink([{ text: "a", href: "#old" }], { start: 0, end: 1 }, typed);
  expect([run?.href, run?.style?.["text-decoration"]]).toEqual([href, href && "underline"]);
});

test("replaced words keep their look, and a range has only the look that all its runs share", () => {
  const runs = [{ text: "a " }, { text: "b", style: { ...BOLD, color: "red" } }, { text: "c", style: BOLD }];
  expect(replaceRange(runs, { start: 3, end: 4 }, "xy").at(-1)).toEqual({ text: "xy", style: BOLD });
  expect([rangeLook(runs, 2, 4), rangeLook(runs, 1, 4)]).toEqual([BOLD, {}]);
});

test("a text is never cut inside an emoji", () => expect(truncateText("a😀", 2)).toBe("a"));
