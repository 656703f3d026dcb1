import { claimTouch, EDGE_SWIPE_START_PX, releaseTouch } from "../gestures";
import { isHorizontalSwipe, type RowSwipe, swipeOffset, swipeSettlesOpen } from "./swipe";

const SCROLL_PX = 12;

export interface RowSwipeListener extends Pick<RowSwipe, "width"> {
  readonly isOpen: () => boolean;
  /** Called with the row's offset on each move, and with undefined when the finger has left. */
  readonly onMove: (offset: number | undefined) => void;
  readonly onSettle: (isOpen: boolean) => void;
}

/** Follows swipes of one finger or pen over a row. Returns the function that stops it. */
export function followRowSwipes(row: HTMLElement, { width, isOpen, onMove, onSettle }: RowSwipeListener): () => void {
  const gesture = Symbol("row swipe");
  let start: { readonly id: number; readonly x: number; readonly y: number; readonly time: number } | undefined;
  let isSwiping = false;

  function begin({ pointerType, isPrimary, pointerId: id, clientX: x, clientY: y, timeStamp: time }: PointerEvent) {
    if (!isPrimary) return end(); // a second finger
    start = pointerType !== "mouse" && x > EDGE_SWIPE_START_PX ? { id, x, y, time } : undefined;
  }
  function move({ pointerId, clientX, clientY }: PointerEvent) {
    if (!start || pointerId !== start.id) return;
    const [dx, dy] = [clientX - start.x, clientY - start.y];
    if (!isSwiping) {
      if (Math.abs(dy) > SCROLL_PX) start = undefined;
      if (!start || !isHorizontalSwipe(dx, dy)) return;
      isSwiping = (dx < 0 || isOpen()) && claimTouch(gesture);
      if (!isSwiping) {
        start = undefined;
        return;
      }
      row.setPointerCapture(pointerId);
    }
    onMove(swipeOffset({ dx, width, isOpen: isOpen() }));
  }
  function release({ pointerId, clientX, timeStamp, type }: PointerEvent) {
    if (!start || pointerId !== start.id) return;
    const swipe = { dx: clientX - start.x, width, isOpen: isOpen() };
    const elapsed = timeStamp - start.time;
    const wasSwiped = isSwiping;
    end();
    if (wasSwiped) onSettle(type === "pointerup" ? swipeSettlesOpen(swipe, elapsed) : swipe.isOpen);
  }
  function end() {
    start = undefined;
    if (isSwiping) onMove(undefined);
    isSwiping = false;
    releaseTouch(gesture);
  }

  const ending = new AbortController();
  const options = { signal: ending.signal };
  row.addEventListener("pointerdown", begin, options);
  row.addEventListener("pointermove", move, options);
  row.addEventListener("pointerup", release, options);
  row.addEventListener("pointercancel", release, options);
  return () => {
    ending.abort();
    end();
  };
}
