import { claimTouch, releaseTouch } from "./gestures";

/** How far a finger has moved since it went down. */
interface Movement {
  readonly dx: number;
  readonly dy: number;
}

export interface SwipeListener {
  /** Whether a touch that starts this far from the window's left edge may become a swipe. */
  readonly canStart: (x: number) => boolean;
  /** Whether a movement is a swipe. Undefined while it is too short to tell, so that the next move decides. */
  readonly isSwipe: (movement: Movement) => boolean | undefined;
  /** Called with the horizontal distance of each move, and with undefined when the finger is lifted. */
  readonly onMove: (dx: number | undefined) => void;
  /** Called when the finger is lifted, with the time since it went down. Not called if the system cancels the touch. */
  readonly onRelease: (dx: number, elapsedMs: number) => void;
}

/** Follows horizontal swipes of one finger or pen over an element. Returns the function that stops it. */
export function followSwipes(element: HTMLElement, listener: SwipeListener): () => void {
  const gesture = Symbol("swipe");
  let start: { readonly id: number; readonly x: number; readonly y: number; readonly time: number } | undefined;
  let isSwiping = false;

  function handlePointerDown({
    pointerType,
    isPrimary,
    pointerId: id,
    clientX: x,
    clientY: y,
    timeStamp: time,
  }: PointerEvent) {
    if (!isPrimary) return endSwipe(); // a second finger
    start = pointerType !== "mouse" && listener.canStart(x) ? { id, x, y, time } : undefined;
  }
  function handlePointerMove({ pointerId, clientX, clientY }: PointerEvent) {
    if (!start || pointerId !== start.id) return;
    const dx = clientX - start.x;
    if (!isSwiping) {
      const isSwipe = listener.isSwipe({ dx, dy: clientY - start.y });
      if (isSwipe === undefined) return;
      isSwiping = isSwipe && claimTouch(gesture);
      if (!isSwiping) {
        start = undefined;
        return;
      }
      element.setPointerCapture(pointerId);
    }
    listener.onMove(dx);
  }
  function handlePointerUp({ pointerId, clientX, timeStamp, type }: PointerEvent) {
    if (!start || pointerId !== start.id) return;
    const { x, time } = start;
    const wasSwiping = isSwiping;
    endSwipe();
    if (wasSwiping && type === "pointerup") listener.onRelease(clientX - x, timeStamp - time);
  }
  function endSwipe() {
    start = undefined;
    if (isSwiping) listener.onMove(undefined);
    isSwiping = false;
    releaseTouch(gesture);
  }

  const ending = new AbortController();
  const options = { signal: ending.signal };
  element.addEventListener("pointerdown", handlePointerDown, options);
  element.addEventListener("pointermove", handlePointerMove, options);
  element.addEventListener("pointerup", handlePointerUp, options);
  element.addEventListener("pointercancel", handlePointerUp, options);
  return () => {
    ending.abort();
    endSwipe();
  };
}
