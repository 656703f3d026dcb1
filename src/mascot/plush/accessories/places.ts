import { clamp } from "@/mascot/clamp";
import type { Point } from "@/mascot/face/eye";
import type { BodyGeometry } from "../body-geometry";
import type { FacingWearer, Wearer } from "./accessory";

/** The positions of accessories on a body, in face-box units. */

export interface HatPlace {
  readonly x: number;
  readonly y: number;
  /** The slope of the head at that position, in radians. */
  readonly turn: number;
  /** The width of the head just below its top. */
  readonly width: number;
}

const MAX_HAT_TURN = 0.6;
/** The minimum width of the head where a hat sits, so that it does not balance on the tip of a pointed one. */
const MIN_HEAD_WIDTH = 62;
const MAX_HAT_DEPTH = 18;

export function hatPlace({ anchor, topAt, leftEdge, rightEdge }: BodyGeometry): HatPlace {
  const top = topAt(anchor.x);
  const widthAt = (row: number) => rightEdge(row) - leftEdge(row);
  let y = top;
  while (widthAt(y + 8) < MIN_HEAD_WIDTH && y < top + MAX_HAT_DEPTH) y += 1;
  const slope = Math.atan2(topAt(anchor.x + 12) - topAt(anchor.x - 12), 24);
  return {
    x: anchor.x,
    y,
    turn: clamp(slope, -MAX_HAT_TURN, MAX_HAT_TURN),
    width: widthAt(y + 14),
  };
}

/** Returns the point of the right hand that holds a tool. It moves with the arm. */
export function handPlace({ body, arms }: Wearer): { readonly x: number; readonly y: number } {
  const { x, y, rx, ry, pivotX, pivotY, side } = body.arms[1];
  const turn = (-side * arms[1] * Math.PI) / 180;
  const [dx, dy] = [x - pivotX + 0.15 * side * rx, y + 0.8 * ry - pivotY];
  return {
    x: pivotX + dx * Math.cos(turn) - dy * Math.sin(turn),
    y: pivotY + dx * Math.sin(turn) + dy * Math.cos(turn),
  };
}

export function eyeLine({ face }: FacingWearer): number {
  return (face.eyes[0].y + face.eyes[1].y) / 2;
}

/** Returns the vertical position of accessories that are worn below the mouth. */
export function chestLine({ face, body }: FacingWearer): number {
  return Math.min(face.mouth.y + 21, body.box.y1 - 22);
}

/** Returns the point at a fraction of the way between two points. */
export function pointBetween(from: Point, to: Point, fraction: number): Point {
  return [from[0] + (to[0] - from[0]) * fraction, from[1] + (to[1] - from[1]) * fraction];
}
