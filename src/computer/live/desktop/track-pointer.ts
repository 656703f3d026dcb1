import type { PointerEvent as ReactPointerEvent } from "react";
import { followPointer } from "@/lib/pointer/follow-pointer";
import type { Point } from "./geometry";

export interface PointerPosition {
  /** The distance from the press, in CSS pixels. */
  readonly distance: number;
  /** The offset from the press, in percent of the screen. */
  readonly delta: Point;
  /** The position relative to the screen's top-left corner, in percent of the screen. */
  readonly at: Point;
}

interface PointerTracker {
  /** Called at most once per animation frame. */
  onMove(position: PointerPosition): void;
  /**
   * Called once, at the end. `position` is undefined if the pointer never moved; `isReleased` is false if the pointer
   * was lost.
   */
  onEnd(position: PointerPosition | undefined, isReleased: boolean): void;
}

/**
 * Tracks the pointer after a press on the desktop. Tracking ends when the pointer is released or lost, such as when the
 * pressed element is removed. During tracking, an attribute on the screen keeps embedded pages from receiving the
 * pointer's events.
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
