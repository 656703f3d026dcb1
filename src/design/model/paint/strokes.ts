import type { DesignStyle } from "@shared/design/types";
import { optionOrUndefined, roundTo } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { isDeepEqual } from "@shared/values/deep-equal";
import { cssWords, pxNumber, pxText } from "../css-values";
import { type StylePatch, sinceShorthand } from "../style-patch";
import { parseShadowRings, realShadows, ringCss, withRings } from "./shadows";

export const STROKE_STYLES = ["solid", "dashed", "dotted"] as const;

/**
 * A stroke. The first stroke of a layer is its CSS border; each further one is a solid ring around the previous one.
 */
export interface StrokeLayer {
  /** In pixels. */
  readonly width: number;
  readonly style: (typeof STROKE_STYLES)[number];
  readonly color: string;
}

const BORDER_PARTS = ["border-width", "border-style", "border-color"];
const BORDER_SIDES = ["border-top", "border-right", "border-bottom", "border-left"];
const LINE_STYLE = /^(?:none|hidden|solid|dashed|dotted|double|groove|ridge|inset|outset)$/i;
const MAX_BORDER_WIDTH = 9999;
/**
 * The minimum width of a ring. A ring without width would be parsed as a shadow, or with the width of the ring before
 * it.
 */
const MIN_RING_WIDTH = 0.01;

export function strokesOf(style: DesignStyle): StrokeLayer[] {
  const border = borderOf(style);
  return [...(border ? [border] : []), ...ringsOf(style["box-shadow"])];
}

function ringsOf(boxShadow: string | undefined): StrokeLayer[] {
  let reached = 0;
  return parseShadowRings(boxShadow).rings.map(({ spread, color }): StrokeLayer => {
    const width = roundTo(spread > reached ? spread - reached : spread);
    reached = Math.max(reached, spread);
    return { width, style: "solid", color };
  });
}

/** Returns the border on all four sides of a layer; undefined if a side differs or the width is not in pixels. */
export function borderOf(declarations: DesignStyle): StrokeLayer | undefined {
  const style = sinceShorthand(declarations, "border");
  // The parts of the shorthand may be in any order, and the colour may be missing.
  const words = cssWords(style.border ?? equalSideOf(style));
  const findPart = (name: string, isPart: (word: string) => boolean) =>
    hasOneWord(style[name]) ? style[name] : words.find(isPart);
  const width = pxNumber(findPart("border-width", (word) => pxNumber(word) !== null));
  // The reset of the canvas makes borders solid, so that a width alone is enough.
  const line = findPart("border-style", (word) => LINE_STYLE.test(word)) ?? (words.length === 0 ? "solid" : undefined);
  const color = findPart("border-color", (word) => pxNumber(word) === null && !LINE_STYLE.test(word));
  const strokeStyle = optionOrUndefined(STROKE_STYLES, line?.toLowerCase());
  return width === null || !strokeStyle ? undefined : { width, style: strokeStyle, color: color ?? "currentcolor" };
}

/** Returns the common border of the four sides, which layers of imported websites declare one by one. */
function equalSideOf(style: DesignStyle): string | undefined {
  const [side, ...others] = new Set(BORDER_SIDES.map((name) => style[name]));
  return others.length === 0 ? side : undefined;
}

function hasOneWord(value: string | undefined): boolean {
  return cssWords(value).length === 1;
}

/** Removes the declarations that a new `border` replaces. Otherwise, removing the border would not remove them. */
function withoutFormerBorder(style: DesignStyle): StylePatch {
  const parts = BORDER_PARTS.filter((name) => hasOneWord(style[name]));
  const sides = equalSideOf(style) ? BORDER_SIDES : [];
  return Object.fromEntries([...parts, ...sides].map((name) => [name, null]));
}

/**
 * Returns the patch for the strokes. The border and the rings each keep their original text in `current` if they are
 * unchanged.
 */
export function strokesToCss(strokes: readonly StrokeLayer[], current: DesignStyle): StylePatch {
  const [oldBorder, oldRings] = [borderOf(current), ringsOf(current["box-shadow"])];
  // If a layer has hand-written rings but no border, keep them as rings: a border would move the layer's content.
  const isAllRings = !oldBorder && oldRings.length > 0 && strokes.every(({ style }) => style === "solid");
  const border = isAllRings ? undefined : strokes[0];
  const rings = isAllRings ? strokes : strokes.slice(1);
  const isSameBorder = isDeepEqual(border, oldBorder);
  return {
    ...(!isSameBorder && withoutFormerBorder(current)),
    border: isSameBorder ? (current.border ?? null) : borderCss(border),
    "box-shadow": isDeepEqual(rings, oldRings)
      ? (current["box-shadow"] ?? null)
      : withRings(ringsCss(rings), realShadows(current["box-shadow"])),
  };
}

function borderCss(border: StrokeLayer | undefined): string | null {
  return border ? `${pxText(clamp(border.width, 0, MAX_BORDER_WIDTH))} ${border.style} ${border.color}` : null;
}

function ringsCss(strokes: readonly StrokeLayer[]): string {
  let spread = 0;
  const rings = strokes.map(({ width, color }) => {
    spread += clamp(width, MIN_RING_WIDTH, MAX_BORDER_WIDTH);
    return ringCss({ spread, color });
  });
  return rings.join(", ");
}
