import { type MouseEvent, type PointerEvent, useEffect, useRef } from "react";
import { ignoreNextTouchEnd } from "@/lib/pointer/ignore-next-touch-end";

const LONG_PRESS_MS = 450;

/** Moving further than this is a drag and cancels the long press. */
const LONG_PRESS_SLOP_PX = 10;

/**
 * Calls back on a touch or pen long press, or on a right click. Spread `handlers` on the element. Its click handler
 * must return early if `consumedClick()` is true, because that click only ended a long press.
 */
export function useLongPress(callback: () => void, holdMs: number = LONG_PRESS_MS) {
  const press = useRef<{ readonly x: number; readonly y: number; readonly timer: ReturnType<typeof setTimeout> }>(null);
  const isConsumed = useRef(false);

  function cancelPress() {
    if (press.current) clearTimeout(press.current.timer);
    press.current = null;
  }
  useEffect(() => () => clearTimeout(press.current?.timer), []);

  return {
    consumedClick(): boolean {
      const wasConsumed = isConsumed.current;
      isConsumed.current = false;
      return wasConsumed;
    },
    handlers: {
      onPointerDown({ pointerType, clientX, clientY }: PointerEvent) {
        cancelPress();
        isConsumed.current = false;
        if (pointerType === "mouse") return;
        const timer = setTimeout(() => {
          press.current = null;
          isConsumed.current = true;
          ignoreNextTouchEnd();
          callback();
        }, holdMs);
        press.current = { x: clientX, y: clientY, timer };
      },
      onPointerMove({ clientX, clientY }: PointerEvent) {
        const start = press.current;
        if (start && Math.hypot(clientX - start.x, clientY - start.y) > LONG_PRESS_SLOP_PX) cancelPress();
      },
      onPointerUp: cancelPress,
      onPointerCancel: cancelPress,
      onPointerLeave: cancelPress,
      onContextMenu(event: MouseEvent) {
        event.preventDefault();
        cancelPress();
        if (!isConsumed.current) callback();
      },
    },
  };
}
