/**
 * Where something that floats is put, in pixels of the window. It stands beside its anchor: on the wanted side, or on
 * the opposite one where only that has room. It never leaves the window; where neither side has room, it rather covers
 * its anchor.
 */

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Box extends Size {
  readonly left: number;
  readonly top: number;
}

export type Side = "top" | "right" | "bottom" | "left";

/** Along its side: level with the anchor's start or end, or centred on it. */
export type Align = "start" | "center" | "end";

export interface Beside {
  readonly side: Side;
  readonly align: Align;
  readonly gap: number;
}

/** What stays free between a floating thing and the window's edge. */
export const WINDOW_MARGIN = 8;

export function placeBeside(anchor: Box, size: Size, window: Size, { side, align, gap }: Beside): Box & { side: Side } {
  const across = { start: anchor.left, length: anchor.width, size: size.width, window: window.width };
  const down = { start: anchor.top, length: anchor.height, size: size.height, window: window.height };
  if (side === "top" || side === "bottom") {
    const after = standsAfter(down, gap, side === "bottom");
    return {
      ...size,
      left: alignWith(across, align),
      top: standAt(down, gap, after),
      side: after ? "bottom" : "top",
    };
  }
  const after = standsAfter(across, gap, side === "right");
  return { ...size, left: standAt(across, gap, after), top: alignWith(down, align), side: after ? "right" : "left" };
}

/** One direction of the window: where the anchor begins, how long it is, and how much the floating thing needs. */
interface Axis {
  readonly start: number;
  readonly length: number;
  readonly size: number;
  readonly window: number;
}

function standsAfter({ start, length, size, window }: Axis, gap: number, wanted: boolean): boolean {
  const before = start - gap - WINDOW_MARGIN;
  const after = window - start - length - gap - WINDOW_MARGIN;
  if (wanted) return after >= size || after >= before;
  return before < size && after > before;
}

function standAt(axis: Axis, gap: number, after: boolean): number {
  return keepInside(after ? axis.start + axis.length + gap : axis.start - gap - axis.size, axis);
}

function alignWith(axis: Axis, align: Align): number {
  const spare = axis.length - axis.size;
  return keepInside(axis.start + (align === "start" ? 0 : align === "end" ? spare : spare / 2), axis);
}

function keepInside(start: number, { size, window }: Axis): number {
  return Math.round(Math.max(WINDOW_MARGIN, Math.min(start, window - size - WINDOW_MARGIN)));
}
