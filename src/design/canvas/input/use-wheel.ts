import { clamp } from "@shared/values/clamp";
import { type RefObject, useEffect } from "react";
import { wheelUnitPx } from "@/lib/pointer/wheel-unit";
import { type Box, vectorBetween } from "../../model/geometry";
import { type CanvasViewport, zoomAbout } from "../../model/viewport";
import { type Canvas, useCanvasState } from "../canvas-state";
import { clientBoxOf } from "../measure";

const ZOOM_PER_PX = 0.01;
/**
 * The maximum change of the zoom per wheel event. A trackpad pinch reports a few pixels per event, but a step of a
 * mouse wheel about a hundred.
 */
const MAX_ZOOM_PER_EVENT = 1.25;

/** Pans with the wheel, and zooms with Ctrl or Cmd. Browsers report a trackpad pinch as a wheel event with Ctrl. */
export function useWheel(canvas: Canvas, ref: RefObject<HTMLElement | null>): void {
  const size = useCanvasState(canvas, (state) => state.size);
  useEffect(() => {
    const element = ref.current;
    if (!element) return;
    // Measure once per size, so that wheel events cause no layout.
    const surface = { ...clientBoxOf(element), ...size };
    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      canvas.viewport.set((view) => viewportAfterWheel(view, event, surface));
      // Clear the hovered layer: a pan moves it away from the pointer, but the browser reports no pointer move.
      if (!isZoomEvent(event)) canvas.state.set({ hover: null });
    };
    const listeners = new AbortController();
    const options = { passive: false, signal: listeners.signal };
    element.addEventListener("wheel", onWheel, options);
    window.addEventListener("wheel", preventBrowserZoom, options);
    return () => listeners.abort();
  }, [canvas, ref, size]);
}

/** Prevents a pinch over a panel from zooming the whole app. */
function preventBrowserZoom(event: WheelEvent): void {
  if (isZoomEvent(event)) event.preventDefault();
}

function isZoomEvent({ ctrlKey, metaKey }: WheelEvent): boolean {
  return ctrlKey || metaKey;
}

function viewportAfterWheel(view: CanvasViewport, event: WheelEvent, surface: Box): CanvasViewport {
  const unit = wheelUnitPx(event, surface.height);
  const [dx, dy] = [event.deltaX * unit, event.deltaY * unit];
  if (isZoomEvent(event)) {
    const { x, y } = vectorBetween(surface, { x: event.clientX, y: event.clientY });
    const factor = clamp(Math.exp(-ZOOM_PER_PX * dy), 1 / MAX_ZOOM_PER_EVENT, MAX_ZOOM_PER_EVENT);
    return zoomAbout(view, factor, x, y);
  }
  if (event.shiftKey && dx === 0) return { ...view, x: view.x - dy };
  return { ...view, x: view.x - dx, y: view.y - dy };
}
