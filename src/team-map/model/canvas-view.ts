import type { Point } from "./arrangement";
import type { Size, TeamTile } from "./tiles";

/** What the canvas shows: the offset of the world's origin, in pixels of the canvas, and the zoom. */
export interface CanvasView extends Point {
  /** 1 for 100 %. */
  readonly scale: number;
}

export const INITIAL_VIEW: CanvasView = { x: 40, y: 40, scale: 1 };

const MIN_SCALE = 0.3;
const MAX_SCALE = 1.5;
const FIT_MARGIN = 40;
const START_MARGIN = 16;

/** A view that shows all tiles in the middle of a canvas, without enlarging them. */
export function fitViewToTiles(tiles: readonly TeamTile[], { width, height }: Size): CanvasView {
  if (tiles.length === 0) return { x: 0, y: 0, scale: 1 };
  const left = Math.min(...tiles.map(({ x }) => x));
  const top = Math.min(...tiles.map(({ y }) => y));
  const boxWidth = Math.max(...tiles.map((tile) => tile.x + tile.width)) - left;
  const boxHeight = Math.max(...tiles.map((tile) => tile.y + tile.height)) - top;
  const fitting = Math.min(1, (width - 2 * FIT_MARGIN) / boxWidth, (height - 2 * FIT_MARGIN) / boxHeight);
  const scale = Math.max(MIN_SCALE, fitting);
  return { x: (width - boxWidth * scale) / 2 - left * scale, y: (height - boxHeight * scale) / 2 - top * scale, scale };
}

/** A view that shows the first tile at full size, at the top left. */
export function viewOfFirstTile([first]: readonly TeamTile[]): CanvasView {
  if (!first) return INITIAL_VIEW;
  return { x: START_MARGIN - first.x, y: START_MARGIN - first.y, scale: 1 };
}

/** Zooms within the limits. What is shown at the given point stays there. */
export function zoomViewAt(view: CanvasView, scale: number, { x, y }: Point): CanvasView {
  const allowed = Math.min(MAX_SCALE, Math.max(MIN_SCALE, scale));
  const ratio = allowed / view.scale;
  return { x: x - (x - view.x) * ratio, y: y - (y - view.y) * ratio, scale: allowed };
}
