import { fnv1a32 } from "@/lib/text/fnv1a32";
import type { Point } from "../desktop/geometry";

/** Where the replay points for a target, in percent. The real place is unknown, so a hash picks a stable one. */
export function cursorSpotOf(target = ""): Point {
  const hash = fnv1a32(target);
  return { x: 22 + (hash % 56), y: 26 + ((hash >>> 8) % 44) };
}
