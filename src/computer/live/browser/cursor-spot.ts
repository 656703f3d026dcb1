import { fnv1a32 } from "@/lib/text/fnv1a32";
import type { Point } from "../desktop/geometry";

/**
 * The position, in percent, at which the replay shows the cursor for a target. The real position is unknown, so it is
 * derived from a hash of the target.
 */
export function cursorSpotOf(target = ""): Point {
  const hash = fnv1a32(target);
  return { x: 22 + (hash % 56), y: 26 + ((hash >>> 8) % 44) };
}
