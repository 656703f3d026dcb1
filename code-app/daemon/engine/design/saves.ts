import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { boardPath, MANIFEST_PATH } from "./design-folder";
import type { Design, FoundLayers } from "./find-layers";
import { replaceLayers } from "./layer-tree";

/** A change of one file. The file is only written when `run` is called. */
export interface Save {
  readonly filePath: string;
  /** The board to check after the change. */
  readonly board?: DesignArtboard;
  /** Describes the change in a sentence; empty for an intermediate step. */
  readonly summary: string;
  run(): Promise<void>;
}

export function saveLayers(
  design: Design,
  { board, layers }: FoundLayers,
  summary: string,
  change: (layer: DesignNode) => readonly DesignNode[],
): Save {
  const ids = new Set(layers.map(({ id }) => id));
  return saveTree(design, board, (tree) => replaceLayers(tree, ids, change), summary);
}

export function saveTree(
  { folder }: Design,
  board: DesignArtboard,
  change: (tree: DesignNode) => DesignNode,
  summary: string,
): Save {
  return { filePath: boardPath(board.id), board, summary, run: () => folder.changeBoard(board.id, change) };
}

export function saveManifest(
  { folder }: Design,
  summary: string,
  change: (entry: DesignArtboard) => readonly DesignArtboard[],
): Save {
  const withChange = (manifest: DesignManifest) => ({
    ...manifest,
    pages: manifest.pages.map((page) => ({ ...page, artboards: page.artboards.flatMap(change) })),
  });
  return { filePath: MANIFEST_PATH, summary, run: () => folder.changeManifest(withChange) };
}
