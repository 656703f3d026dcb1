import { pxText } from "../css-values";
import type { Axis, Box, Point } from "../geometry";
import { paddingStyle } from "../layout/padding";
import type { StylePatch } from "../style-patch";

export const SIDES = ["top", "right", "bottom", "left"] as const;
export type Side = (typeof SIDES)[number];
export type Sides = Readonly<Record<Side, number>>;

/** The padding and gaps of a flex frame. Boxes are in page coordinates. */
export interface FrameSpacing {
  readonly kind: "frame";
  readonly id: string;
  /** The box inside the frame's border. */
  readonly frame: Box;
  readonly padding: Sides;
  readonly axis: Axis;
  /** The boxes of the children in the flow, by line. */
  readonly lines: readonly (readonly Box[])[];
  readonly gap: number;
  readonly lineGap: number;
  /** Whether the gap is automatic, that is, determined by a `space-…` value of `justify-content`. */
  readonly isAuto: boolean;
}

/** Rounds a length to a whole number of at least 0, or with `inTens` to a multiple of 10. */
export function roundStep(value: number, inTens: boolean): number {
  const step = inTens ? 10 : 1;
  return Math.max(0, Math.round(value / step) * step);
}

/** Returns the padding after a drag. Dragging a side inwards increases its padding. */
export function dragPadding(padding: Sides, side: Side, travel: Point, isForAll: boolean, inTens: boolean): Sides {
  const inwards = { top: travel.y, right: -travel.x, bottom: -travel.y, left: travel.x }[side];
  const value = roundStep(padding[side] + inwards, inTens);
  return isForAll ? { top: value, right: value, bottom: value, left: value } : { ...padding, [side]: value };
}

export function paddingCss(padding: Sides): StylePatch {
  const [top = 0, right = 0, bottom = 0, left = 0] = SIDES.map((side) => roundStep(padding[side], false));
  const patch = paddingStyle([top, right, bottom, left]);
  return right === left && top !== bottom ? { ...patch, padding: [top, right, bottom].map(pxText).join(" ") } : patch;
}

/** Returns the patch for a gap. It also replaces an automatic gap. */
export function gapCss({ axis, gap, lineGap, isAuto }: FrameSpacing): StylePatch {
  const rowThenColumn = (axis === "x" ? [lineGap, gap] : [gap, lineGap]).map((value) =>
    pxText(roundStep(value, false)),
  );
  return {
    gap: [...new Set(rowThenColumn)].join(" "),
    "row-gap": null,
    "column-gap": null,
    ...(isAuto && { "justify-content": null }),
  };
}

/**
 * Returns the area that the padding of one side covers. It is at least `minThickness` thick, so that the user can drag
 * it.
 */
export function paddingBand({ frame, padding }: FrameSpacing, side: Side, minThickness = 0): Box {
  const thickness = Math.max(padding[side], minThickness);
  switch (side) {
    case "top":
      return { ...frame, height: thickness };
    case "right":
      return { ...frame, x: frame.x + frame.width - thickness, width: thickness };
    case "bottom":
      return { ...frame, y: frame.y + frame.height - thickness, height: thickness };
    case "left":
      return { ...frame, width: thickness };
  }
}
