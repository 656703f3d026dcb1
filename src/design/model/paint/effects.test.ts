import { expect, test } from "vitest";
import { setStyleEntries } from "../style-patch";
import { blurOf, withBlur } from "./blur";
import { firstShadowOf, parseShadowRings, withFirstShadow } from "./shadows";
import { strokesOf, strokesToCss } from "./strokes";

test("further borders are rings before the real shadows", () => {
  const style = { border: "dashed 2px red", "box-shadow": "0 0 0 4px blue, 0 4px 16px black" };
  const strokes = strokesOf(style);
  expect(strokesToCss([...strokes, { width: 3, style: "solid", color: "green" }], style)).toEqual({
    border: "2px dashed red",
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

test("the blur field changes only blur()", () => {
  expect(blurOf("drop-shadow(0 0 2px red) blur(4px)")).toBe(4);
  expect(withBlur("blur(4px) saturate(2)", 6)).toBe("blur(6px) saturate(2)");
  expect(withBlur("blur(4px) saturate(2)", 0)).toBe("saturate(2)");
  expect(withBlur("none", -1)).toBeNull();
});
