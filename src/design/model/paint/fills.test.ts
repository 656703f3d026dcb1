import { expect, test, vi } from "vitest";
import { setStyleEntries } from "../style-patch";
import { parseBackgroundPosition } from "./backgrounds";
import { type FillLayer, fillsOf, fillsToCss, mainFillColors } from "./fills";
import { gradientColorAt, gradientToCss, parseGradient } from "./gradients";

const styleOf = (fills: readonly FillLayer[], current = {}) => setStyleEntries(current, fillsToCss(fills, current));

test.each([
  ["linear-gradient(red, blue)", "linear-gradient(180deg, red, blue)"],
  ["linear-gradient(to right, red 10%, blue)", "linear-gradient(90deg, red 10%, blue 100%)"],
  ["linear-gradient(to top left, red, 50%, blue)", "linear-gradient(315deg, red, blue)"],
  ["linear-gradient(.25turn, red 10% 30%, tan, blue)", "linear-gradient(90deg, red 10%, red 30%, tan 65%, blue 100%)"],
  ["conic-gradient(from 90deg at 50% 50%, red, blue)", "conic-gradient(from 90deg at 50% 50%, red, blue)"],
  ["conic-gradient(from 0deg, red 90deg, blue)", "conic-gradient(red 25%, blue 100%)"],
  [
    "repeating-radial-gradient(circle, rgb(0 0 0 / 5%))",
    "repeating-radial-gradient(circle, rgb(0 0 0 / 5%), rgb(0 0 0 / 5%))",
  ],
  ["linear-gradient(red 10px, blue)", null],
  ["linear-gradient(in oklab, red, blue)", null],
  ["linear-gradient(to middle, red, blue)", null],
  ["conic-gradient(from 9deg in oklch, red, blue)", null],
])("%s is read and written as %s", (written, expected) => {
  const gradient = parseGradient(written);
  expect(gradient && gradientToCss(gradient)).toBe(expected);
});

test.each([
  [{ background: "url(a.png) center / cover no-repeat, #eee" }, [{ fit: "cover", x: 50, y: 50 }, { color: "#eee" }]],
  [
    { background: "#eee url('a (1).png') top/contain" },
    [{ src: "a (1).png", fit: "contain", y: 0 }, { color: "#eee" }],
  ],
  [{ background: "linear-gradient(#fff, #FFF)" }, [{ kind: "solid", color: "#fff" }]],
  [{ background: "none", "background-color": "transparent" }, []],
  [{ "background-color": "#fff", "background-image": "url(a)", background: "tan" }, [{ kind: "solid", color: "tan" }]],
  [
    { "background-image": "url(a), url(b), url(c)", "background-size": "8px, 0 0" },
    [{ size: "8px" }, { hidden: true }, { size: "8px" }],
  ],
])("reads the fills of %o", (style, fills) => {
  expect(fillsOf(style)).toMatchObject(fills);
});

test("an invalid background, which browsers ignore, does not override the colour before it", () => {
  vi.stubGlobal("CSS", { supports: (_property: string, value: string) => value !== "lightorange" });
  expect(fillsOf({ "background-color": "#fff", background: "lightorange" })).toEqual([
    { kind: "solid", color: "#fff" },
  ]);
  expect(fillsOf({ "background-color": "#fff", background: "tan" })).toEqual([{ kind: "solid", color: "tan" }]);
  vi.unstubAllGlobals();
});

test("a stack survives writing, and only a visible last colour becomes the background colour", () => {
  const picture: FillLayer = { kind: "image", src: "https://x.test/a (1).png", fit: "contain", x: 0, y: 100 };
  const red: FillLayer = { kind: "solid", color: "red" };
  const hidden: FillLayer = { kind: "solid", color: "blue", hidden: true };
  expect(styleOf([red])).toEqual({ "background-color": "red" });
  const style = styleOf([picture, red, hidden]);
  expect(style["background-size"]).toBe("contain, auto, 0px 0px");
  expect(fillsOf(style)).toEqual([{ ...picture, src: "https://x.test/a%20%281%29.png" }, red, hidden]);
  expect(mainFillColors(style)).toEqual({ color: "red", gradient: null });
});

test("editing one fill leaves the others as they are written", () => {
  const style = { background: "linear-gradient(to top left, red, 20%, blue), url(a.png) 4px 8px no-repeat, #eee" };
  expect(styleOf(fillsOf(style).with(2, { kind: "solid", color: "tan" }), style)).toEqual({
    "background-color": "tan",
    "background-image": "linear-gradient(to top left, red, 20%, blue), url(a.png)",
    "background-position": "0% 0%, 4px 8px",
    "background-repeat": "repeat, no-repeat",
  });
});

test.each([
  ["bottom", { x: 50, y: 100 }],
  ["25%", { x: 25, y: 50 }],
  ["top right", { x: 100, y: 0 }],
  ["4px 8px", null],
  ["left right", null],
])("the position %s is %o", (position, point) => {
  expect(parseBackgroundPosition(position)).toEqual(point);
});

test("a new stop takes the colour of the stop before it", () => {
  const stops = [
    { color: "blue", at: 80 },
    { color: "red", at: 20 },
  ];
  expect([0, 79, 80].map((at) => gradientColorAt(stops, at))).toEqual(["red", "red", "blue"]);
});
