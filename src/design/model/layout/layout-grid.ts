/* Layout grids and guides, which the editor draws over a board. They are never part of the board's CSS. */
import type { DesignArtboard, DesignGridBands, DesignLayoutGrid } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import type { Axis } from "../geometry";

/** The positions of vertical lines (`x`) and horizontal lines (`y`). */
export type Lines = Readonly<Record<Axis, readonly number[]>>;

export const DEFAULT_GRID_COLUMNS: DesignGridBands = { count: 12, gutter: 20, margin: 40 };
export const DEFAULT_GRID_ROWS: DesignGridBands = { count: 6, gutter: 20, margin: 0 };
export const DEFAULT_SQUARE_GRID = 8;
const MAX_GRID_LINES = 400;

export function gridBands(bands: DesignGridBands | undefined, length: number): { start: number; size: number }[] {
  if (!bands || bands.count < 1) return [];
  const { count, gutter, margin } = bands;
  const size = (length - 2 * margin - gutter * (count - 1)) / count;
  if (size <= 0) return [];
  return Array.from({ length: count }, (_, index) => ({ start: margin + index * (size + gutter), size }));
}

export function layoutGridLines(grid: DesignLayoutGrid | undefined, width: number, height: number): Lines {
  return { x: linesAlong(width, grid?.columns, grid?.square), y: linesAlong(height, grid?.rows, grid?.square) };
}

function linesAlong(length: number, bands: DesignGridBands | undefined, square = 0): number[] {
  const lines = gridBands(bands, length).flatMap(({ start, size }) => [start, start + size]);
  if (square < 2) return lines;
  for (let at = square; at < length && lines.length < MAX_GRID_LINES; at += square) lines.push(at);
  return lines;
}

/** Returns the lines to which a board's layers snap, in page coordinates. */
export function snapLinesOf(board: DesignArtboard, withGrids: boolean, withGuides: boolean): Lines {
  const grid = layoutGridLines(withGrids ? board.layoutGrid : undefined, board.width, board.height);
  const guides = withGuides ? board.guides : undefined;
  const toPageLines = (axis: Axis) => [...grid[axis], ...(guides?.[axis] ?? [])].map((line) => line + board[axis]);
  return { x: toPageLines("x"), y: toPageLines("y") };
}

/** Removes the guide at `removeIndex` and adds one at `add`. Returns undefined if no guide is left. */
export function editGuides(
  guides: Lines | undefined,
  axis: Axis,
  removeIndex: number | null,
  add: number | null,
): Lines | undefined {
  const kept = (guides?.[axis] ?? []).filter((_, index) => index !== removeIndex);
  const edited = [...new Set(add === null ? kept : [...kept, roundTo(add, 0)])].sort((a, b) => a - b);
  const next = { x: guides?.x ?? [], y: guides?.y ?? [], [axis]: edited };
  return next.x.length + next.y.length > 0 ? next : undefined;
}
