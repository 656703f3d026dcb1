import { AXES, type Axis, type Box, CROSS_AXIS, endOf, middleOf, overlapsOn, startOf } from "../geometry";

/** A line, which is always horizontal or vertical. */
export interface Line {
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
}

/** A line with a label that shows its length in whole pixels. */
export interface Mark extends Line {
  readonly value: number;
}

export interface Distances {
  readonly marks: readonly Mark[];
  /** Lines that extend a mark to a box that it does not reach. */
  readonly helpers: readonly Line[];
}

const MIN_DISTANCE = 0.5;

export function lineAlong(axis: Axis, from: number, to: number, level: number): Line {
  return axis === "x" ? { x1: from, y1: level, x2: to, y2: level } : { x1: level, y1: from, x2: level, y2: to };
}

function markAlong(axis: Axis, from: number, to: number, level: number): Mark {
  return { ...lineAlong(axis, Math.min(from, to), Math.max(from, to), level), value: Math.round(Math.abs(to - from)) };
}

/** Returns a mark from the end of `a` to the start of `b`. */
export function gapMeasure(a: Box, b: Box, axis: Axis): Mark {
  return markAlong(axis, endOf(a, axis), b[axis], sharedMiddle(a, b, CROSS_AXIS[axis]));
}

function sharedMiddle(a: Box, b: Box, axis: Axis): number {
  return (Math.max(a[axis], b[axis]) + Math.min(endOf(a, axis), endOf(b, axis))) / 2;
}

/** Returns marks for the gaps between the selection `a` and the box `b`, or for the insets if they overlap. */
export function measureDistances(a: Box, b: Box): Distances {
  const marks: Mark[] = [];
  const helpers: Line[] = [];
  for (const axis of AXES) {
    const cross = CROSS_AXIS[axis];
    const isFacing = overlapsOn(a, b, cross);
    const level = isFacing ? sharedMiddle(a, b, cross) : middleOf(a, cross);
    if (overlapsOn(a, b, axis)) {
      const edges = [startOf, endOf].filter((edge) => Math.abs(edge(a, axis) - edge(b, axis)) >= MIN_DISTANCE);
      if (isFacing) marks.push(...edges.map((edge) => markAlong(axis, edge(a, axis), edge(b, axis), level)));
      continue;
    }
    const [from, to] = endOf(a, axis) <= b[axis] ? [endOf(a, axis), b[axis]] : [a[axis], endOf(b, axis)];
    if (Math.abs(to - from) < MIN_DISTANCE) continue;
    marks.push(markAlong(axis, from, to, level));
    if (!isFacing) helpers.push(lineAlong(cross, level < b[cross] ? b[cross] : endOf(b, cross), level, to));
  }
  return { marks, helpers };
}
