import { type Axis, type Box, DIMENSION_OF, type Size } from "./geometry";

export const RESIZE_HANDLES = ["nw", "n", "ne", "e", "se", "s", "sw", "w"] as const;
export type ResizeHandle = (typeof RESIZE_HANDLES)[number];

interface ResizeOptions {
  readonly keepRatio?: boolean;
  readonly fromCenter?: boolean;
}

/** Returns -1 if the handle moves the start of the axis, 1 if it moves its end, and 0 if it moves neither. */
export function draggedSide(handle: ResizeHandle, axis: Axis): -1 | 0 | 1 {
  if (handle.includes(axis === "x" ? "w" : "n")) return -1;
  return handle.includes(axis === "x" ? "e" : "s") ? 1 : 0;
}

export function resizeByHandle(
  rect: Box,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  { keepRatio = false, fromCenter = false }: ResizeOptions = {},
): Box {
  const factor = fromCenter ? 2 : 1;
  const dragged = {
    width: Math.max(1, rect.width + draggedSide(handle, "x") * dx * factor),
    height: Math.max(1, rect.height + draggedSide(handle, "y") * dy * factor),
  };
  const size = keepRatio && rect.width > 0 && rect.height > 0 ? scaleEvenly(rect, dragged, handle) : dragged;
  const resizedStart = (axis: Axis) => {
    const growth = size[DIMENSION_OF[axis]] - rect[DIMENSION_OF[axis]];
    const side = fromCenter ? 0 : draggedSide(handle, axis);
    return rect[axis] - (growth * (1 - side)) / 2;
  };
  return { x: resizedStart("x"), y: resizedStart("y"), ...size };
}

function scaleEvenly(rect: Size, dragged: Size, handle: ResizeHandle): Size {
  const scaleX = dragged.width / rect.width;
  const scaleY = dragged.height / rect.height;
  const followsWidth = draggedSide(handle, "x") !== 0 && Math.abs(scaleX - 1) >= Math.abs(scaleY - 1);
  const scale = followsWidth ? scaleX : scaleY;
  return { width: Math.max(1, rect.width * scale), height: Math.max(1, rect.height * scale) };
}
