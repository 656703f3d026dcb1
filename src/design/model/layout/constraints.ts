/*
 * Converts between constraints and CSS. An absolute layer has one constraint per axis, which its offsets, size and
 * `translate` determine.
 */
import type { DesignStyle } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { cssWords, isSetLength, pxNumber, pxText } from "../css-values";
import { AXES, type Axis, type Box, DIMENSION_OF, type Dimension, type Size } from "../geometry";
import { type StylePatch, setStyleEntries, withSides } from "../style-patch";

export type Constraint = "start" | "end" | "both" | "center" | "scale";

export const CONSTRAINT_LABELS: Record<Axis, Record<Constraint, string>> = {
  x: { start: "Left", end: "Right", both: "Left and right", center: "Center", scale: "Scale" },
  y: { start: "Top", end: "Bottom", both: "Top and bottom", center: "Center", scale: "Scale" },
};

const PROPERTIES = {
  x: { start: "left", end: "right", size: "width" },
  y: { start: "top", end: "bottom", size: "height" },
} as const;
const CENTER_OFFSET = /^calc\(\s*50%\s*([+-])\s*(\d*\.?\d+)px\s*\)$/;
/**
 * Matches the size of a picture that is pinned on both sides. Browsers do not stretch pictures between their offsets,
 * so these need a size that follows the parent's.
 */
const STRETCHED_SIZE = /^calc\(\s*100%\s*[+-]\s*\d*\.?\d+px\s*\)$/;
const PERCENTAGE = /^-?\d*\.?\d+%$/;
const HALF_BACK = "-50%";

export function constraintOf(style: DesignStyle, axis: Axis): Constraint {
  const { start, end, size } = constraintValues(style, axis);
  if (CENTER_OFFSET.test(start)) return "center";
  if (PERCENTAGE.test(start)) return "scale";
  if (!isSetLength(end)) return "start";
  if (!isSetLength(start)) return "end";
  return isSetLength(size) && !STRETCHED_SIZE.test(size) ? "start" : "both";
}

function constraintValues(style: DesignStyle, axis: Axis): Record<"start" | "end" | "size", string> {
  const { start, end, size } = PROPERTIES[axis];
  const sides = withSides(style);
  return { start: sides[start] ?? "", end: sides[end] ?? "", size: style[size] ?? "" };
}

export function hasConstraints(style: DesignStyle): boolean {
  return AXES.some((axis) => constraintOf(style, axis) !== "start");
}

/**
 * Whether a layer is centred with `translate`. This includes the hand-written `left: 50%; translate: -50%`, whose
 * constraint is "scale".
 */
export function centeredByTranslate(style: DesignStyle, axis: Axis): boolean {
  return hasConstraints(style) && isCenteredOnOffset(style, axis);
}

/** Whether a layer's offset is the position of its centre along this axis, instead of its edge. */
export function isCenteredOnOffset(style: DesignStyle, axis: Axis): boolean {
  return translateOf(style)[axis] === HALF_BACK;
}

function translateOf(style: DesignStyle): Record<Axis, string> {
  const [x = "0", y = "0"] = style.translate === "none" ? [] : cssWords(style.translate);
  return { x, y };
}

function centerTranslate(style: DesignStyle, axis: Axis, isOn: boolean): StylePatch {
  if (isOn === isCenteredOnOffset(style, axis)) return {};
  const next = { ...translateOf(style), [axis]: isOn ? HALF_BACK : "0" };
  const { x, y } = next;
  const margin = axis === "x" ? centeringMargin(style, isOn) : {};
  if (y !== "0") return { ...margin, translate: `${x} ${y}` };
  return { ...margin, translate: x === "0" ? null : x };
}

/**
 * Sets or removes the margin of a layer that `translate` centres horizontally. Such a layer starts in the middle of its
 * parent, so its content would have only half of the width, and longer texts would wrap. A negative margin gives it the
 * full width.
 */
export function centeringMargin(style: DesignStyle, isOn: boolean): StylePatch {
  if (isOn) return { "margin-right": HALF_BACK };
  return style["margin-right"] === HALF_BACK ? { "margin-right": null } : {};
}

/** Returns the position of a layer of this size in its parent. */
export function constraintPosition(style: DesignStyle, axis: Axis, size: number, parentSize: number): number {
  const offset = offsetInParent(style, axis, size, parentSize);
  return roundTo(isCenteredOnOffset(style, axis) ? offset - size / 2 : offset);
}

/** Returns the position that a layer would have without its `translate`. */
function offsetInParent(style: DesignStyle, axis: Axis, size: number, parentSize: number): number {
  const { start, end } = constraintValues(style, axis);
  switch (constraintOf(style, axis)) {
    case "end":
      return parentSize - (pxNumber(end) ?? 0) - size;
    case "center":
      return parentSize / 2 + Number(start.replace(CENTER_OFFSET, "$1$2"));
    case "scale":
      return (Number.parseFloat(start) / 100) * parentSize;
    case "start":
    case "both":
      return pxNumber(start) ?? 0;
  }
}

