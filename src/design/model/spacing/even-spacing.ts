/* Detects and changes the spacing of boxes that are arranged in a row, a column or a grid. */
import { roundTo } from "@shared/design/values";
import {
  AXES,
  type Axis,
  type Box,
  boundsOfBoxes,
  boxBetween,
  CROSS_AXIS,
  centerOf,
  DIMENSION_OF,
  endOf,
  middleOf,
  overlapsOn,
  type Point,
} from "../geometry";

const TOLERANCE = 0.5;

export interface EvenRun<Item extends Box> {
  readonly kind: "run";
  readonly axis: Axis;
  readonly gap: number;
  /** The items in order along the axis. */
  readonly items: readonly Item[];
}

export interface EvenGrid<Item extends Box> {
  readonly kind: "grid";
  readonly rows: readonly (readonly Item[])[];
  /** The gaps between columns (`x`) and between rows (`y`). */
  readonly gaps: Point;
}

export function sortAlong<Item extends Box>(boxes: readonly Item[], axis: Axis): Item[] {
  return boxes.toSorted((a, b) => a[axis] - b[axis]);
}

function neighbourPairs(boxes: readonly Box[]): (readonly [Box, Box])[] {
  return boxes.flatMap((box, index) => {
    const next = boxes[index + 1];
    return next ? [[box, next] as const] : [];
  });
}

function distancesAlong(boxes: readonly Box[], axis: Axis): number[] {
  return neighbourPairs(boxes).map(([box, next]) => next[axis] - endOf(box, axis));
}

function boundsOfRows(rows: readonly (readonly Box[])[]): Box[] {
  return rows.flatMap((row) => boundsOfBoxes(row) ?? []);
}

/**
 * Returns the spaces between neighbouring boxes. On the other axis, each space covers the range in which both boxes
 * overlap or, if they do not overlap, the range of both.
 */
export function gapsAlongAxis(boxes: readonly Box[], axis: Axis): Box[] {
  const across = CROSS_AXIS[axis];
  return neighbourPairs(sortAlong(boxes, axis))
    .filter(([box, next]) => next[axis] - endOf(box, axis) > -TOLERANCE)
    .map(([box, next]) => {
      const [pickStart, pickEnd] = overlapsOn(box, next, across) ? [Math.max, Math.min] : [Math.min, Math.max];
      const toPoint = (along: number, cross: number) =>
        axis === "x" ? { x: along, y: cross } : { x: cross, y: along };
      return boxBetween(
        toPoint(endOf(box, axis), pickStart(box[across], next[across])),
        toPoint(next[axis], pickEnd(endOf(box, across), endOf(next, across))),
      );
    });
}

/** `axis` is the direction of the rows. */
export function gapsBetweenRows(rows: readonly (readonly Box[])[], axis: Axis): Box[] {
  return gapsAlongAxis(boundsOfRows(rows), CROSS_AXIS[axis]);
}

export function groupIntoRows<Item extends Box>(boxes: readonly Item[], axis: Axis): Item[][] {
  const across = CROSS_AXIS[axis];
  const rows: Item[][] = [];
  let rowEnd = Number.NEGATIVE_INFINITY;
  for (const box of sortAlong(boxes, across)) {
    // Allow a small tolerance, because measured boxes that touch can overlap by a rounding error.
    if (box[across] >= rowEnd - 0.01) rows.push([]);
    rows.at(-1)?.push(box);
    rowEnd = Math.max(rowEnd, endOf(box, across));
  }
  return rows.map((row) => sortAlong(row, axis));
}

/** Returns the gap that all distances have in common; null if they differ, if there are none, or if boxes overlap. */
function commonGap(distances: readonly number[]): number | null {
  const [first] = distances;
  if (first === undefined) return null;
  const isEven = distances.every((distance) => distance >= -TOLERANCE && Math.abs(distance - first) <= TOLERANCE);
  return isEven ? roundTo(Math.max(0, first)) : null;
}

/**
 * Returns evenly spaced boxes as a row or column. If they are evenly spaced on both axes, the axis on which they extend
 * further is used.
 */
export function detectEvenRun<Item extends Box>(boxes: readonly Item[]): EvenRun<Item> | null {
  const bounds = boundsOfBoxes(boxes);
  for (const axis of bounds && bounds.height > bounds.width ? AXES.toReversed() : AXES) {
    const items = sortAlong(boxes, axis);
    const gap = commonGap(distancesAlong(items, axis));
    if (gap !== null) return { kind: "run", axis, gap, items };
  }
  return null;
}

export function detectEvenGrid<Item extends Box>(boxes: readonly Item[]): EvenGrid<Item> | null {
  const rows = groupIntoRows(boxes, "x");
  const x = commonGap(rows.flatMap((row) => distancesAlong(row, "x")));
  const y = commonGap(distancesAlong(boundsOfRows(rows), "y"));
  return x === null || y === null ? null : { kind: "grid", rows, gaps: { x, y } };
}

/** Places the boxes one after another in their order. `start` defaults to the previous position of the first one. */
export function reflowPositions<Item extends Box>(
  items: readonly Item[],
  axis: Axis,
  gap: number,
  start = Math.min(...items.map((item) => item[axis])),
): Item[] {
  let next = start;
  return items.map((item) => {
    const placed = { ...item, [axis]: next };
    next += item[DIMENSION_OF[axis]] + gap;
    return placed;
  });
}

/** Moves the dragged box before the first other box whose centre is after the pointer. */
export function reorderByPointer<Item extends Box>({ items, axis }: EvenRun<Item>, dragged: Item, at: Point): Item[] {
  const others = items.filter((item) => item !== dragged);
  const index = others.findIndex((item) => middleOf(item, axis) > at[axis]);
  return others.toSpliced(index < 0 ? others.length : index, 0, dragged);
}

/** Stacks the rows from the top of the first one. Each box keeps its offset from the top of its row. */
export function gridPositions<Item extends Box>(rows: readonly (readonly Item[])[], gaps: Point): Item[][] {
  const bounds = boundsOfRows(rows);
  const stacked = reflowPositions(bounds, "y", gaps.y, bounds[0]?.y);
  return rows.map((row, index) => {
    const shift = (stacked[index]?.y ?? 0) - (bounds[index]?.y ?? 0);
    return reflowPositions(row, "x", gaps.x).map((item) => ({ ...item, y: item.y + shift }));
  });
}

/**
 * Moves the dragged box to the place of the box nearest to the pointer. The number of boxes in each row stays the same,
 * and rows are aligned at the top.
 */
export function reorderByDrop<Item extends Box>({ rows, gaps }: EvenGrid<Item>, dragged: Item, at: Point): Item[][] {
  const items = rows.flat();
  const distances = items.map(centerOf).map(({ x, y }) => Math.hypot(x - at.x, y - at.y));
  const order = items
    .filter((item) => item !== dragged)
    .toSpliced(distances.indexOf(Math.min(...distances)), 0, dragged);
  const refilled = boundsOfRows(rows).map(({ x, y }, index) =>
    order.splice(0, rows[index]?.length).map((item) => ({ ...item, x, y })),
  );
  return gridPositions(refilled, gaps);
}
