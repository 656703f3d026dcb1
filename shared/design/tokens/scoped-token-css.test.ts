import { expect, test } from "vitest";
import { MAX_TOKEN_MODES } from "../limits";
import { scopedTokenCss } from "./scoped-token-css";

test("tokens apply to boards, and each mode to the boards and frames in it", () => {
  const text = `/* --old: 1; */ :root { --ink: #000; --gap: 4px }
    @media print { :root[ data-mode = 'Dark' ] { --ink: #fff; } }
    [data-mode="empty"] {}`;
  expect(scopedTokenCss(text).split("\n")).toEqual([
    "[data-design-artboard] { --ink: #000; --gap: 4px; }",
    '[data-design-artboard] [data-mode="default"] { --ink: #000; --gap: 4px; }',
    '[data-design-artboard][data-mode="dark"], [data-design-artboard] [data-mode="dark"] { --ink: #fff; }',
  ]);
});

test("nothing but safe custom properties reaches the page", () => {
  const text = "@import url(x.css); body { display: none; --a: 1 } :root { --b: url(http://example.test/x.png); }";
  expect(scopedTokenCss(text)).toBe("[data-design-artboard] { --a: 1; }");
  expect(scopedTokenCss("not CSS at all")).toBe("");
});

test.each([`'\\'' ; position: fixed; x: '`, `"\r; position: fixed; x: "`])(
  "%j declares nothing but its token",
  (value) => {
    expect(scopedTokenCss(`:root { --a: ${value}; }`)).not.toContain("; position");
  },
);

test("a file with thousands of modes does not block the app for minutes", () => {
  const modes = Array.from({ length: 20_000 }, (_, index) => `[data-mode=m${index}]{--a:1}`);
  expect(scopedTokenCss(modes.join("")).split("\n")).toHaveLength(MAX_TOKEN_MODES);
});
