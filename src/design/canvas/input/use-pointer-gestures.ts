import { type RefObject, useEffect } from "react";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { beginGesture } from "../../model/document/commit-keys";
import { toPagePoint } from "../../model/viewport";
import { type Canvas, type CanvasState, isPanMode } from "../canvas-state";
import type { Gesture, Pointer, Press } from "../gestures/gesture";
import { GESTURES } from "../gestures/gesture-list";
import { pickAt } from "../gestures/select";
import { targetAt, targetAtPoint, toSurfacePoint } from "../measure";
import { isBesideDrawing } from "../vector/drawing-hit";

const PRIMARY_BUTTON = 0;
const MIDDLE_BUTTON = 1;

/** Starts a gesture for each press on the canvas, and updates the hovered layer between gestures. */
export function usePointerGestures(canvas: Canvas, ref: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = ref.current;
    if (!element) return;
    const listeners = new AbortController();
    const options = { signal: listeners.signal };

    const onPointerDown = (event: PointerEvent) => {
      const press = createPress(canvas, event);
      if (!press || canvas.state.get().gesture) return;
      // Move the focus before the selection changes, so that a field in a panel commits its text to the previously
      // selected layer. The middle button only pans, so the user can go on typing in the edited text.
      if (!press.isMiddleButton || !canvas.editor.get().editing) element.focus({ preventScroll: true });
      for (const start of GESTURES) {
        const gesture = start(canvas, press);
        if (gesture) return runGesture(canvas, element, event.pointerId, press, gesture, listeners.signal);
      }
    };
    element.addEventListener("pointerdown", onPointerDown, options);
    element.addEventListener("mousedown", preventNativePress, options);
    // On Linux, releasing the middle button pastes the last selected text into the text that is being edited.
    element.addEventListener(
      "mouseup",
      (event) => event.button === MIDDLE_BUTTON && preventNativePress(event),
      options,
    );
    element.addEventListener("pointermove", (event) => updateHover(canvas, event), options);
    element.addEventListener("pointerleave", () => canvas.state.set({ hover: null }), options);
    // Also update the hover on dragover, because browsers fire no pointermove while the user drags files.
    element.addEventListener("dragover", (event) => updateHover(canvas, event), options);
    return () => listeners.abort();
  }, [canvas, ref]);
}

/**
 * Prevents the browser's own actions: a press on a layer that is a button would move the focus, and the middle button
 * would scroll or paste.
 */
function preventNativePress(event: MouseEvent): void {
  if (!isInTextEditor(event)) event.preventDefault();
}

function isInTextEditor({ target }: Event): boolean {
  return target instanceof HTMLElement && target.isContentEditable;
}

function createPress(canvas: Canvas, event: PointerEvent): Press | null {
  const isMiddleButton = event.button === MIDDLE_BUTTON;
  if (event.button !== PRIMARY_BUTTON && !isMiddleButton) return null;
  if (!(event.target instanceof Element) || isInTextEditor(event)) return null;
  const pointer = createPointer(canvas, event);
  const target = targetAtPoint(pointer.client, canvas.editor.get().tool !== "select");
  return { ...pointer, isMiddleButton, element: event.target, target };
}

function createPointer(canvas: Canvas, event: PointerEvent): Pointer {
  const client = { x: event.clientX, y: event.clientY };
  const page = toPagePoint(toSurfacePoint(client), canvas.viewport.get());
  return { client, page, shift: event.shiftKey, alt: event.altKey, command: event.ctrlKey || event.metaKey };
}

/** Passes one pointer's events to a gesture until the pointer is released or the canvas is unmounted. */
function runGesture(
  canvas: Canvas,
  element: HTMLElement,
  pointerId: number,
  press: Press,
  gesture: Gesture,
  unmounted: AbortSignal,
): void {
  const released = new AbortController();
  const options = { signal: released.signal };
  const endUndoStep = beginGesture();
  const { cursor } = gesture;
  let pointer: Pointer = press;
  let frame: number | null = null;

  function applyMove(): void {
    frame = null;
    canvas.state.set({ gesture: { cursor, ...gesture.move?.(pointer) } });
  }

  function onMove(event: PointerEvent): void {
    if (event.pointerId !== pointerId) return;
    pointer = createPointer(canvas, event);
    frame ??= requestAnimationFrame(applyMove);
  }

  function onRelease(event: PointerEvent): void {
    if (event.pointerId !== pointerId) return;
    try {
      if (frame !== null) gesture.move?.(pointer);
      gesture.end?.({ ...pointer, isCancelled: event.type !== "pointerup" });
    } finally {
      stopGesture();
    }
  }

  function stopGesture(): void {
    if (frame !== null) cancelAnimationFrame(frame);
    released.abort();
    canvas.state.set({ gesture: null });
    endUndoStep();
  }

  element.setPointerCapture(pointerId);
  element.addEventListener("pointermove", onMove, options);
  for (const type of ["pointerup", "pointercancel", "lostpointercapture"] as const) {
    element.addEventListener(type, onRelease, options);
  }
  unmounted.addEventListener("abort", stopGesture, options);
  canvas.state.set({ gesture: { cursor }, hover: null });
}

function updateHover(canvas: Canvas, event: MouseEvent): void {
  const { gesture, hover: previous } = canvas.state.get();
  const isPicking = !canvas.editor.get().editing && !gesture && !isPanMode(canvas);
  const hover = isPicking ? hoverAt(canvas, event) : null;
  canvas.state.set({ hover: isShallowEqual(hover, previous) ? previous : hover, isAltHeld: event.altKey });
}

function hoverAt(canvas: Canvas, event: MouseEvent): CanvasState["hover"] {
  const client = { x: event.clientX, y: event.clientY };
  if (canvas.editor.get().tool !== "select" || event.type === "dragover") {
    // Return no layer, because drawing and dropping only need the board to render its layers instead of a picture.
    const target = targetAtPoint(client);
    return target && { board: target.board, node: null };
  }
  if (!(event.target instanceof Element)) return null;
  const target = isBesideDrawing(event.target, client) ? targetAtPoint(client) : targetAt(event.target);
  const isDirect = !event.ctrlKey && !event.metaKey;
  return target && { board: target.board, node: pickAt(canvas, target, isDirect)?.id ?? null };
}
