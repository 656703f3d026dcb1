import { roundTo } from "@shared/design/values";
import type { Point } from "./geometry";

const ROTATE_FUNCTIONS = /rotateZ?\(([^)]*)\)/gi;
const SNAP_DEGREES = 15;

/** The first rotation in a CSS transform, in degrees. */
export function rotationOf(transform = ""): number {
  const [first] = transform.matchAll(ROTATE_FUNCTIONS);
  const angle = first?.[1]?.trim() ?? "";
  const amount = Number.parseFloat(angle) || 0;
  if (angle.endsWith("turn")) return amount * 360;
  if (angle.endsWith("grad")) return amount * 0.9;
  return angle.endsWith("rad") ? toDegrees(amount) : amount;
}

/** The transform with its rotations replaced by this one, in the place of the first; null if nothing is left of it. */
export function withRotation(transform: string | undefined, degrees: number): string | null {
  const [before = "", ...after] = (transform === "none" ? "" : (transform ?? "")).split(/rotateZ?\([^)]*\)/i);
  const rotation = roundTo(degrees) === 0 ? "" : `rotate(${roundTo(degrees)}deg)`;
  return [before, rotation, ...after].join(" ").replace(/\s+/g, " ").trim() || null;
}

/** The angle after the pointer went from `from` to `to` around `center`: above -180 and up to 180 degrees. */
export function dragRotation(center: Point, from: Point, to: Point, startAngle: number, inSteps: boolean): number {
  const bearing = (point: Point) => toDegrees(Math.atan2(point.y - center.y, point.x - center.x));
  const angle = startAngle + bearing(to) - bearing(from);
  const rounded = inSteps ? Math.round(angle / SNAP_DEGREES) * SNAP_DEGREES : roundTo(angle, 1);
  return roundTo(rounded - 360 * Math.ceil((rounded - 180) / 360), 1);
}

export function toDegrees(radians: number): number {
  return (radians * 180) / Math.PI;
}
