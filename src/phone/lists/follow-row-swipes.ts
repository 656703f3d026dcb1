import { followSwipes } from "../follow-swipes";
import { EDGE_SWIPE_START_PX } from "../gestures";
import { isHorizontalSwipe, type RowSwipe, swipeOffset, swipeSettlesOpen } from "./swipe";

const SCROLL_PX = 12;

export interface RowSwipeListener extends Pick<RowSwipe, "width"> {
  readonly isOpen: () => boolean;
  /** Called with the row's offset on each move, and with undefined when the finger is lifted. */
  readonly onMove: (offset: number | undefined) => void;
  readonly onSettle: (isOpen: boolean) => void;
}

/** Follows swipes of one finger or pen over a row. Returns the function that stops it. */
export function followRowSwipes(row: HTMLElement, { width, isOpen, onMove, onSettle }: RowSwipeListener): () => void {
  const swipe = (dx: number): RowSwipe => ({ dx, width, isOpen: isOpen() });
  return followSwipes(row, {
    canStart: (x) => x > EDGE_SWIPE_START_PX,
    isSwipe({ dx, dy }) {
      if (Math.abs(dy) > SCROLL_PX) return false;
      return isHorizontalSwipe(dx, dy) ? dx < 0 || isOpen() : undefined;
    },
    onMove: (dx) => onMove(dx === undefined ? undefined : swipeOffset(swipe(dx))),
    onRelease: (dx, elapsedMs) => onSettle(swipeSettlesOpen(swipe(dx), elapsedMs)),
  });
}
