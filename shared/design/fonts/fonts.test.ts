import { expect, test } from "vitest";
import { normalizeArtboard } from "../artboard";
import type { DesignNodeInput } from "../types";
import { fontStack, mayLoad } from "./catalog";
import { familySpec, googleFontLinks } from "./stylesheets";
import { fontUsage } from "./usage";

const SERVICE = { fontStylesheetUrl: "https://css.test", fontFilesUrl: "https://files.test" };
const board = (...children: DesignNodeInput[]) => [normalizeArtboard({ id: "root", children })];
const textIn = (family: string, style = {}) => ({ text: "a", style: { "font-family": family, ...style } });

test.each([
  ["serif", "serif"],
  ["Roboto Mono", '"Roboto Mono", monospace'],
  ["georgia", "georgia, serif"],
  ["Acme Code", '"Acme Code", monospace'],
  ["Sans Serif Pro", '"Sans Serif Pro", sans-serif'],
  ["3270", '"3270", sans-serif'],
  ['a{b}";', "ab, sans-serif"],
  [" ", ""],
])("the font stack of %j is %j", (name, stack) => expect(fontStack(name)).toBe(stack));

test("only plain names of web fonts may load", () => {
  const names = ["EB Garamond", "Garamond", "system-ui", "A&B", "var(--font)", "O'Neil-Sans", "x".repeat(81)];
  expect(names.filter(mayLoad)).toEqual(["EB Garamond", "O'Neil-Sans"]);
});

test("usage reads variables, spans and tags, and skips hidden layers", () => {
  const tokens = '/* --body: No; */ :root { --body: var(--base); } [data-mode=dark] { --base: "Open  Sans", serif }';
  const nodes = board(
    textIn("var(--body)", { "font-weight": "550" }),
    textIn("'open sans', var(--missing), var(--missing, Lora)", { "font-weight": "1200" }),
    { tag: "h2", spans: [{ text: "a", style: { "font-weight": "50", "font-style": "italic" } }] },
    { hidden: true, children: [textIn("Caveat", { "font-weight": "900" })] },
  );
  const faces = { weights: [100, 400, 600, 700], italic: true };
  expect(fontUsage(nodes, tokens)).toEqual([
    { name: "Open Sans", ...faces },
    { name: "Lora", ...faces },
  ]);
});

test("usage includes the fonts and weights of every mode", () => {
  const tokens = ":root { --title: Lora; --bold: 700 } [data-mode=phone] { --title: Caveat; --bold: 600 }";
  const faces = { weights: [400, 600, 700], italic: false };
  expect(fontUsage(board(textIn("var(--title)", { "font-weight": "var(--bold)" })), tokens)).toEqual([
    { name: "Lora", ...faces },
    { name: "Caveat", ...faces },
  ]);
});

test("a hostile design cannot make the page load thousands of fonts", () => {
  const nodes = board(...Array.from({ length: 3000 }, (_, index) => textIn(`"Family ${index}"`)));
  expect(fontUsage(nodes)).toHaveLength(200);
});

test.each([
  [{ name: "Open  Sans" }, "Open+Sans"],
  [{ name: "Lora", weights: [700, 400, 700] }, "Lora:wght@400;700"],
  [{ name: "Lora", weights: [400, 700], italic: true }, "Lora:ital,wght@0,400;0,700;1,400;1,700"],
  [{ name: "Bebas Neue", weights: [400, 700], italic: true }, "Bebas+Neue"],
])("the family query for %j is %s", (use, spec) => expect(familySpec(use)).toBe(spec));

test("a font that lacks a weight of the design is still linked, with the weights that it has", () => {
  const nodes = board(textIn("Lora"), textIn("Inter", { "font-weight": "800" }));
  expect(googleFontLinks(SERVICE, nodes).match(/family=Lora[^&]*/g)).toEqual([
    "family=Lora",
    "family=Lora:wght@400;700",
    "family=Lora:wght@400;800",
  ]);
});

test("known links name the catalogue's families and proven ones, each by itself", () => {
  const specs = new Map([["proven", "Proven:wght@400;700"]]);
  expect(
    googleFontLinks(SERVICE, board(textIn("Lora, Unknown, Proven")), "", { known: true, specs }).split("\n"),
  ).toEqual([
    '<link rel="preconnect" href="https://css.test">',
    '<link rel="preconnect" href="https://files.test" crossorigin>',
    '<link rel="stylesheet" href="https://css.test/css2?family=Lora&amp;display=swap">',
    '<link rel="stylesheet" href="https://css.test/css2?family=Proven:wght@400;700&amp;display=swap">',
  ]);
  expect(googleFontLinks(SERVICE, board(textIn("Arial, serif")))).toBe("");
});
