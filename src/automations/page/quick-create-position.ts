import type { Size } from "@/lib/overlays/placement";

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The distance to the pointer and to the window's edges, in pixels. */
const MARGIN = 12;

/** The position below and to the right of a point, or on the other side where there is no space. */
export function quickCreatePosition(
  { x, y }: Point,
  dialog: Size,
  window: Size,
): { readonly left: number; readonly top: number } {
  return {
    left: positionBesidePoint(x, dialog.width, window.width),
    top: positionBesidePoint(y, dialog.height, window.height),
  };
}

function positionBesidePoint(point: number, size: number, windowSize: number): number {
  const after = point + MARGIN;
  const start = after + size > windowSize - MARGIN ? point - size - MARGIN : after;
  return Math.max(MARGIN, Math.min(start, windowSize - size - MARGIN));
}
