import { escapeBars } from "@shared/markdown/repair-tables";
import { describe, expect, test } from "vitest";
import { linkLocalPath } from "@/lib/links/local-path";
import { createPieceCutter } from "./cut-pieces";
import { imageNameOf, isExternalImageUrl, webUrlOf } from "./image-url";
import { markdownUrlTransform } from "./markdown-url";
import { prepareMarkdownSource } from "./prepare-markdown-source";

describe("preparing Markdown for the parser", () => {
  test.each([
    [
      "a table on one line",
      "| A | B | | --- | --- | | 1 | 2 || 3 | 4 |",
      "| A | B |\n| --- | --- |\n| 1 | 2 |\n| 3 | 4 |",
    ],
    [
      "a table right under a sentence",
      "Prices:\n| A | B |\n| - | - |\n| 1 | 2 |",
      "Prices:\n\n| A | B |\n| - | - |\n| 1 | 2 |",
    ],
    ["a delimiter row that is too short", "| A | B | C |\n| :-- | --: |", "| A | B | C |\n| :-- | --: | --- |"],
    [
      "bars in the code and formulas of a table",
      "| A | `x||y` |\n| - | - |\n| `a|b` | $5 |\n| $|x|$ | \\(P(A|B)\\) |\n| a | b | `c` |",
      "| A | `x\\|\\|y` |\n| - | - |\n| `a\\|b` | \\$5 |\n| $\\vert{}x\\vert{}$ | $P(A\\vert{}B)$ |\n| a | b | `c` |",
    ],
    [
      "amounts of money",
      "$5 and $10, US$5/$10, \\$7, 5$ und 10$",
      "\\$5 and \\$10, US\\$5/\\$10, \\$7, 5\\$ und 10\\$",
    ],
    [
      "amounts in other languages",
      "5 $ und 10 $, 5$, **10$**, 5$/Tag, 5$-10$, 5$~10$, 5$到10$; $ 5 y $ 10",
      "5 \\$ und 10 \\$, 5\\$, **10\\$**, 5\\$/Tag, 5\\$-10\\$, 5\\$~10\\$, 5\\$到10\\$; \\$ 5 y \\$ 10",
    ],
    ["amounts beside formulas", "$12 ($x$) and $9 **$y$**", "\\$12 ($x$) and \\$9 **$y$**"],
    ["shell variables", "$HOME/$USER", "\\$HOME/\\$USER"],
    ["prices as signs", "$$ to $$$", "\\$\\$ to \\$\\$\\$"],
    ["a formula in a line", "so \\(a_1\\) is", "so $a_1$ is"],
    [
      "formulas with amounts of money",
      "\\(3 \\times \\$5\\), $3 \\times \\$5 = \\$15$, ($x) or \\$5 or ($y)",
      "$$ 3 \\times \\$5 $$, $$ 3 \\times \\$5 = \\$15 $$, (\\$x) or \\$5 or (\\$y)",
    ],
    ["a displayed formula in a line", "so \\[x\\] is", "so \n$$\nx\n$$\n is"],
    ["a displayed formula that begins beside its dollar signs", "$$a\n+ b$$", "$$\na\n+ b\n$$"],
    ["a displayed formula on one line", "so\n\n$$x$$\n\nand $$y$$ too", "so\n\n$$\nx\n$$\n\nand $$y$$ too"],
    ["a displayed formula in a list item", "1. so\n   \\[\n   x\n   \\]", "1. so\n   $$\n   x\n   $$"],
    ["a URL followed by CJK punctuation", "见https://x.y/路。好", "见<https://x.y/路>。好"],
    ["a URL in quotation marks", "“http://x.y/a” is open", "“<http://x.y/a>” is open"],
    ["a file whose path has spaces", "[A](o/My a (1).pdf) ![B](b c.png)", "[A](<o/My a (1).pdf>) ![B](<b c.png>)"],
    ["a line of such a file", "[A](My app/a.ts:42) [B](c d.md#set-up)", "[A](<My app/a.ts:42>) [B](<c d.md#set-up>)"],
    ["a URL before a footnote", "see https://x.y/a.[^1]", "see <https://x.y/a>.[^1]"],
  ])("%s", (_, written, prepared) => expect(prepareMarkdownSource(written)).toBe(prepared));

  test.each([
    "| A | B |\n| - | - |\n| 1 | 2 |",
    "- x\n  | A | B | | - | - |",
    "`$5` and ``\\(a\\)``",
    "````\n```\n$5 | \\(a\\)\n",
    "Run:\n\n    echo $HOME \\(a\\)",
    "- a\n  - b\n    ~~~\n    echo $HOME\n    ~~~",
    "> ```sh\n> echo $HOME",
    "https://x.y/?$filter=a",
    '[a](b.md "c d.md") [b](c.md) [c](see below) `[d](e f.md)`',
    "$x^2$ and $2x + 1$ and $100$",
    "$1 \\leq i \\leq n$, $2 x + 1$, 3$\\times$3 and $\\sim$5",
    "10$^3$ and $ 2 x $ in 2026 $x$, for 5 $-x$",
    "\\\\(a\\) and \\(b",
    "Dear \\[Your Name\\], see \\[1\\]",
  ])("leaves %j unchanged", (written) => expect(prepareMarkdownSource(written)).toBe(written));
});

