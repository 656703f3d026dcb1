import { isPageCovered } from "@/lib/overlays/layers";

/** A swipe that starts this close to the window's left edge goes back, and never moves a row. */
export const EDGE_SWIPE_START_PX = 28;

let owner: symbol | undefined;

/**
 * Claims the current touch for the first gesture that recognises it, so that pulling, swiping and going back never
 * happen at once. Returns false for other gestures, and for a touch that has opened a sheet. Call `releaseTouch` when
 * the touch ends.
 */
export function claimTouch(gesture: symbol): boolean {
  if (isPageCovered()) return false;
  owner ??= gesture;
  return owner === gesture;
}

export function isTouchClaimed(): boolean {
  return owner !== undefined;
}

export function releaseTouch(gesture: symbol): void {
  if (owner === gesture) owner = undefined;
}
