import type { Point, Polygon } from "./eye";
import { EXPR, type EyePair, GLANCES } from "./frames";
import { MOUTHS, type Mouth } from "./mouths";

/** A face that can be drawn: one of the frames, or something between two of them. */
export interface Expression {
  readonly eyes: EyePair;
  readonly mouth: Mouth;
  /** Where it looks by itself. */
  readonly glance: Point;
}

/** Any whole number names a frame: the list goes round at both ends. */
export function frameIndex(frame: number): number {
  return ((frame % EXPR.length) + EXPR.length) % EXPR.length;
}

export function expressionAt(frame: number): Expression {
  const index = frameIndex(frame);
  const [eyes, mouth, glance] = [EXPR[index], MOUTHS[index], GLANCES[index]];
  if (!eyes || !mouth || !glance) throw new Error(`There is no face ${frame}`);
  return { eyes, mouth, glance };
}

/** What lies a part of the way from one expression to the other, point by point. */
export function between(from: Expression, to: Expression, part: number): Expression {
  if (part <= 0) return from;
  if (part >= 1) return to;
  const mix = (a: number, b: number) => a + (b - a) * part;
  const mixPoint = (a: Point, b: Point): Point => [mix(a[0], b[0]), mix(a[1], b[1])];
  const mixEye = (a: Polygon, b: Polygon) => a.map((point, index) => mixPoint(point, b[index] ?? point));
  return {
    eyes: [mixEye(from.eyes[0], to.eyes[0]), mixEye(from.eyes[1], to.eyes[1])],
    mouth: [
      mix(from.mouth[0], to.mouth[0]),
      mix(from.mouth[1], to.mouth[1]),
      mix(from.mouth[2], to.mouth[2]),
      mix(from.mouth[3], to.mouth[3]),
    ],
    glance: mixPoint(from.glance, to.glance),
  };
}
