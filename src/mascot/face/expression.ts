import type { Point, Polygon } from "./eye";
import { type EyePair, eyesOf, FRAME_COUNT, GLANCES } from "./frames";
import { MOUTHS, type Mouth } from "./mouths";

/** The geometry of a face: one of the frames, or an interpolation of two. */
export interface Expression {
  readonly eyes: EyePair;
  readonly mouth: Mouth;
  /** The gaze offset of the expression. */
  readonly glance: Point;
}

/** Wraps any integer, including a negative one, to a valid frame index. */
export function frameIndex(frame: number): number {
  return ((frame % FRAME_COUNT) + FRAME_COUNT) % FRAME_COUNT;
}

export function expressionAt(frame: number): Expression {
  const index = frameIndex(frame);
  const [eyes, mouth, glance] = [eyesOf(index), MOUTHS[index], GLANCES[index]];
  if (!eyes || !mouth || !glance) throw new Error(`Unknown eye frame ${frame}`);
  return { eyes, mouth, glance };
}

/** Interpolates point by point between two expressions; `fraction` runs from 0 to 1. */
export function interpolate(from: Expression, to: Expression, fraction: number): Expression {
  if (fraction <= 0) return from;
  if (fraction >= 1) return to;
  const interpolate = (a: number, b: number) => a + (b - a) * fraction;
  const mixPoint = (a: Point, b: Point): Point => [interpolate(a[0], b[0]), interpolate(a[1], b[1])];
  const mixEye = (a: Polygon, b: Polygon) => a.map((point, index) => mixPoint(point, b[index] ?? point));
  return {
    eyes: [mixEye(from.eyes[0], to.eyes[0]), mixEye(from.eyes[1], to.eyes[1])],
    mouth: [
      interpolate(from.mouth[0], to.mouth[0]),
      interpolate(from.mouth[1], to.mouth[1]),
      interpolate(from.mouth[2], to.mouth[2]),
      interpolate(from.mouth[3], to.mouth[3]),
    ],
    glance: mixPoint(from.glance, to.glance),
  };
}