describe("URLs", () => {
  test.each([
    ["https://x.y/a?b#c", "https://x.y/a?b#c", undefined],
    ["mailto:a@b.c", "mailto:a@b.c", undefined],
    ["#part", "#part", undefined],
    ["//x.y/a", "//x.y/a", undefined],
    ["app.ts:42", "app.ts:42", "app.ts:42"],
    ["localhost:3000", "", undefined],
    ["JavaScript:alert(1)", "", undefined],
    ["javascript:a.b:1", "", undefined],
    ["data:text/html,x", "", undefined],
    ["notes/a b.md", "notes/a b.md", "notes/a b.md"],
    ["/workspace/a.md", "/workspace/a.md", "/workspace/a.md"],
    ["C:%5CUsers%5Ca", "C:\\Users\\a", "C:\\Users\\a"],
    ["\\\\server\\a", "\\\\server\\a", "\\\\server\\a"],
    ["file:///C:/a%20b", "file:///C:/a%20b", "C:/a b"],
    ["file://localhost/etc/a", "file://localhost/etc/a", "/etc/a"],
    ["file://server/a", "file://server/a", "//server/a"],
    ["file:///a?b", "", undefined],
    ["file:///%zz", "", undefined],
  ])("%s", (written, address, path) => {
    expect(markdownUrlTransform(written)).toBe(address);
    expect(linkLocalPath(address)).toBe(path);
  });

  test.each([
    ["https://x.y/a.png", true, "https://x.y/a.png"],
    ["//x.y/a.png", true, "https://x.y/a.png"],
    ["\\\\x.y\\a.png", true, undefined],
    ["ht\ntps:x.y/a.png", true, "https://x.y/a.png"],
    ["charts/a%20b.png", false, undefined],
  ])("%j is an external image: %s", (address, isExternal, webUrl) => {
    expect(isExternalImageUrl(address)).toBe(isExternal);
    expect(webUrlOf(address)).toBe(webUrl);
  });

  test.each([
    ["charts/a%20b.png?x=1", " ", "a b.png"],
    ["https://x.y/", "", "Image"],
    ["a.png", " A chart ", "A chart"],
  ])("names the image %s with the alt text %j", (address, alt, name) => {
    expect(imageNameOf(address, alt)).toBe(name);
  });
});

test.each(["$", "\\$", "\\("])("a hostile table row of many %s cannot freeze the app", (mark) => {
  const before = process.cpuUsage();
  escapeBars(mark.repeat(100_000));
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test("a hostile list item of many spaces cannot freeze the app", () => {
  const before = process.cpuUsage();
  const item = `- ${" ".repeat(400_000)}-`;
  expect(createPieceCutter()(item).pieces.map(({ source }) => source)).toEqual([item]);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

describe("a text is cut", () => {
  test.each([
    ["before each block", "a\nb\n\nc\n# d\n> e\nf", ["a\nb\n\n", "c\n", "# d\n", "> e\nf"]],
    ["after a fence, and never in it", "```\na\n\n# b\n```\nc", ["```\na\n\n# b\n```\n", "c"]],
    ["not inside a list item", "- a\n\n  ```\n  b\n\n  c\n  ```\n\n  d", ["- a\n\n  ```\n  b\n\n  c\n  ```\n\n  d"]],
    ["not before a number in a sentence", "In the year\n2024. It was", ["In the year\n2024. It was"]],
    ["not in a formula", "$$\na\n\nb\n$$\n", ["$$\na\n\nb\n$$\n"]],
  ])("%s", (_, text, sources) => {
    expect(createPieceCutter()(text).pieces.map(({ source }) => source)).toEqual(sources);
  });

  test("from the start when the text is replaced", () => {
    const cut = createPieceCutter();
    cut("a\n\nb\n\nc");
    expect(cut("x\n\nb").pieces.map(({ source }) => source)).toEqual(["x\n\n", "b"]);
  });
});
