import type { PointerEvent as ReactPointerEvent } from "react";
import { followPointer } from "@/lib/pointer/follow-pointer";
import type { Point } from "./geometry";

export interface PointerPosition {
  /** From the press, in pixels of the app's window. */
  readonly distance: number;
  /** From the press, in percent of the screen. */
  readonly delta: Point;
  /** From the screen's top-left corner, in percent of the screen. */
  readonly at: Point;
}

interface PointerTracker {
  /** Called at most once per animation frame. */
  onMove(position: PointerPosition): void;
  /** Called once. Has no position if the pointer never moved; `isReleased` is false if the pointer was lost. */
  onEnd(position: PointerPosition | undefined, isReleased: boolean): void;
}

/**
 * Follows the pointer of a press on the desktop. Tracking ends when the pointer is released or lost, which includes the
 * removal of the pressed element. Meanwhile the screen is marked, so that embedded pages cannot take the pointer.
 */
export function trackPointer(press: ReactPointerEvent<HTMLElement>, tracker: PointerTracker): void {
  const { pointerId, clientX, clientY, currentTarget: handle } = press;
  const screen = handle.closest<HTMLElement>("[data-portal-screen]");
  if (!screen || press.button !== 0 || screen.hasAttribute("data-dragging")) return;
  press.preventDefault();
  const bounds = screen.getBoundingClientRect();
  const percent = (x: number, y: number) => ({ x: (x / bounds.width) * 100, y: (y / bounds.height) * 100 });
  let position: PointerPosition | undefined;
  let frame: number | undefined;

  followPointer(pointerId, {
    onMove(event) {
      const [x, y] = [event.clientX - clientX, event.clientY - clientY];
      if (!position && x === 0 && y === 0) return;
      const at = percent(event.clientX - bounds.left, event.clientY - bounds.top);
      position = { distance: Math.hypot(x, y), delta: percent(x, y), at };
      frame ??= requestAnimationFrame(() => {
        frame = undefined;
        if (position) tracker.onMove(position);
      });
    },
    onEnd(released) {
      if (frame !== undefined) cancelAnimationFrame(frame);
      screen.removeAttribute("data-dragging");
      tracker.onEnd(position, released !== undefined);
    },
  });
  screen.setAttribute("data-dragging", "");
  handle.setPointerCapture(pointerId);
}
