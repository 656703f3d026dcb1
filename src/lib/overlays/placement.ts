/**
 * Positions floating panels, in viewport pixels. A panel goes on the preferred side of its anchor, or on the opposite
 * side if that fits better. It stays inside the window, even if it must cover the anchor.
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

/** Alignment with the anchor along the chosen side. */
export type Align = "start" | "center" | "end";

export interface Beside {
  readonly side: Side;
  readonly align: Align;
  readonly gap: number;
}

/** The minimum gap between a floating panel and the window's edge. */
const WINDOW_MARGIN = 8;

export function placeBeside(anchor: Box, size: Size, window: Size, { side, align, gap }: Beside): Box & { side: Side } {
  const across = { start: anchor.left, length: anchor.width, size: size.width, window: window.width };
  const down = { start: anchor.top, length: anchor.height, size: size.height, window: window.height };
  if (side === "top" || side === "bottom") {
    const after = shouldPlaceAfterAnchor(down, gap, side === "bottom");
    return {
      ...size,
      left: alignWithAnchor(across, align),
      top: positionBeside(down, gap, after),
      side: after ? "bottom" : "top",
    };
  }
  const after = shouldPlaceAfterAnchor(across, gap, side === "right");
  return {
    ...size,
    left: positionBeside(across, gap, after),
    top: alignWithAnchor(down, align),
    side: after ? "right" : "left",
  };
}

/** One axis: the anchor's start and length, the panel's size and the window's size. */
interface Axis {
  readonly start: number;
  readonly length: number;
  readonly size: number;
  readonly window: number;
}

function shouldPlaceAfterAnchor({ start, length, size, window }: Axis, gap: number, wanted: boolean): boolean {
  const before = start - gap - WINDOW_MARGIN;
  const after = window - start - length - gap - WINDOW_MARGIN;
  if (wanted) return after >= size || after >= before;
  return before < size && after > before;
}

function positionBeside(axis: Axis, gap: number, after: boolean): number {
  return clampToWindow(after ? axis.start + axis.length + gap : axis.start - gap - axis.size, axis);
}

function alignWithAnchor(axis: Axis, align: Align): number {
  const spare = axis.length - axis.size;
  return clampToWindow(axis.start + (align === "start" ? 0 : align === "end" ? spare : spare / 2), axis);
}

function clampToWindow(start: number, { size, window }: Axis): number {
  return Math.round(Math.max(WINDOW_MARGIN, Math.min(start, window - size - WINDOW_MARGIN)));
}
