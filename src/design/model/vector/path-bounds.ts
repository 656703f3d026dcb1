import { AXES, type Box, boxBetween, type Point } from "../geometry";
import { pointBetween } from "./curves";
import type { PathCommand } from "./path-commands";

export type Cubic = readonly [start: Point, c1: Point, c2: Point, end: Point];

const EPSILON = 1e-12;

/** Splits a cubic curve at `t` with de Casteljau's algorithm. */
export function splitCubic([start, c1, c2, end]: Cubic, t: number): readonly [Cubic, Cubic] {
  const [first, middle, last] = [pointBetween(start, c1, t), pointBetween(c1, c2, t), pointBetween(c2, end, t)];
  const [before, after] = [pointBetween(first, middle, t), pointBetween(middle, last, t)];
  const point = pointBetween(before, after, t);
  return [
    [start, first, before, point],
    [point, after, last, end],
  ];
}

export function cubicPoint(cubic: Cubic, t: number): Point {
  return splitCubic(cubic, t)[1][0];
}

/** Returns the parameters between 0 and 1 at which the curve changes direction in x or y. */
function cubicExtremes([start, c1, c2, end]: Cubic): number[] {
  return AXES.flatMap((axis) => {
    const a = end[axis] - start[axis] + 3 * (c1[axis] - c2[axis]);
    const b = 2 * (start[axis] - 2 * c1[axis] + c2[axis]);
    const c = c1[axis] - start[axis];
    if (Math.abs(a) < EPSILON) return Math.abs(b) < EPSILON ? [] : [-c / b];
    const root = Math.sqrt(b * b - 4 * a * c);
    return [(-b + root) / (2 * a), (-b - root) / (2 * a)];
  }).filter((t) => t > 0 && t < 1);
}

/** Returns the exact bounds of the outline; null for an empty path. */
export function pathBounds(commands: readonly PathCommand[]): Box | null {
  const pointsOn = (cubic: Cubic) => cubicExtremes(cubic).map((t) => cubicPoint(cubic, t));
  return boundsOfPoints(subpathPoints(commands, pointsOn).flat());
}

export function boundsOfPoints(points: readonly Point[]): Box | null {
  const [first] = points;
  if (!first) return null;
  const cornerOfBounds = (pick: (a: number, b: number) => number) =>
    points.reduce((found, { x, y }) => ({ x: pick(found.x, x), y: pick(found.y, y) }), first);
  return boxBetween(cornerOfBounds(Math.min), cornerOfBounds(Math.max));
}

export interface FlattenedCurve {
  readonly cubic: Cubic;
  /** Points on the curve at equal steps of its parameter, including both ends. */
  readonly points: readonly Point[];
}

/**
 * Converts each subpath to a polyline that differs from its curves by at most the tolerance. The curves are added to
 * `curves`.
 */
export function flattenPathToRings(
  commands: readonly PathCommand[],
  tolerance: number,
  curves: FlattenedCurve[] = [],
): Point[][] {
  return subpathPoints(commands, (cubic) => {
    // The number of equal steps according to Wang's formula.
    const [start, c1, c2, end] = cubic;
    const bendOf = (a: Point, b: Point, c: Point) => Math.hypot(a.x - 2 * b.x + c.x, a.y - 2 * b.y + c.y);
    const steps = Math.ceil(Math.sqrt((0.75 * Math.max(bendOf(start, c1, c2), bendOf(c1, c2, end))) / tolerance));
    const points = Array.from({ length: Math.max(0, steps - 1) }, (_, index) => cubicPoint(cubic, (index + 1) / steps));
    curves.push({ cubic, points: [start, ...points, end] });
    return points;
  });
}

/**
 * Returns the end points of each subpath's commands. The points that `pointsOn` returns for a curve are inserted before
 * its end point.
 */
function subpathPoints(commands: readonly PathCommand[], pointsOn: (cubic: Cubic) => Point[]): Point[][] {
  const subpaths: Point[][] = [];
  let open: Point[] | null = null;
  let start: Point = { x: 0, y: 0 };
  for (const command of commands) {
    if (command.c === "Z" || command.c === "M") open = null;
    if (command.c === "Z") continue;
    if (command.c === "M") start = command.p;
    if (!open) {
      open = [start];
      subpaths.push(open);
    }
    if (command.c === "C") open.push(...pointsOn([open.at(-1) ?? start, command.c1, command.c2, command.p]));
    if (command.c !== "M") open.push(command.p);
  }
  return subpaths;
}
