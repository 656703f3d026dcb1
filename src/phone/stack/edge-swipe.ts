import { claimTouch, EDGE_SWIPE_START_PX, releaseTouch } from "../gestures";

const ENGAGE_PX = 10;
const SCROLL_PX = 12;
const EDGE_SWIPE_BACK_PX = 96;
const EDGE_SWIPE_BACK_VELOCITY = 0.6; // px per ms

export interface EdgeSwipe {
  /** Whether a swipe may start now. */
  readonly isEnabled: () => boolean;
  /** Called with the distance of each move, and with undefined when the finger has left. */
  readonly onMove: (distance: number | undefined) => void;
  readonly onBack: () => void;
}

/** Follows swipes that start at the left edge of the window. Returns the function that stops it. */
export function followEdgeSwipes(element: HTMLElement, { isEnabled, onMove, onBack }: EdgeSwipe): () => void {
  const gesture = Symbol("edge swipe");
  let start: { readonly id: number; readonly x: number; readonly y: number; readonly time: number } | undefined;
  let isSwiping = false;

  function begin({ pointerType, isPrimary, pointerId: id, clientX: x, clientY: y, timeStamp: time }: PointerEvent) {
    if (!isPrimary) return end(); // a second finger
    start = pointerType !== "mouse" && x <= EDGE_SWIPE_START_PX && isEnabled() ? { id, x, y, time } : undefined;
  }
  function move({ pointerId, clientX, clientY }: PointerEvent) {
    if (!start || pointerId !== start.id) return;
    const [dx, dy] = [clientX - start.x, Math.abs(clientY - start.y)];
    if (!isSwiping) {
      if (dy > SCROLL_PX && dy > dx) start = undefined;
      if (!start || dx < ENGAGE_PX) return;
      isSwiping = claimTouch(gesture);
      if (!isSwiping) {
        start = undefined;
        return;
      }
      element.setPointerCapture(pointerId);
    }
    onMove(Math.max(0, dx));
  }
  function release({ pointerId, clientX, timeStamp, type }: PointerEvent) {
    if (!start || pointerId !== start.id) return;
    const distance = Math.max(0, clientX - start.x);
    const speed = distance / Math.max(1, timeStamp - start.time);
    const isBack =
      isSwiping && type === "pointerup" && (distance > EDGE_SWIPE_BACK_PX || speed > EDGE_SWIPE_BACK_VELOCITY);
    end();
    if (isBack) onBack();
  }
  function end() {
    start = undefined;
    if (isSwiping) onMove(undefined);
    isSwiping = false;
    releaseTouch(gesture);
  }

  const ending = new AbortController();
  const options = { signal: ending.signal };
  element.addEventListener("pointerdown", begin, options);
  element.addEventListener("pointermove", move, options);
  element.addEventListener("pointerup", release, options);
  element.addEventListener("pointercancel", release, options);
  return () => {
    ending.abort();
    end();
  };
}
