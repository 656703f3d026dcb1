import type { DesignStyle } from "@shared/design/types";
import { optionOrUndefined, roundTo } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { isDeepEqual } from "@shared/values/deep-equal";
import { cssWords, pxNumber, pxText } from "../css-values";
import type { StylePatch } from "../style-patch";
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

const MAX_BORDER_WIDTH = 9999;
/**
 * The minimum width of a ring. A ring without width would be parsed as a shadow, or with the width of the ring before
 * it.
 */
const MIN_RING_WIDTH = 0.01;

export function strokesOf(style: DesignStyle): StrokeLayer[] {
  const border = parseBorder(style.border);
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

/** Parses a `border` shorthand. Its parts may be in any order, and the colour may be missing. */
function parseBorder(shorthand: string | undefined): StrokeLayer | undefined {
  const words = cssWords(shorthand);
  const parseBorderStyle = (word: string) => optionOrUndefined(STROKE_STYLES, word.toLowerCase());
  const [width] = words.flatMap((word) => pxNumber(word) ?? []);
  const [style] = words.flatMap((word) => parseBorderStyle(word) ?? []);
  const color = words.find((word) => pxNumber(word) === null && !parseBorderStyle(word)) ?? "currentcolor";
  return width === undefined || !style ? undefined : { width, style, color };
}

/**
 * Returns the patch for the strokes. The border and the rings each keep their original text in `current` if they are
 * unchanged.
 */
export function strokesToCss(strokes: readonly StrokeLayer[], current: DesignStyle): StylePatch {
  const [oldBorder, oldRings] = [parseBorder(current.border), ringsOf(current["box-shadow"])];
  // If a layer has hand-written rings but no border, keep them as rings: a border would move the layer's content.
  const isAllRings = !oldBorder && oldRings.length > 0 && strokes.every(({ style }) => style === "solid");
  const border = isAllRings ? undefined : strokes[0];
  const rings = isAllRings ? strokes : strokes.slice(1);
  return {
    border: isDeepEqual(border, oldBorder) ? (current.border ?? null) : borderCss(border),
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
