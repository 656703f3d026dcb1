import { claimTouch, isTouchClaimed, releaseTouch } from "../gestures";
import { isVerticalPull } from "./pull";

export interface PullListener {
  /** Called with the distance that the finger has moved down; 0 once it is lifted. */
  readonly onPull: (travel: number) => void;
  /** Called with the final distance when the finger is lifted. */
  readonly onRelease: (travel: number) => void;
}

/** Follows one finger that pulls a scrolling area down at its top. Returns the function that stops it. */
export function followPulls(area: HTMLElement, { onPull, onRelease }: PullListener): () => void {
  const gesture = Symbol("pull");
  let start: { readonly x: number; readonly y: number } | undefined;
  let travel = 0;

  function reportPull(next: number): void {
    if (next !== travel) onPull(next);
    travel = next;
  }
  function handleTouchStart({ touches: [finger, other] }: TouchEvent): void {
    start = finger && !other && area.scrollTop <= 0 ? { x: finger.clientX, y: finger.clientY } : undefined;
    if (!start) cancelPull();
  }
  function handleTouchMove(event: TouchEvent): void {
    const [finger] = event.touches;
    if (start && finger) updatePull(finger.clientX - start.x, finger.clientY - start.y);
    // Prevent the browser from scrolling too. It would treat a quick tap after the pull as the end of that scrolling.
    if (isTouchClaimed() && event.cancelable) event.preventDefault();
  }
  function updatePull(dx: number, dy: number): void {
    const isPull = travel > 0 ? dy > 0 : isVerticalPull(dx, dy);
    if (dy < 0 || area.scrollTop > 0 || (isPull && !claimTouch(gesture))) cancelPull();
    else reportPull(isPull ? dy : 0);
  }
  function handleTouchEnd(): void {
    const last = travel;
    cancelPull();
    if (last > 0) onRelease(last);
  }
  function cancelPull(): void {
    start = undefined;
    reportPull(0);
    releaseTouch(gesture);
  }

  const ending = new AbortController();
  const passive = { passive: true, signal: ending.signal };
  area.addEventListener("touchstart", handleTouchStart, passive);
  area.addEventListener("touchmove", handleTouchMove, { passive: false, signal: ending.signal });
  area.addEventListener("touchend", handleTouchEnd, passive);
  area.addEventListener("touchcancel", cancelPull, passive);
  return () => {
    ending.abort();
    cancelPull();
  };
}
