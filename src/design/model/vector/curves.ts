import type { Point } from "../geometry";
import type { PathCommand } from "./path-commands";

export interface Arc {
  readonly radii: Point;
  /** The rotation of the ellipse's x axis, in degrees. */
  readonly rotation: number;
  readonly largeArc: boolean;
  readonly sweep: boolean;
}

export function pointBetween(from: Point, to: Point, t: number): Point {
  return { x: from.x + (to.x - from.x) * t, y: from.y + (to.y - from.y) * t };
}

export function quadToCubic(start: Point, control: Point, end: Point): PathCommand {
  return { c: "C", c1: pointBetween(start, control, 2 / 3), c2: pointBetween(end, control, 2 / 3), p: end };
}

/**
 * Converts an SVG arc to cubic curves, one per quarter turn. It uses the endpoint-to-centre conversion of the SVG
 * standard.
 */
export function arcToCubics(start: Point, end: Point, { radii, rotation, largeArc, sweep }: Arc): PathCommand[] {
  if (start.x === end.x && start.y === end.y) return [];
  if (radii.x === 0 || radii.y === 0) return [{ c: "L", p: end }];

  // Convert to the unit circle: undo the rotation and divide by the radii, which are enlarged if they are too small for
  // the chord.
  const cos = Math.cos((rotation * Math.PI) / 180);
  const sin = Math.sin((rotation * Math.PI) / 180);
  const middle = pointBetween(start, end, 0.5);
  const halfX = cos * (start.x - middle.x) + sin * (start.y - middle.y);
  const halfY = cos * (start.y - middle.y) - sin * (start.x - middle.x);
  const growth = Math.max(1, Math.hypot(halfX / radii.x, halfY / radii.y));
  const rx = Math.abs(radii.x) * growth;
  const ry = Math.abs(radii.y) * growth;
  const u = halfX / rx;
  const v = halfY / ry;
  const toCenter = (largeArc === sweep ? -1 : 1) * Math.sqrt(Math.max(0, 1 / (u * u + v * v) - 1));
  const center = { x: toCenter * v, y: -toCenter * u };

  const startAngle = Math.atan2(v - center.y, u - center.x);
  let turn = Math.atan2(-v - center.y, -u - center.x) - startAngle;
  if (sweep && turn < 0) turn += 2 * Math.PI;
  if (!sweep && turn > 0) turn -= 2 * Math.PI;

  const count = Math.max(1, Math.ceil(Math.abs(turn) / (Math.PI / 2) - 1e-9));
  const step = turn / count;
  const handle = (4 / 3) * Math.tan(step / 4);
  const pointAt = (part: number, alongTangent: number): Point => {
    const angle = startAngle + part * step;
    const x = (center.x + Math.cos(angle) - alongTangent * Math.sin(angle)) * rx;
    const y = (center.y + Math.sin(angle) + alongTangent * Math.cos(angle)) * ry;
    return { x: middle.x + cos * x - sin * y, y: middle.y + sin * x + cos * y };
  };
  return Array.from({ length: count }, (_, part) => ({
    c: "C",
    c1: pointAt(part, handle),
    c2: pointAt(part + 1, -handle),
    p: part === count - 1 ? end : pointAt(part + 1, 0),
  }));
}
