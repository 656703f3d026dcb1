import { expect, test } from "vitest";
import { withAlphaOf } from "../hex-color";
import { setStyleEntries } from "../style-patch";
import { blurOf, withBlur } from "./blur";
import { layerShadowOf, layerShadowPatch } from "./layer-shadow";
import { dropShadowOf, firstShadowOf, parseShadowRings, withDropShadow, withFirstShadow } from "./shadows";
import { strokesOf, strokesToCss } from "./strokes";

test("further borders are rings before the real shadows", () => {
  const style = { border: "dashed 2px red", "box-shadow": "0 0 0 4px blue, 0 4px 16px black" };
  const strokes = strokesOf(style);
  expect(strokesToCss([...strokes, { width: 3, style: "solid", color: "green" }], style)).toEqual({
    border: "dashed 2px red",
    "box-shadow": "0 0 0 4px blue, 0 0 0 7px green, 0 4px 16px black",
  });
  expect(strokesToCss([], style)).toEqual({ border: null, "box-shadow": "0 4px 16px black" });
  const withoutWidth = strokesToCss(
    strokes.map((stroke) => ({ ...stroke, width: 0 })),
    style,
  );
  expect(strokesOf(setStyleEntries(style, withoutWidth))).toHaveLength(2);
  expect(parseShadowRings("inset 0 0 0 2px red, 0 0 0 0px red").rings).toEqual([]);
});

test.each([
  ["0 4px 16px black, 0 1px 2px red", "0px 9px 16px 0px black, 0 1px 2px red", "0 1px 2px red"],
  ["0 0 0 2px red, rgb(0 0 0) 1em 2px inset", "0 0 0 2px red, inset 1em 9px 0px 0px rgb(0 0 0)", "0 0 0 2px red"],
  ["var(--lift), 0 var(--y) 2px var(--ink)", "var(--lift), 0px 9px 2px 0px var(--ink)", "var(--lift)"],
  ["1px 1px", "1px 9px 0px 0px currentcolor", null],
])("only the first shadow of %s is edited or removed", (written, edited, removed) => {
  const shadow = firstShadowOf(written);
  expect(shadow && withFirstShadow(written, { ...shadow, y: "9px" })).toBe(edited);
  expect(withFirstShadow(written, null)).toBe(removed);
});

test.each([
  ["16px", "blur(4px) drop-shadow(0px 4px 8px rgba(0, 0, 0, 0.15))"],
  ["var(--soft)", "blur(4px) drop-shadow(0px 4px calc(var(--soft) / 2) rgba(0, 0, 0, 0.15))"],
])("a shadow with a blur of %s follows the outline of a drawing", (blur, filter) => {
  const shadow = { x: "0px", y: "4px", blur, spread: "0px", color: "rgba(0, 0, 0, 0.15)" };
  expect(withDropShadow("blur(4px)", shadow)).toBe(filter);
  expect(dropShadowOf(filter)).toMatchObject(shadow);
  expect(withDropShadow(filter, null)).toBe("blur(4px)");
});

test("a shadow can be added to a circle, words with a gradient and a card, and removed again", () => {
  const shadow = { x: "0px", y: "4px", blur: "16px", spread: "0px", color: "red", isInset: false };
  const circle = { type: "vector", style: { filter: "blur(4px)" } } as const;
  const gradient = { "background-image": "linear-gradient(red, blue)", "background-clip": "text" };
  const words = { type: "text", style: gradient } as const;
  const card = { type: "frame", style: { "box-shadow": "0 0 0 2px white" } } as const;
  const shaded = [circle, words, card].map((layer) => ({
    ...layer,
    style: setStyleEntries(layer.style, layerShadowPatch(layer, shadow)),
  }));
  expect(shaded.map(({ style }) => style)).toEqual([
    { filter: "blur(4px) drop-shadow(0px 4px 8px red)" },
    { ...gradient, filter: "drop-shadow(0px 4px 8px red)" },
    { "box-shadow": "0 0 0 2px white, 0px 4px 16px 0px red" },
  ]);
  expect(shaded.map(layerShadowOf)).toEqual([shadow, shadow, shadow]);
  expect(shaded.map((layer) => setStyleEntries(layer.style, layerShadowPatch(layer, null)))).toEqual([
    circle.style,
    words.style,
    card.style,
  ]);
});

test("the blur field changes only blur()", () => {
  expect(blurOf("drop-shadow(0 0 2px red) blur(4px)")).toBe(4);
  expect(withBlur("blur(4px) saturate(2)", 6)).toBe("blur(6px) saturate(2)");
  expect(withBlur("blur(4px) saturate(2)", 0)).toBe("saturate(2)");
  expect(withBlur("none", -1)).toBeNull();
});

test.each([
  ["solid 1px blue", "0 4px 8px black,0 0 0 2px gold", 0, "1px solid red", "0 4px 8px black,0 0 0 2px gold"],
  ["solid 1px blue", "0 0 0 2px gold", 1, "solid 1px blue", "0 0 0 2px red"],
  ["medium double blue", "0 0 0 2px gold", 0, "medium double blue", "0 0 0 2px red"],
  ["none", "0 0 0 2px gold, 0 4px 8px black", 0, "none", "0 0 0 2px red, 0 4px 8px black"],
])("recolouring one stroke of %s and %s leaves the rest as written", (border, shadow, index, ...expected) => {
  const style = { border, "box-shadow": shadow };
  const strokes = strokesOf(style).map((stroke, at) => (at === index ? { ...stroke, color: "red" } : stroke));
  expect(strokesToCss(strokes, style)).toEqual({ border: expected[0], "box-shadow": expected[1] });
});

const SIDE = "1px solid red";
test.each([
  [{ border: "1px solid #ccc", "border-color": "red" }],
  [{ "border-width": "1px", "border-color": "red" }],
  [{ "border-top": SIDE, "border-right": SIDE, "border-bottom": SIDE, "border-left": SIDE }], // an imported website
])("the border of %j is listed, changed and removed as one", (style) => {
  expect(strokesOf(style)).toEqual([{ width: 1, style: "solid", color: "red" }]);
  const blue = strokesToCss([{ width: 1, style: "solid", color: "blue" }], style);
  expect(setStyleEntries(style, blue)).toEqual({ border: "1px solid blue" });
  expect(setStyleEntries(style, strokesToCss([], style))).toEqual({});
  expect(strokesOf({ "border-bottom": SIDE })).toEqual([]);
  expect(strokesOf({ border: SIDE, "border-width": "var(--line)" })).toEqual([]);
});

test.each([
  ["rgba(0, 0, 0, 0.15)", "rgba(255, 0, 16, 0.15)"],
  ["rgb(0 0 0 / 40%)", "rgba(255, 0, 16, 40%)"],
  ["#00000080", "#ff001080"],
  ["rgba(0, 0, 0, 0)", "#ff0010"],
  ["tan", "#ff0010"],
])("a colour picked over %s keeps a partial opacity", (previous, picked) => {
  expect(withAlphaOf(previous, "#ff0010")).toBe(picked);
});
