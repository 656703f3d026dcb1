import type { Point } from "../desktop/geometry";

/** Where the replay points for a target, in percent. The real place is unknown, so a hash (FNV-1a) picks a stable one. */
export function cursorSpotOf(target = ""): Point {
  let hash = 2166136261;
  for (const character of target) hash = Math.imul(hash ^ character.charCodeAt(0), 16777619) >>> 0;
  return { x: 22 + (hash % 56), y: 26 + ((hash >>> 8) % 44) };
}
