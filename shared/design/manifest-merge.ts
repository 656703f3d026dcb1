import { allArtboards } from "./manifest";
import type { DesignManifest } from "./types";

/**
 * Adds to `ours` the pages and boards that were added to `theirs` since `base`, the last version that both sides had.
 * Everything else stays as in `ours`; if nothing was added, `ours` itself is returned.
 */
export function mergeAdditions(base: DesignManifest, ours: DesignManifest, theirs: DesignManifest): DesignManifest {
  const knownPages = new Set([...base.pages, ...ours.pages].map((page) => page.id));
  const knownBoards = new Set([base, ours].flatMap(allArtboards).map((board) => board.id));

  let pages = ours.pages;
  for (const page of theirs.pages) {
    const added = page.artboards.filter((board) => !knownBoards.has(board.id));
    if (added.length === 0 && knownPages.has(page.id)) continue;
    const own = pages.find(({ id }) => id === page.id);
    pages = own
      ? pages.with(pages.indexOf(own), { ...own, artboards: [...own.artboards, ...added] })
      : [...pages, { ...page, artboards: added }];
  }
  return pages === ours.pages ? ours : { ...ours, pages };
}
