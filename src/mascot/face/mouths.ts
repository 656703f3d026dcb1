import { centreOf, rangeOf } from "./eye";
import type { EyePair } from "./frames";

export const MOUTH_STROKE = 7.5;

/** A curve between the mouth's corners. A positive bend is a smile; the tilt is in degrees. */
export type Mouth = readonly [halfWidth: number, bend: number, gapBelowEyes: number, tilt: number];

/** The mouths of the eye frames, at the same indexes. */
export const MOUTHS: readonly Mouth[] = [
  [14, 3, 20, 0],
  [13, 1, 20, 0],
  [25, 14, 13, 0],
  [11, 4, 18, 0],
  [16, -2, 22, 0],
  [15, -3, 20, 6],
  [12, 2, 20, 0],
  [17, -7, 18, 0],
  [15, 5, 20, 0],
  [12, 3, 20, 0],
  [14, 1, 20, 0],
  [23, 12, 13, 0],
  [12, 2, 20, 0],
  [16, -3, 22, 0],
  [15, -2, 20, -6],
  [12, 5, 20, 0],
  [16, -4, 18, 0],
  [20, 11, 18, 0],
  [11, 2, 20, 0],
  [17, 8, 20, 0],
  [15, 5, 10, 0],
  [12, 4, 18, 0],
  [16, -3, 22, 0],
  [15, -5, 20, 7],
  [11, 6, 20, 0],
];

/** Returns the mouth's position below a pair of eyes, following their tilt. The angle is in radians. */
export function mouthPlacement([left, right]: EyePair, [, , gapBelowEyes, tilt]: Mouth) {
  const [a, b] = [centreOf(left), centreOf(right)];
  const lean = Math.atan2(b[1] - a[1], b[0] - a[0]);
  const halfHeight = Math.max(...[left, right].map((eye) => rangeOf(eye.map(([, y]) => y)))) / 2;
  const below = halfHeight + gapBelowEyes;
  return {
    x: (a[0] + b[0]) / 2 - Math.sin(lean) * below,
    y: (a[1] + b[1]) / 2 + Math.cos(lean) * below,
    angle: lean + (tilt * Math.PI) / 180,
  };
}
