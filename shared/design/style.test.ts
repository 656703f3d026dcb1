import { expect, test } from "vitest";
import { keyframesCss, usedAnimations } from "./animations";
import { normalizeArtboard } from "./artboard";
import { normalizeStyle, safeStyleValue } from "./style";
import { textStylesIn } from "./text-styles";

test.each([
  "url(https://example.com/a.png) no-repeat",
  `url("data:image/png;base64,AAAA"), url( 'assets/a.png' )`,
  "url(assets/équipe.png )",
  `image-set(url("https://example.com/a.png") 1x)`,
  String.raw`"\201C" attr(title)`,
])("accepts the style value %s", (value) => {
  expect(safeStyleValue(` ${value} `)).toBe(value);
});

test.each([
  "url(http://example.com/a.png)",
  "url(//example.com/a.png)",
  `url("http://example.com/a(1).png")`,
  "url(http://example.com/a.png",
  "/*url(https://example.com/*/ url(http://example.com/a.png)",
  String.raw`\75 rl(http://example.com/a.png)`,
  "\\75\r\nrl(http://example.com/a.png)",
  String.raw`ur\l(http://example.com/a.png)`,
  `-webkit-image-set("http://example.com/a.png" 1x)`,
  "image-set(var(--address) 1x)",
  "expression (alert(1))",
  "JAVASCRIPT:alert(1)",
  "red } body { display: none",
  "</style>",
])("refuses the style value %s", (value) => {
  expect(safeStyleValue(value)).toBeUndefined();
});

test.each([
  [
    `url("assets/our team's (1).png"), url(assets/b.png )`,
    `url("assets/our%20team%27s%20%281%29.png"), url(assets/b.png )`,
  ],
  ["url( assets/our team.png )", "url( assets/our%20team.png )"],
  ["url('assets/..%2Fa.png')", undefined],
  [
    String.raw`url("data:image/svg+xml,<svg xmlns='a' id=\"b\">"), url('https://a.example/w(8)/b.png')`,
    `url("data:image/svg+xml,%3Csvg xmlns=%27a%27 id=%22b%22%3E"), url('https://a.example/w%288%29/b.png')`,
  ],
  [`url("https://a.example/") url("http://a.example/(1).png")`, undefined],
])("the style value %s names images with percent-encoding", (value, encoded) => {
  expect(safeStyleValue(value)).toBe(encoded);
});

test.each([
  ["rgb(1, 2", "rgb(1, 2)"],
  [`"Inter, var(--a`, `"Inter, var(--a"`],
  [`calc(1px + min("a]`, `calc(1px + min("a]"))`],
  ["red /* why", "red /* why*/"],
  ["C:\\", "C:\\\\"],
  [String.raw`"5\" (" [a] Don\'t`, String.raw`"5\" (" [a] Don\'t`],
  ["url(https://example.com/*/a.png)", "url(https://example.com/*/a.png)"],
])("closes what the style value %s leaves open, so that it cannot contain the next declarations", (value, closed) => {
  expect(safeStyleValue(value)).toBe(closed);
  expect(safeStyleValue(closed)).toBe(closed);
});

test("converts property names and numbers as in React, and keeps their order", () => {
  const style = normalizeStyle({
    ...{
      padding: 16,
      backgroundColor: "red",
      "--a_b": "1",
      WebkitLineClamp: 2,
      top: null,
      fontSize: 40,
      marginTop: -8,
    },
    ...{ "line-height": 1.2, "max-width": 520.5, "--gap": 4, left: 0, "font-weight": 700, opacity: 0.5, flex: 1 },
  });
  expect(Object.entries(style)).toEqual([
    ["padding", "16px"],
    ["background-color", "red"],
    ["-webkit-line-clamp", "2"],
    ["font-size", "40px"],
    ["margin-top", "-8px"],
    ["line-height", "1.2"],
    ["max-width", "520.5px"],
    ["--gap", "4"],
    ["left", "0"],
    ["font-weight", "700"],
    ["opacity", "0.5"],
    ["flex", "1"],
  ]);
});

test("text styles come from the default tokens, not from comments or mode blocks", () => {
  const styles = textStylesIn(`
    :root { --text-card-title-line-height: 1.2; /* --text-old-font-size: 9px; */ --text-body-font-size: 16px }
    [data-mode="dark"] { --text-body-font-size: 18px; }`);
  expect([...styles]).toEqual([
    ["card-title", { "line-height": "1.2" }],
    ["body", { "font-size": "16px" }],
  ]);
});

test("a board gets the keyframes of only the presets that it uses", () => {
  const tree = normalizeArtboard({
    style: { animation: "orvane-spin 1s, orvane-other 1s", "animation-name": "orvane-float" },
    children: [{ text: "", style: { "animation-name": "orvane-pulse, orvane-spin" } }],
  });
  expect(keyframesCss(usedAnimations(tree)).match(/orvane-\w+/g)).toEqual(["orvane-spin", "orvane-pulse"]);
});
