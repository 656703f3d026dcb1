import { isPageCovered } from "@/lib/overlays/layers";

/** A swipe that starts this close to the window's left edge goes back, and never moves a row. */
export const EDGE_SWIPE_START_PX = 28;

let owner: symbol | undefined;

/**
 * Lets the first gesture that recognises a touch have it, so that pulling, swiping and going back never happen at once.
 * No gesture gets a touch that has opened a sheet. Release it when the touch ends.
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
