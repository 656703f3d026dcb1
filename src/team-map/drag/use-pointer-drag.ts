import { type RefObject, useEffect, useRef } from "react";

/** The distance from the press, in pixels, at which it becomes a drag. */
const DRAG_THRESHOLD_PX = 5;

export interface PointerDrag {
  /** Captures the pointer once the press has become a drag. */
  readonly surface: HTMLElement;
  /** Called for every movement once the press has become a drag. */
  readonly onMove: (pointer: PointerEvent) => void;
  /** Called last, and always. Gets the pointer if a drag was released; undefined after a click or a cancelled drag. */
  readonly onEnd: (released: PointerEvent | undefined) => void;
}

export interface PointerDragControls {
  /** Follows the pointer of a press. Ignores presses of other buttons and further fingers, and any during a drag. */
  start(press: PointerEvent, drag: PointerDrag): void;
  cancel(): void;
}

/**
 * Drags with the mouse, a pen or a finger. Escape, losing the pointer and unmounting cancel a drag. The click that a
 * drag ends with is swallowed, so that it does not press the control where it began.
 */
export function usePointerDrag(): PointerDragControls {
  const running: RefObject<(() => void) | undefined> = useRef(undefined);
  useEffect(() => () => running.current?.(), []);
  return {
    start(press, drag) {
      if (running.current || press.button !== 0 || !press.isPrimary) return;
      const finishDrag = (released: PointerEvent | undefined) => {
        running.current = undefined;
        drag.onEnd(released);
      };
      running.current = followDrag(press, { ...drag, onEnd: finishDrag });
    },
    cancel: () => running.current?.(),
  };
}

/**
 * Returns the function that cancels the drag. The shared `followPointer` cannot be used here: it would end the drag
 * when the surface captures the pointer, because the pressed element then loses its own capture.
 */
function followDrag({ pointerId, clientX, clientY }: PointerEvent, { surface, onMove, onEnd }: PointerDrag) {
  const listening = new AbortController();
  let isDragging = false;

  const handleMove = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return;
    if (event.buttons === 0) return endDrag(undefined); // released outside the window
    if (!isDragging) {
      if (Math.hypot(event.clientX - clientX, event.clientY - clientY) < DRAG_THRESHOLD_PX) return;
      isDragging = true;
      surface.setPointerCapture(pointerId);
      suppressClickAfter(pointerId);
    }
    onMove(event);
  };
  const release = (event: PointerEvent) => {
    if (event.pointerId === pointerId) endDrag(isDragging ? event : undefined);
  };
  const handleLostPointer = (event: PointerEvent) => {
    // A finger is captured by the pressed element until the surface takes it over.
    const isOurs = event.type === "pointercancel" || event.target === surface;
    if (event.pointerId === pointerId && isOurs) endDrag(undefined);
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    endDrag(undefined);
  };
  function endDrag(released: PointerEvent | undefined) {
    if (listening.signal.aborted) return;
    listening.abort();
    if (surface.hasPointerCapture(pointerId)) surface.releasePointerCapture(pointerId);
    onEnd(released);
  }

  const options = { signal: listening.signal, capture: true };
  window.addEventListener("pointermove", handleMove, options);
  window.addEventListener("pointerup", release, options);
  window.addEventListener("pointercancel", handleLostPointer, options);
  window.addEventListener("lostpointercapture", handleLostPointer, options);
  window.addEventListener("keydown", handleKey, options);
  return () => endDrag(undefined);
}

/** Keeps the click that follows the pointer's release from the page, also if the drag was cancelled before it. */
function suppressClickAfter(pointerId: number): void {
  const listening = new AbortController();
  const options = { signal: listening.signal, capture: true };
  const stopAfterClick = (event: PointerEvent) => {
    if (event.pointerId === pointerId) setTimeout(() => listening.abort());
  };
  const suppressClick = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("click", suppressClick, options);
  window.addEventListener("pointerup", stopAfterClick, options);
  window.addEventListener("pointercancel", stopAfterClick, options);
  window.addEventListener("pointerdown", () => listening.abort(), options);
}
