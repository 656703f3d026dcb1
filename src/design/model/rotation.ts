import { roundTo } from "@shared/design/values";
import type { Point } from "./geometry";

const ROTATE_FUNCTIONS = /rotateZ?\(([^)]*)\)/gi;
const SNAP_DEGREES = 15;

/** Returns the first rotation in a CSS transform, in degrees. */
export function rotationOf(transform = ""): number {
  const [first] = transform.matchAll(ROTATE_FUNCTIONS);
  const angle = first?.[1]?.trim() ?? "";
  const amount = Number.parseFloat(angle) || 0;
  if (angle.endsWith("turn")) return amount * 360;
  if (angle.endsWith("grad")) return amount * 0.9;
  return angle.endsWith("rad") ? toDegrees(amount) : amount;
}

/**
 * Replaces all rotations in a transform with a single one, at the position of the first. Returns null if the transform
 * is then empty.
 */
export function withRotation(transform: string | undefined, degrees: number): string | null {
  const [before = "", ...after] = (transform === "none" ? "" : (transform ?? "")).split(/rotateZ?\([^)]*\)/i);
  const rotation = roundTo(degrees) === 0 ? "" : `rotate(${roundTo(degrees)}deg)`;
  return [before, rotation, ...after].join(" ").replace(/\s+/g, " ").trim() || null;
}

/** Returns a layer's angle after a drag around `center`: more than -180 and at most 180 degrees. */
export function dragRotation(center: Point, from: Point, to: Point, startAngle: number, inSteps: boolean): number {
  const angleFromCenter = (point: Point) => toDegrees(Math.atan2(point.y - center.y, point.x - center.x));
  const angle = startAngle + angleFromCenter(to) - angleFromCenter(from);
  const rounded = inSteps ? Math.round(angle / SNAP_DEGREES) * SNAP_DEGREES : roundTo(angle, 1);
  return roundTo(rounded - 360 * Math.ceil((rounded - 180) / 360), 1);
}

export function toDegrees(radians: number): number {
  return (radians * 180) / Math.PI;
}
