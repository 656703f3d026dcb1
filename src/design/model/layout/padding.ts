import type { DesignStyle } from "@shared/design/types";
import { cssWords, pxNumber, pxText } from "../css-values";
import { type StylePatch, sinceShorthand } from "../style-patch";

export type Padding = readonly [top: number, right: number, bottom: number, left: number];

export function paddingValues(declarations: DesignStyle): Padding {
  const style = sinceShorthand(declarations, "padding");
  const [top = 0, right = top, bottom = top, left = right] = cssWords(style.padding).map((word) => pxNumber(word) ?? 0);
  const sidePadding = (name: string, shorthand: number) => pxNumber(style[`padding-${name}`]) ?? shorthand;
  return [
    sidePadding("top", top),
    sidePadding("right", right),
    sidePadding("bottom", bottom),
    sidePadding("left", left),
  ];
}

/** Returns a `padding` value, shortened if opposite sides are equal; null for no padding. */
export function paddingShorthand(padding: Padding): string | null {
  const sides = padding.map((value) => pxText(Math.max(0, value)));
  const [top = "0px", right, bottom, left] = sides;
  if (top !== bottom || right !== left) return sides.join(" ");
  if (top !== right) return `${top} ${right}`;
  return top === "0px" ? null : top;
}

export function paddingStyle(padding: Padding): StylePatch {
  return {
    padding: paddingShorthand(padding),
    "padding-top": null,
    "padding-right": null,
    "padding-bottom": null,
    "padding-left": null,
  };
}
