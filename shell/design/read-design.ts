/* Reads a design's files. Every `root` is the real path of a design's folder; links inside it are followed. */
import { join } from "node:path";
import type { DesignContent } from "@shared/bridge/design";
import { parseArtboard } from "@shared/design/artboard";
import { ARTBOARDS_DIR, artboardFileName, DESIGN_DIR, MANIFEST_FILE, TOKENS_FILE } from "@shared/design/folder-layout";
import { MAX_ARTBOARD_BYTES, MAX_TOKENS_BYTES } from "@shared/design/limits";
import { allArtboards, parseManifest } from "@shared/design/manifest";
import type { DesignManifest, DesignNode } from "@shared/design/types";
import { reasonOf } from "@shared/errors/reason";
import { readText } from "./design-files";

export const manifestPath = (root: string) => join(root, DESIGN_DIR, MANIFEST_FILE);
export const tokensPath = (root: string) => join(root, DESIGN_DIR, TOKENS_FILE);
export const artboardPath = (root: string, id: unknown) => join(root, DESIGN_DIR, ARTBOARDS_DIR, artboardFileName(id));

/** Reads a design. A missing or broken board does not cause an error: its tree is null and it has an error text. */
export async function readDesign(root: string, skippedBoards: readonly unknown[] = []): Promise<DesignContent> {
  const manifest = await readManifest(root);
  const wanted = allArtboards(manifest).filter(({ id }) => !skippedBoards.includes(id));
  const boards = await Promise.all(wanted.map(({ id }) => readBoard(root, id)));
  return {
    manifest,
    artboards: Object.fromEntries(boards.map(({ id, tree }) => [id, tree])),
    errors: Object.fromEntries(boards.flatMap(({ id, error }) => (error === undefined ? [] : [[id, error]]))),
    tokens: (await readText(tokensPath(root), MAX_TOKENS_BYTES)) ?? "",
  };
}

export async function readManifest(root: string): Promise<DesignManifest> {
  const text = await readText(manifestPath(root), MAX_ARTBOARD_BYTES);
  if (text === undefined) throw new Error("This folder has no design.json");
  return parseManifest(text);
}

export async function readBoard(
  root: string,
  id: string,
): Promise<{ id: string; tree: DesignNode | null; error?: string }> {
  try {
    const text = await readText(artboardPath(root, id), MAX_ARTBOARD_BYTES);
    if (text === undefined) throw new Error("The artboard file is missing");
    return { id, tree: parseArtboard(text) };
  } catch (error) {
    return { id, tree: null, error: reasonOf(error) };
  }
}
