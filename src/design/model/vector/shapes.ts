import { clamp } from "@shared/values/clamp";
import type { Box, Point, Size } from "../geometry";
import { boundsOfPoints } from "./path-bounds";
import type { PathCommand } from "./path-commands";

/** The length of a quarter circle's handles, as a fraction of its radius. */
const BEZIER_KAPPA = 0.5522847498;

export function polylineCommands(points: readonly Point[]): PathCommand[] {
  return points.map((p, index) => ({ c: index === 0 ? "M" : "L", p }));
}

export function ringCommands(points: readonly Point[]): PathCommand[] {
  return [...polylineCommands(points), { c: "Z" }];
}

/** Returns a quarter of an ellipse that rounds off `corner`. */
function quarterTurn(from: Point, corner: Point, to: Point): PathCommand {
  const towardsCorner = ({ x, y }: Point) => ({
    x: x + (corner.x - x) * BEZIER_KAPPA,
    y: y + (corner.y - y) * BEZIER_KAPPA,
  });
  return { c: "C", c1: towardsCorner(from), c2: towardsCorner(to), p: to };
}

/** Returns an ellipse, clockwise from its top. */
export function ellipseCommands({ x, y, width, height }: Box): PathCommand[] {
  const pointInEllipse = (across: number, down: number) => ({ x: x + across * width, y: y + down * height });
  return [
    { c: "M", p: pointInEllipse(0.5, 0) },
    quarterTurn(pointInEllipse(0.5, 0), pointInEllipse(1, 0), pointInEllipse(1, 0.5)),
    quarterTurn(pointInEllipse(1, 0.5), pointInEllipse(1, 1), pointInEllipse(0.5, 1)),
    quarterTurn(pointInEllipse(0.5, 1), pointInEllipse(0, 1), pointInEllipse(0, 0.5)),
    quarterTurn(pointInEllipse(0, 0.5), pointInEllipse(0, 0), pointInEllipse(0.5, 0)),
    { c: "Z" },
  ];
}

/** Returns a rectangle with rounded corners. Each radius must be at most half of the box along its axis. */
export function roundedRectCommands({ x, y, width, height }: Box, { x: rx, y: ry }: Point): PathCommand[] {
  const pointInRect = (left: number, top: number) => ({ x: x + left, y: y + top });
  if (rx === 0 || ry === 0)
    return ringCommands([pointInRect(0, 0), pointInRect(width, 0), pointInRect(width, height), pointInRect(0, height)]);
  const roundedSide = (to: Point, corner: Point, next: Point): PathCommand[] => [
    { c: "L", p: to },
    quarterTurn(to, corner, next),
  ];
  return [
    { c: "M", p: pointInRect(rx, 0) },
    ...roundedSide(pointInRect(width - rx, 0), pointInRect(width, 0), pointInRect(width, ry)),
    ...roundedSide(pointInRect(width, height - ry), pointInRect(width, height), pointInRect(width - rx, height)),
    ...roundedSide(pointInRect(rx, height), pointInRect(0, height), pointInRect(0, height - ry)),
    ...roundedSide(pointInRect(0, ry), pointInRect(0, 0), pointInRect(rx, 0)),
    { c: "Z" },
  ];
}

/**
 * Returns the corners of a regular polygon, or with `innerRatio` of a star, stretched to fill the size. The first one
 * is at the top.
 */
function polygonPoints({ width, height }: Size, corners: number, innerRatio?: number): Point[] {
  const length = Math.max(3, Math.round(corners)) * (innerRatio === undefined ? 1 : 2);
  const points = Array.from({ length }, (_, index) => {
    const angle = (index * 2 * Math.PI) / length - Math.PI / 2;
    const radius = index % 2 === 1 ? (innerRatio ?? 1) : 1;
    return { x: Math.cos(angle) * radius, y: Math.sin(angle) * radius };
  });
  const bounds = boundsOfPoints(points) ?? { x: 0, y: 0, width: 1, height: 1 };
  return points.map(({ x, y }) => ({
    x: ((x - bounds.x) / bounds.width) * width,
    y: ((y - bounds.y) / bounds.height) * height,
  }));
}

export function polygonPath(size: Size, sides = 3): PathCommand[] {
  return ringCommands(polygonPoints(size, sides));
}

export function starPath(size: Size, points = 5, innerRatio = 0.382): PathCommand[] {
  return ringCommands(polygonPoints(size, points, clamp(innerRatio, 0.05, 0.95)));
}

export function arrowPath(from: Point, to: Point, headLength = 10): PathCommand[] {
  const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
  const head = Math.min(headLength, 0.6 * length);
  const [dx, dy] = [(to.x - from.x) / length, (to.y - from.y) / length];
  const arrowBarb = (side: number) => ({ x: to.x - head * (dx + side * dy), y: to.y - head * (dy - side * dx) });
  return [...polylineCommands([from, to]), ...polylineCommands([arrowBarb(0.6), to, arrowBarb(-0.6)])];
}
