import type { DesignArtboard, DesignManifest, DesignPage } from "@shared/design/types";
import { isShallowEqual } from "@/lib/records/structural-sharing";

/* Pure operations on the manifest. Each returns the same manifest if it changes nothing. */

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
      const patched = board.id === boardId ? { ...board, ...fields } : board;
      return isShallowEqual(patched, board) ? board : patched;
    });
    return isShallowEqual(artboards, page.artboards) ? page : { ...page, artboards };
  });
}
