import { roundTo } from "@shared/design/values";

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Box extends Point, Size {}

export type Axis = "x" | "y";
export type Dimension = "width" | "height";

export const AXES = ["x", "y"] as const;
export const DIMENSIONS = ["width", "height"] as const;
export const DIMENSION_OF = { x: "width", y: "height" } as const;
export const CROSS_AXIS = { x: "y", y: "x" } as const;

export function startOf(box: Box, axis: Axis): number {
  return box[axis];
}

export function middleOf(box: Box, axis: Axis): number {
  return box[axis] + box[DIMENSION_OF[axis]] / 2;
}

export function endOf(box: Box, axis: Axis): number {
  return box[axis] + box[DIMENSION_OF[axis]];
}

export function centerOf(box: Box): Point {
  return { x: middleOf(box, "x"), y: middleOf(box, "y") };
}

export function moveBox(box: Box, by: Point): Box {
  return { x: box.x + by.x, y: box.y + by.y, width: box.width, height: box.height };
}

/** Adds a margin on all sides of a box. A negative margin shrinks the box. */
export function growBox(box: Box, margin: number): Box {
  return { x: box.x - margin, y: box.y - margin, width: box.width + 2 * margin, height: box.height + 2 * margin };
}

export function boxAround(center: Point, { width, height }: Size): Box {
  return { x: center.x - width / 2, y: center.y - height / 2, width, height };
}

export function boxBetween(a: Point, b: Point): Box {
  return { x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), width: Math.abs(a.x - b.x), height: Math.abs(a.y - b.y) };
}

export function vectorBetween(from: Point, to: Point): Point {
  return { x: to.x - from.x, y: to.y - from.y };
}

export function boundsOfBoxes(boxes: readonly Box[]): Box | null {
  if (boxes.length === 0) return null;
  const cornerOfAll = (pick: (...values: number[]) => number, edge: typeof startOf): Point => ({
    x: pick(...boxes.map((box) => edge(box, "x"))),
    y: pick(...boxes.map((box) => edge(box, "y"))),
  });
  return boxBetween(cornerOfAll(Math.min, startOf), cornerOfAll(Math.max, endOf));
}

/** Rounds the edges of a box instead of its size, so that adjacent boxes stay adjacent. */
export function roundBox(box: Box): Box {
  const x = roundTo(box.x, 0);
  const y = roundTo(box.y, 0);
  return {
    x,
    y,
    width: Math.max(1, Math.round(endOf(box, "x")) - x),
    height: Math.max(1, Math.round(endOf(box, "y")) - y),
  };
}

/**
 * Rounds the position of a box in its parent. Rounds down if the box would otherwise extend past the parent's end: a
 * text that is exactly as wide as its words would have less space there, and wrap.
 */
export function wholePosition(position: number, size: number, parentSize: number): number {
  const rounded = roundTo(position, 0);
  const isOutside = (start: number) => roundTo(start + size - parentSize) > 0;
  return isOutside(rounded) && !isOutside(position) ? rounded - 1 : rounded;
}

/** Whether two boxes overlap along an axis. Boxes that only touch do not overlap. */
export function overlapsOn(a: Box, b: Box, axis: Axis): boolean {
  return a[axis] < endOf(b, axis) && b[axis] < endOf(a, axis);
}

export function boxesMeet(a: Box, b: Box): boolean {
  return overlapsOn(a, b, "x") && overlapsOn(a, b, "y");
}

export function boxContains(outer: Box, inner: Box): boolean {
  return AXES.every((axis) => inner[axis] >= outer[axis] && endOf(inner, axis) <= endOf(outer, axis));
}

/** Returns the distance from a point to a box; 0 if the point is inside. */
export function distanceToBox(point: Point, box: Box): number {
  const distanceOutside = (axis: Axis) => Math.max(box[axis] - point[axis], 0, point[axis] - endOf(box, axis));
  return Math.hypot(distanceOutside("x"), distanceOutside("y"));
}
