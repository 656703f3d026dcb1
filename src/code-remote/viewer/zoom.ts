export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The scale and the offset of an image, relative to its position when it fits its frame. */
export interface Zoom extends Point {
  readonly scale: number;
}

export const NO_ZOOM: Zoom = { scale: 1, x: 0, y: 0 };

const MAX_SCALE = 6;

/**
 * Moves and scales an image with one or two fingers, so that the points under the fingers stay there. Points are
 * measured from the centre of the frame, whose corner is `corner`.
 */
export function zoomByPinch(zoom: Zoom, before: readonly Point[], after: readonly Point[], corner: Point): Zoom {
  const from = middle(before);
  const to = middle(after);
  const wanted = zoom.scale * (fingerDistance(after) / fingerDistance(before));
  const scale = Math.min(MAX_SCALE, Math.max(1, wanted));
  if (scale === 1) return NO_ZOOM;
  const growth = scale / zoom.scale;
  const movedAlong = (axis: "x" | "y") => {
    const limit = corner[axis] * (scale - 1);
    return Math.min(limit, Math.max(-limit, to[axis] - (from[axis] - zoom[axis]) * growth));
  };
  return { scale, x: movedAlong("x"), y: movedAlong("y") };
}

function middle(points: readonly Point[]): Point {
  const sum = points.reduce((total, { x, y }) => ({ x: total.x + x, y: total.y + y }), { x: 0, y: 0 });
  return { x: sum.x / points.length, y: sum.y / points.length };
}

/** The distance between two fingers; 1 for a single finger. */
function fingerDistance([first, second]: readonly Point[]): number {
  return first && second ? Math.max(1, Math.hypot(first.x - second.x, first.y - second.y)) : 1;
}
