import { clamp } from "@shared/values/clamp";
import { z } from "zod";
import type { Rectangle } from "../host/app-window";

const DEFAULT_BOUNDS = { width: 1100, height: 780 };
export const MIN_BOUNDS = { width: 840, height: 620 };

/** Applies to resizes too. */
export const MOVE_DEBOUNCE_MS = 400;

/** The schema of `window-state.json`. `bounds` are those of the window when it is not maximised. */
const windowState = z.object({
  bounds: z.object({ x: z.int(), y: z.int(), width: z.int().positive(), height: z.int().positive() }),
  maximized: z.boolean().catch(false),
  /** The width when last maximised; it sets the default zoom of a window that opens maximised. */
  maximizedWidth: z.int().optional().catch(undefined),
  /** The page's last skin, so that the next window opens with its background colour. */
  skin: z.string().optional().catch(undefined),
});

export type WindowState = z.infer<typeof windowState>;

export function parseWindowState(text: string): WindowState | undefined {
  try {
    return windowState.safeParse(JSON.parse(text)).data;
  } catch {
    return undefined;
  }
}

/**
 * Fits the stored bounds onto the screen that they overlap most. Without stored bounds, or if their screen is gone,
 * centres the window on the first (primary) work area.
 */
export function resolveWindowState(bounds: Rectangle | undefined, workAreas: readonly Rectangle[]): Rectangle {
  const [main] = workAreas;
  if (!main) return bounds ?? { x: 0, y: 0, ...DEFAULT_BOUNDS };
  if (!bounds) return centreIn(DEFAULT_BOUNDS, main);
  const target = workAreas.reduce((best, area) =>
    overlapArea(bounds, area) > overlapArea(bounds, best) ? area : best,
  );
  const width = clamp(bounds.width, Math.min(MIN_BOUNDS.width, target.width), target.width);
  const height = clamp(bounds.height, Math.min(MIN_BOUNDS.height, target.height), target.height);
  if (overlapArea(bounds, target) === 0) return centreIn({ width, height }, target);
  return {
    x: clamp(bounds.x, target.x, target.x + target.width - width),
    y: clamp(bounds.y, target.y, target.y + target.height - height),
    width,
    height,
  };
}

/** The default zoom factor for a window of this width; large screens are zoomed in slightly. */
export function defaultZoom(width: number): number {
  if (width >= 2400) return 1.25;
  return width >= 1900 ? 1.12 : 1;
}

function centreIn(size: { width: number; height: number }, area: Rectangle): Rectangle {
  const width = Math.min(size.width, area.width);
  const height = Math.min(size.height, area.height);
  const x = area.x + Math.round((area.width - width) / 2);
  const y = area.y + Math.round((area.height - height) / 2);
  return { x, y, width, height };
}

function overlapArea(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return Math.max(0, width) * Math.max(0, height);
}
