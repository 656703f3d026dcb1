import { clamp } from "@shared/values/clamp";
import type { Size } from "../../previews/use-element-size";
import type { PortalApp } from "../activity/portal-app";

/** The size and scale of the desktop. It is laid out in virtual pixels and scaled as a whole to fit the panel. */
export interface VirtualScreen extends Size {
  readonly scale: number;
}

/** Left, top, width and height, in percent of the screen. */
export interface WindowRect {
  readonly l: number;
  readonly t: number;
  readonly w: number;
  readonly h: number;
}

/** The user's changes to a default rectangle, in percent. `dw` and `dh` exist only after a resize. */
export interface WindowOffset {
  readonly dx: number;
  readonly dy: number;
  readonly dw?: number;
  readonly dh?: number;
}

/**
 * The values for fitting a window's height to its image: `aspect` is the image's height divided by its width, `extra`
 * is the height of the controls around it in virtual pixels.
 */
export interface WindowFit {
  readonly aspect: number;
  readonly extra: number;
}

export interface Point {
  readonly x: number;
  readonly y: number;
}

const PORTAL_SCREEN_WIDTH = 1280;
export const MENU_BAR_HEIGHT = 26;
export const FULL_RECT: WindowRect = { l: 0, t: 0, w: 100, h: 100 };

const MIN_SCREEN_HEIGHT = 480;
const MIN_WINDOW: Size = { width: 360, height: 220 };
const MIN_FITTED_PERCENT = 18;
const DOCK_CLEARANCE = 90;
/** At least this part of a dragged window, in percent of the screen, stays visible. */
const REACHABLE_PERCENT = 10;

const DEFAULT_WINDOW_RECTS: Readonly<Record<PortalApp, WindowRect>> = {
  browser: { l: 4, t: 7, w: 74, h: 62 },
  files: { l: 8, t: 12, w: 62, h: 52 },
  editor: { l: 20, t: 9, w: 72, h: 66 },
  terminal: { l: 13, t: 38, w: 62, h: 42 },
  apps: { l: 30, t: 22, w: 46, h: 44 },
  screen: { l: 9, t: 8, w: 78, h: 72 },
};

export function virtualScreen({ width, height }: Size): VirtualScreen {
  if (width === 0 || height === 0) return { width: PORTAL_SCREEN_WIDTH, height: 800, scale: 0.5 };
  const scale = Math.min(1, width / PORTAL_SCREEN_WIDTH);
  return {
    width: Math.max(PORTAL_SCREEN_WIDTH, Math.floor(width)),
    height: Math.max(MIN_SCREEN_HEIGHT, Math.round(height / scale)),
    scale,
  };
}

export function windowRect(app: PortalApp, screen: Size, offset?: WindowOffset, fit?: WindowFit): WindowRect {
  const { l, t, w, h } = DEFAULT_WINDOW_RECTS[app];
  const { dx = 0, dy = 0, dw = 0, dh } = offset ?? {};
  const smallest = smallestWindow(screen);
  const size = { w: Math.max(smallest.w, w + dw), h: dh === undefined ? h : Math.max(smallest.h, h + dh) };
  // Apply the limits again, because the offset may come from a screen of another size or from a damaged record.
  const rect = movedRect({ l, t, ...size }, { x: dx, y: dy }, screen);
  if (!fit || dh !== undefined) return rect;
  const wanted = heightPercent((rect.w / 100) * screen.width * fit.aspect + fit.extra, screen);
  const room = 100 - rect.t - heightPercent(DOCK_CLEARANCE, screen);
  return { ...rect, h: clamp(wanted, MIN_FITTED_PERCENT, Math.max(MIN_FITTED_PERCENT, room)) };
}

export function offsetOf(app: PortalApp, { l, t, w, h }: WindowRect): Required<WindowOffset> {
  const base = DEFAULT_WINDOW_RECTS[app];
  return { dx: l - base.l, dy: t - base.t, dw: w - base.w, dh: h - base.h };
}

/** Moves a rectangle within the limits of the screen. `delta` is in percent of the screen. */
export function movedRect(rect: WindowRect, delta: Point, screen: Size): WindowRect {
  return {
    ...rect,
    l: clamp(rect.l + delta.x, REACHABLE_PERCENT - rect.w, 100 - REACHABLE_PERCENT),
    t: clamp(rect.t + delta.y, heightPercent(MENU_BAR_HEIGHT, screen), 100 - REACHABLE_PERCENT),
  };
}

/**
 * Resizes a rectangle. Each coordinate of `direction` is -1 to move the left or top edge, 1 for the opposite one, and 0
 * for neither.
 */
export function resizedRect(rect: WindowRect, direction: Point, delta: Point, screen: Size): WindowRect {
  const { w: minWidth, h: minHeight } = smallestWindow(screen);
  const minTop = heightPercent(MENU_BAR_HEIGHT, screen);
  const [l, w] = resizedSpan(rect.l, rect.w, direction.x, delta.x, { start: 0, length: minWidth });
  const [t, h] = resizedSpan(rect.t, rect.h, direction.y, delta.y, { start: minTop, length: minHeight });
  return { l, t, w, h };
}

/** The offset from a window's centre to the minimised windows in the dock, in virtual pixels. */
export function offsetToDock({ l, t, w, h }: WindowRect, { width, height }: Size): { dx: number; dy: number } {
  return { dx: width / 2 + 190 - ((l + w / 2) / 100) * width, dy: height - 40 - ((t + h / 2) / 100) * height };
}

export function rectStyle({ l, t, w, h }: WindowRect) {
  return { left: `${l}%`, top: `${t}%`, width: `${w}%`, height: `${h}%` };
}

function resizedSpan(
  start: number,
  length: number,
  direction: number,
  delta: number,
  minimum: { readonly start: number; readonly length: number },
): [start: number, length: number] {
  if (direction === 0) return [start, length];
  if (direction > 0) return [start, Math.max(minimum.length, Math.min(length + delta, 100 - start))];
  const end = start + length;
  const movedStart = Math.max(minimum.start, Math.min(start + delta, end - minimum.length));
  return [movedStart, Math.max(minimum.length, end - movedStart)];
}

function smallestWindow(screen: Size): Pick<WindowRect, "w" | "h"> {
  return { w: (MIN_WINDOW.width / screen.width) * 100, h: heightPercent(MIN_WINDOW.height, screen) };
}

function heightPercent(pixels: number, screen: Size): number {
  return (pixels / screen.height) * 100;
}
