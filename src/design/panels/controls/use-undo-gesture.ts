import { clamp } from "@shared/values/clamp";
import { type PointerEvent, useEffect, useRef, useState } from "react";
import { beginGesture, markUndoStep } from "../../model/document/commit-keys";

export interface UndoGesture {
  begin(): void;
  /** Call this before each commit. The first call of a gesture starts a new undo step, which later commits join. */
  beforeCommit(): void;
  end(): void;
}

/**
 * Groups the commits of one drag, or of one visit to an input, into a single undo step. Unmounting ends the gesture.
 */
export function useUndoGesture(): UndoGesture {
  const [gesture] = useState(createUndoGesture);
  useEffect(() => gesture.end, [gesture]);
  return gesture;
}

export interface DragHandlers<Start> {
  /** Called at the start of a drag. Returns the data for its moves, or undefined to prevent the drag. */
  onStart(event: PointerEvent<HTMLElement>, gesture: UndoGesture): Start | undefined;
  onMove(event: PointerEvent<HTMLElement>, gesture: UndoGesture, start: Start): void;
}

/** Returns the pointer props of an element that can be dragged with the primary button. A drag is one undo step. */
export function useControlDrag<Start>({ onStart, onMove }: DragHandlers<Start>) {
  const gesture = useUndoGesture();
  const start = useRef<Start>(undefined);
  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0) return;
      gesture.begin();
      start.current = onStart(event, gesture);
      if (start.current === undefined) gesture.end();
      else event.currentTarget.setPointerCapture(event.pointerId);
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      if (start.current !== undefined) onMove(event, gesture, start.current);
    },
    onLostPointerCapture() {
      start.current = undefined;
      gesture.end();
    },
  };
}

/**
 * Returns pointer props that report the pointer's position as fractions of the element's box, from the press until the
 * release.
 */
export function useDragInBox(onPoint: (x: number, y: number) => void) {
  function reportGesture({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>, gesture: UndoGesture): true {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    gesture.beforeCommit();
    onPoint(clamp((clientX - left) / width, 0, 1), clamp((clientY - top) / height, 0, 1));
    return true;
  }
  return useControlDrag({ onStart: reportGesture, onMove: reportGesture });
}

function createUndoGesture(): UndoGesture {
  let endGesture: (() => void) | undefined;
  let hasCommitted = false;
  return {
    begin() {
      endGesture?.();
      endGesture = beginGesture();
      hasCommitted = false;
    },
    beforeCommit() {
      if (!hasCommitted) markUndoStep(true);
      hasCommitted = true;
    },
    end: () => endGesture?.(),
  };
}
