import type { DesignArtboard } from "@shared/design/types";
import { boxesMeet, growBox, type Size } from "./geometry";
import { type CanvasViewport, toPageBox } from "./viewport";

/** The margin around the canvas within which boards are rendered, as a fraction of the canvas's longer side. */
const CULL_MARGIN_FACTOR = 0.5;

/**
 * Returns the boards to render, in page order. Boards that were already rendered have twice the margin, so that they do
 * not flicker at the edge.
 */
export function visibleBoards(
  boards: readonly DesignArtboard[],
  viewport: CanvasViewport,
  canvas: Size,
  forced: readonly string[],
  before: readonly DesignArtboard[],
): DesignArtboard[] {
  if (canvas.width <= 0 || canvas.height <= 0) return boards.filter(({ id }) => forced.includes(id));
  const margin = Math.max(canvas.width, canvas.height) * CULL_MARGIN_FACTOR;
  const near = toPageBox(growBox({ x: 0, y: 0, ...canvas }, margin), viewport);
  const far = growBox(near, margin / viewport.zoom);
  const wasRendered = new Set(before.map(({ id }) => id));
  return boards.filter(
    (board) => forced.includes(board.id) || boxesMeet(board, wasRendered.has(board.id) ? far : near),
  );
}
