import { followSwipes } from "../follow-swipes";
import { EDGE_SWIPE_START_PX } from "../gestures";

const ENGAGE_PX = 10;
const SCROLL_PX = 12;
const EDGE_SWIPE_BACK_PX = 96;
const EDGE_SWIPE_BACK_VELOCITY = 0.6; // px per ms

export interface EdgeSwipe {
  /** Whether a swipe may start now. */
  readonly isEnabled: () => boolean;
  /** Called with the distance of each move, and with undefined when the finger is lifted. */
  readonly onMove: (distance: number | undefined) => void;
  readonly onBack: () => void;
}

/** Follows swipes that start at the left edge of the window. Returns the function that stops it. */
export function followEdgeSwipes(element: HTMLElement, { isEnabled, onMove, onBack }: EdgeSwipe): () => void {
  return followSwipes(element, {
    canStart: (x) => x <= EDGE_SWIPE_START_PX && isEnabled(),
    isSwipe({ dx, dy }) {
      if (Math.abs(dy) > SCROLL_PX && Math.abs(dy) > dx) return false;
      return dx >= ENGAGE_PX || undefined;
    },
    onMove: (dx) => onMove(dx === undefined ? undefined : Math.max(0, dx)),
    onRelease(dx, elapsedMs) {
      if (dx > EDGE_SWIPE_BACK_PX || dx / Math.max(1, elapsedMs) > EDGE_SWIPE_BACK_VELOCITY) onBack();
    },
  });
}