/** Returns the size of a layer that is pinned to both sides of its parent; null for any other layer. */
export function sizeBetweenPins(style: DesignStyle, axis: Axis, parentSize: number): number | null {
  const values = constraintValues(style, axis);
  const [start, end] = [pxNumber(values.start), pxNumber(values.end)];
  return constraintOf(style, axis) === "both" && start !== null && end !== null ? parentSize - start - end : null;
}

/**
 * Returns the box that a layer gets in a parent of this size; null if its offsets are not in pixels. A size that is not
 * in pixels counts as `otherSize`.
 */
export function constrainedBox(style: DesignStyle, parentSize: Size, otherSize: Size): Box | null {
  const [x, y] = AXES.map((axis) => {
    const dimension = DIMENSION_OF[axis];
    const { start, end, size } = constraintValues(style, axis);
    const constraint = constraintOf(style, axis);
    const isRelative = constraint === "center" || constraint === "scale";
    if (!isRelative && pxNumber(constraint === "end" ? end : start) === null) return null;
    const length = sizeBetweenPins(style, axis, parentSize[dimension]) ?? pxNumber(size) ?? otherSize[dimension];
    return { position: constraintPosition(style, axis, length, parentSize[dimension]), length };
  });
  return x && y ? { x: x.position, y: y.position, width: x.length, height: y.length } : null;
}

/**
 * Returns the patch that gives a layer this position and size under a constraint. `isPicture` is needed only if the
 * constraint changes.
 */
export function constraintOffsets(
  style: DesignStyle,
  axis: Axis,
  constraint: Constraint,
  position: number,
  size: number,
  parentSize: number,
  keepSize = false,
  isPicture = STRETCHED_SIZE.test(constraintValues(style, axis).size),
): StylePatch {
  const isAutoSized = !isSetLength(constraintValues(style, axis).size) && constraintOf(style, axis) !== "both";
  const usesTranslate = constraint === "center" && isAutoSized;
  const names = PROPERTIES[axis];
  const writeOffsets = (start: string | null, end: string | null, sizeValue?: string | null): StylePatch => ({
    [names.start]: start,
    [names.end]: end,
    ...(keepSize || sizeValue === undefined ? {} : { [names.size]: sizeValue }),
    ...centerTranslate(style, axis, usesTranslate),
  });
  const fixedSize = isAutoSized ? undefined : pxText(size);
  const endOffset = pxText(parentSize - position - size);

  if (constraint === "end") return writeOffsets(null, endOffset, fixedSize);
  if (constraint === "both") {
    return writeOffsets(pxText(position), endOffset, isPicture ? cssSum("100%", size - parentSize) : null);
  }
  if (constraint === "center") {
    const offset = position + (usesTranslate ? size / 2 : 0) - parentSize / 2;
    return writeOffsets(cssSum("50%", offset), null, fixedSize);
  }
  if (constraint === "start" || parentSize <= 0) return writeOffsets(pxText(position), null, fixedSize);
  const percentOf = (length: number) => (length / parentSize) * 100;
  // The size is rounded up: in a box that is a fraction too narrow, the last word of a text would wrap.
  return writeOffsets(`${roundTo(percentOf(position))}%`, null, `${roundTo(percentOf(size) + 0.004)}%`);
}

function cssSum(percentage: string, px: number): string {
  const offset = roundTo(px);
  return `calc(${percentage} ${offset < 0 ? "-" : "+"} ${Math.abs(offset)}px)`;
}

/** Returns the patch that places a layer in this box and keeps its constraints. */
export function applyConstraints(style: DesignStyle, box: Box, parentSize: Size, keepSize: boolean): StylePatch {
  return patchBothAxes(style, (current, axis) => placeOnAxis(current, axis, box, parentSize, keepSize));
}

export function resizeWithConstraints(
  style: DesignStyle,
  box: Box,
  parentSize: Size,
  resized: Readonly<Record<Dimension, boolean>>,
): StylePatch {
  return patchBothAxes(style, (current, axis) => {
    const dimension = DIMENSION_OF[axis];
    const needsSize = resized[dimension] && constraintOf(current, axis) !== "both";
    const sized = needsSize ? { ...current, [dimension]: pxText(box[dimension]) } : current;
    return placeOnAxis(sized, axis, box, parentSize, !resized[dimension]);
  });
}

function placeOnAxis(style: DesignStyle, axis: Axis, box: Box, parentSize: Size, keepSize: boolean): StylePatch {
  const size = DIMENSION_OF[axis];
  return constraintOffsets(style, axis, constraintOf(style, axis), box[axis], box[size], parentSize[size], keepSize);
}

/** Patches both axes, one after the other, because they share the `translate` property. */
function patchBothAxes(style: DesignStyle, patchAxis: (style: DesignStyle, axis: Axis) => StylePatch): StylePatch {
  const xPatch = patchAxis(style, "x");
  return { ...xPatch, ...patchAxis(setStyleEntries(style, xPatch), "y") };
}

/** Returns a measured layer's size and the inner size of its parent along one axis. */
export function axisExtent(measured: Size & Record<"parentWidth" | "parentHeight", number>, axis: Axis) {
  return {
    size: measured[DIMENSION_OF[axis]],
    parentSize: axis === "x" ? measured.parentWidth : measured.parentHeight,
  };
}
