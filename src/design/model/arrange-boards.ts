import { nextArtboardPosition } from "@shared/design/manifest";
import type { DesignArtboard, DesignManifest } from "@shared/design/types";
import { boundsOfBoxes, type Point } from "./geometry";
import { fitBoardLimits, withoutBoards } from "./pages";

const TIDY_COLUMNS = { phone: 8, tablet: 5, desktop: 3 } as const;
type WidthClass = keyof typeof TIDY_COLUMNS;

/** The minimum height of a row of boards, in pixels. Boards whose top edges are closer together count as one row. */
const MIN_ROW_BAND = 120;

/**
 * Returns new positions by board id: in rows in reading order, with separate rows for phone, tablet and desktop boards.
 */
export function tidyArtboards(boards: readonly DesignArtboard[], gap = 80): Map<string, Point> {
  const positions = new Map<string, Point>();
  const origin = boundsOfBoxes(boards);
  if (!origin) return positions;

  const band = Math.max(MIN_ROW_BAND, Math.min(...boards.map(({ height }) => height)) / 2);
  const rowOf = (board: DesignArtboard) => Math.round((board.y - origin.y) / band);
  const sorted = boards.toSorted((one, other) => rowOf(one) - rowOf(other) || one.x - other.x);

  let y = origin.y;
  for (const row of rowsByWidthClass(sorted)) {
    let x = origin.x;
    for (const board of row) {
      positions.set(board.id, { x: Math.round(x), y: Math.round(y) });
      x += board.width + gap;
    }
    y += Math.max(...row.map(({ height }) => height)) + 1.5 * gap;
  }
  return positions;
}

function rowsByWidthClass(boards: readonly DesignArtboard[]): DesignArtboard[][] {
  return [...new Set(boards.map(widthClass))].flatMap((kind) => {
    const group = boards.filter((board) => widthClass(board) === kind);
    const columns = TIDY_COLUMNS[kind];
    const length = Math.ceil(group.length / columns);
    return Array.from({ length }, (_, row) => group.slice(row * columns, (row + 1) * columns));
  });
}

function widthClass({ width }: DesignArtboard): WidthClass {
  if (width <= 500) return "phone";
  return width <= 1000 ? "tablet" : "desktop";
}

/** Moves boards to another page, to the right of its boards. Their arrangement stays the same. */
export function moveArtboardsToPage(manifest: DesignManifest, ids: readonly string[], pageId: string): DesignManifest {
  const target = manifest.pages.find(({ id }) => id === pageId);
  const moving = manifest.pages
    .flatMap((page) => (page === target ? [] : page.artboards))
    .filter(({ id }) => ids.includes(id));
  const bounds = boundsOfBoxes(moving);
  if (!target || !bounds) return manifest;

  const corner = nextArtboardPosition(target);
  const moved = moving.map((board) =>
    fitBoardLimits({ ...board, x: board.x - bounds.x + corner.x, y: board.y - bounds.y + corner.y }),
  );
  const pages = manifest.pages.map((page) =>
    page === target ? { ...page, artboards: [...page.artboards, ...moved] } : withoutBoards(page, ids),
  );
  return { ...manifest, pages };
}
