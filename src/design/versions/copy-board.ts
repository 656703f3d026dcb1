import { normalizeArtboard } from "@shared/design/artboard";
import { newDesignId } from "@shared/design/ids";
import { MAX_ARTBOARDS } from "@shared/design/limits";
import { allArtboards, nextArtboardPosition } from "@shared/design/manifest";
import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { type DesignSnapshot, withManifest, withTree } from "../model/document/snapshot";
import { updatePage } from "../model/pages";
import { inlineForeignTokens } from "../model/tokens/foreign-tokens";

const MAX_BOARD_NAME = 120;

/**
 * Adds a board from a version as a new board, next to the other boards of a page. Without a known `pageId`, the first
 * page is used. The board keeps the values of the version's `tokens` that have been renamed or deleted since.
 */
export function copyBoardFromVersion(
  snapshot: DesignSnapshot,
  pageId: string | null,
  board: DesignArtboard,
  tree: DesignNode,
  tokens: string,
  random?: () => number,
): { readonly id: string; readonly snapshot: DesignSnapshot } {
  const { pages } = snapshot.manifest;
  const page = pages.find(({ id }) => id === pageId) ?? pages[0];
  if (!page) throw new Error("This design has no page to copy into");
  const taken = new Set(allArtboards(snapshot.manifest).map(({ id }) => id));
  if (taken.size >= MAX_ARTBOARDS) throw new Error(`A design holds up to ${MAX_ARTBOARDS} artboards`);

  const id = newDesignId("board", taken, random);
  const name = `${board.name} (earlier)`.slice(0, MAX_BOARD_NAME);
  const { width, height, mode } = board;
  const entry = { id, name, ...nextArtboardPosition(page), width, height, ...(mode && { mode }) };
  const manifest = updatePage(snapshot.manifest, page.id, () => ({ ...page, artboards: [...page.artboards, entry] }));
  // Normalise the tree, to remove members that only main components can have.
  const copy = normalizeArtboard({
    ...withoutMains(inlineForeignTokens(tree, tokens, snapshot.tokens, mode)),
    name,
  });
  return { id, snapshot: withManifest(withTree(snapshot, id, copy), manifest) };
}

/** Removes the component marks from a tree, because a copy must not become a second main component. */
function withoutMains({ component: _component, ...node }: DesignNode): DesignNode {
  return node.children ? { ...node, children: node.children.map(withoutMains) } : node;
}
