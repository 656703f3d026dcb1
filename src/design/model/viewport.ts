/*
 * The canvas viewport. There are three coordinate systems: "client" is the window, "surface" is relative to the canvas
 * element, and "page" is the pixels of the design, in which boards are placed. surface = page × zoom + (x, y).
 */

import { clamp } from "@shared/values/clamp";
import { type Box, boundsOfBoxes, type Point } from "./geometry";
import { createStore, type Store } from "./store";

export interface CanvasViewport {
  /** The position of the page's origin on the surface. */
  readonly x: number;
  readonly y: number;
  readonly zoom: number;
}

export interface ViewportStore extends Store<CanvasViewport> {
  set(next: CanvasViewport | ((current: CanvasViewport) => CanvasViewport)): void;
}

const MIN_ZOOM = 0.02;
const MAX_ZOOM = 16;
export const FIT_MARGIN = 80;

export function createViewportStore(initial: CanvasViewport = { x: 0, y: 0, zoom: 1 }): ViewportStore {
  const store = createStore(initial);
  return { ...store, set: (next) => store.set(typeof next === "function" ? next(store.get()) : next) };
}

/** Calls the listener when the zoom changes, but not when the view is only moved. */
export function subscribeToZoom(viewport: ViewportStore, listener: () => void): () => void {
  let { zoom } = viewport.get();
  return viewport.subscribe(() => {
    const before = zoom;
    zoom = viewport.get().zoom;
    if (zoom !== before) listener();
  });
}

function clampZoom(zoom: number): number {
  return clamp(zoom, MIN_ZOOM, MAX_ZOOM);
}

/** Changes the zoom while the page point at the surface position (px, py) stays there. */
export function zoomAbout(viewport: CanvasViewport, factor: number, px: number, py: number): CanvasViewport {
  const zoom = clampZoom(viewport.zoom * factor);
  if (zoom === viewport.zoom) return viewport;
  const ratio = zoom / viewport.zoom;
  return { x: px - (px - viewport.x) * ratio, y: py - (py - viewport.y) * ratio, zoom };
}

/** Returns the viewport that centres page boxes in a canvas of this size. The zoom is at most 1. */
export function fitToView(
  boxes: readonly Box[],
  width: number,
  height: number,
  margin: number = FIT_MARGIN,
): CanvasViewport {
  const bounds = boundsOfBoxes(boxes);
  if (!bounds || width <= 0 || height <= 0) return { x: width / 2, y: height / 2, zoom: 1 };
  const scaleToFit = (room: number, size: number) => (room - 2 * margin) / Math.max(1, size);
  const zoom = clampZoom(Math.min(1, scaleToFit(width, bounds.width), scaleToFit(height, bounds.height)));
  return {
    x: (width - bounds.width * zoom) / 2 - bounds.x * zoom,
    y: (height - bounds.height * zoom) / 2 - bounds.y * zoom,
    zoom,
  };
}

/** Converts a point from page to surface coordinates. */
export function toScreenPoint(point: Point, { x, y, zoom }: CanvasViewport): Point {
  return { x: point.x * zoom + x, y: point.y * zoom + y };
}

export function toScreenBox(box: Box, viewport: CanvasViewport): Box {
  return { ...toScreenPoint(box, viewport), width: box.width * viewport.zoom, height: box.height * viewport.zoom };
}

/** Converts a point from surface to page coordinates. */
export function toPagePoint(point: Point, { x, y, zoom }: CanvasViewport): Point {
  return { x: (point.x - x) / zoom, y: (point.y - y) / zoom };
}

export function toPageBox(box: Box, viewport: CanvasViewport): Box {
  return { ...toPagePoint(box, viewport), width: box.width / viewport.zoom, height: box.height / viewport.zoom };
}
