/* Reads a design's files. Every `root` is the real path of a design's folder; links inside it are followed. */
import { stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { DesignContent } from "@shared/bridge/design";
import { parseArtboard } from "@shared/design/artboard";
import { ARTBOARDS_DIR, artboardFileName, DESIGN_DIR, MANIFEST_FILE, TOKENS_FILE } from "@shared/design/folder-layout";
import { MAX_ARTBOARD_BYTES, MAX_TOKENS_BYTES } from "@shared/design/limits";
import { allArtboards, parseManifest } from "@shared/design/manifest";
import type { DesignManifest, DesignNode } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { readText } from "./design-files";

export const manifestPath = (root: string) => join(root, DESIGN_DIR, MANIFEST_FILE);
export const tokensPath = (root: string) => join(root, DESIGN_DIR, TOKENS_FILE);
export const artboardPath = (root: string, id: unknown) => join(root, DESIGN_DIR, ARTBOARDS_DIR, artboardFileName(id));

/** The longest time that a running app usually takes between two files of one save, in milliseconds. */
const SAVE_STEP_MS = 100;
const MAX_READ_ATTEMPTS = 10;

/**
 * Reads a design while no other running app is saving it. Otherwise, it could combine a main component from one save
 * with instances from another. The editor would treat the differences as edits of the instances, which would then no
 * longer follow the component.
 */
export async function readDesignBetweenSaves(root: string, skippedBoards?: readonly unknown[]): Promise<DesignContent> {
  for (let attempt = 1; ; attempt++) {
    const savedAt = await lastSaveTime(root);
    const content = await readDesign(root, skippedBoards);
    const age = Date.now() - savedAt; // Negative if the clock of a network drive is ahead.
    const isSaving = (age >= 0 && age < SAVE_STEP_MS) || (await lastSaveTime(root)) !== savedAt;
    if (!isSaving || attempt === MAX_READ_ATTEMPTS) return content;
    await sleep(SAVE_STEP_MS);
  }
}

/** Apps replace the files that they save, which changes the folder's modification time. */
async function lastSaveTime(root: string): Promise<number> {
  const folders = [manifestPath(root), artboardPath(root, "any")].map(dirname);
  const entries = await Promise.all(folders.map((folder) => stat(folder).catch(ignored("nothing was saved there"))));
  return Math.max(...entries.map((entry) => entry?.mtimeMs ?? 0));
}

/** Reads a design. A missing or broken board does not cause an error: its tree is null and it has an error text. */
export async function readDesign(root: string, skippedBoards: readonly unknown[] = []): Promise<DesignContent> {
  const manifest = await readManifest(root);
  const wanted = allArtboards(manifest).filter(({ id }) => !skippedBoards.includes(id));
  const boards = await Promise.all(wanted.map(({ id }) => readBoard(root, id)));
  return {
    manifest,
    artboards: Object.fromEntries(boards.map(({ id, tree }) => [id, tree])),
    errors: Object.fromEntries(boards.flatMap(({ id, error }) => (error === undefined ? [] : [[id, error]]))),
    boardsWithNewIds: boards.flatMap(({ id, hasNewIds }) => (hasNewIds ? id : [])),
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
): Promise<{ id: string; tree: DesignNode | null; hasNewIds?: boolean; error?: string }> {
  try {
    const text = await readText(artboardPath(root, id), MAX_ARTBOARD_BYTES);
    if (text === undefined) throw new Error("The artboard file is missing");
    let hasNewIds = false;
    const tree = parseArtboard(text, () => {
      hasNewIds = true;
    });
    return { id, tree, hasNewIds };
  } catch (error) {
    return { id, tree: null, error: reasonOf(error) };
  }
}
