import { MAX_POSITION, MAX_SIDE } from "@shared/design/limits";
import type { DesignArtboard, DesignManifest, DesignPage } from "@shared/design/types";
import { clamp } from "@shared/values/clamp";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { moveItem } from "./move-item";

/* Pure operations on the manifest. Each returns the same manifest if nothing changes. */

export function pageOfBoard({ pages }: DesignManifest, boardId: string): DesignPage | undefined {
  return pages.find(({ artboards }) => artboards.some(({ id }) => id === boardId));
}

export function updatePage(
  manifest: DesignManifest,
  pageId: string | undefined,
  update: (page: DesignPage) => DesignPage,
): DesignManifest {
  const pages = manifest.pages.map((page) => (page.id === pageId ? update(page) : page));
  return isShallowEqual(pages, manifest.pages) ? manifest : { ...manifest, pages };
}

export type BoardFields = Partial<Omit<DesignArtboard, "id">>;

export function patchBoard(manifest: DesignManifest, boardId: string, fields: BoardFields): DesignManifest {
  return updatePage(manifest, pageOfBoard(manifest, boardId)?.id, (page) => {
    const artboards = page.artboards.map((board) => {
      const patched = board.id === boardId ? fitBoardLimits({ ...board, ...fields }) : board;
      return isShallowEqual(patched, board) ? board : patched;
    });
    return isShallowEqual(artboards, page.artboards) ? page : { ...page, artboards };
  });
}

/** Limits a board's position and size to the format's bounds, so that they are the same after reopening the design. */
export function fitBoardLimits(board: DesignArtboard): DesignArtboard {
  const clampSide = (length: number) => clamp(Math.round(length), 1, MAX_SIDE);
  const clampOffset = (length: number) => clamp(Math.round(length), -MAX_POSITION, MAX_POSITION);
  return {
    ...board,
    x: clampOffset(board.x),
    y: clampOffset(board.y),
    width: clampSide(board.width),
    height: clampSide(board.height),
  };
}

export function withoutBoards(page: DesignPage, ids: readonly string[]): DesignPage {
  const artboards = page.artboards.filter(({ id }) => !ids.includes(id));
  if (artboards.length === page.artboards.length) return page;
  const { start, ...rest } = page;
  return start && ids.includes(start) ? { ...rest, artboards } : { ...page, artboards };
}

export function movePage(manifest: DesignManifest, pageId: string, index: number): DesignManifest {
  const from = manifest.pages.findIndex(({ id }) => id === pageId);
  const to = clamp(index, 0, manifest.pages.length - 1);
  return from < 0 || to === from ? manifest : { ...manifest, pages: moveItem(manifest.pages, from, to) };
}
