import { existsSync, readFileSync } from "node:fs";
import { mkdir, readFile, rm } from "node:fs/promises";
import { dirname } from "node:path";
import { parseArtboard, serializeArtboard } from "@shared/design/artboard";
import {
  ARTBOARDS_DIR,
  ASSETS_DIR,
  artboardFileName,
  DESIGN_DIR,
  MANIFEST_FILE,
  TOKENS_FILE,
} from "@shared/design/folder-layout";
import { parseManifest, serializeManifest } from "@shared/design/manifest";
import type { DesignManifest, DesignNode } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";
import { resolveInFolder } from "../folder";

export const MANIFEST_PATH = `${DESIGN_DIR}/${MANIFEST_FILE}`;
export const TOKENS_PATH = `${DESIGN_DIR}/${TOKENS_FILE}`;

/** The last valid version of each board, by id. It is used to repair a broken file. */
export type SeenBoards = Map<string, DesignNode>;

/** The design in a project's folder. All paths are relative to that folder. */
export class DesignFolder {
  readonly #folder: string;
  readonly #seen: SeenBoards;

  constructor(folder: string, seen: SeenBoards) {
    this.#folder = folder;
    this.#seen = seen;
  }

  /** Returns undefined if the folder contains no design. */
  async readManifest(): Promise<DesignManifest | undefined> {
    const text = await this.read(MANIFEST_PATH);
    return text === undefined ? undefined : parseManifest(text);
  }

  /** Returns undefined if the board's file is missing or broken. */
  async readBoard(id: string): Promise<DesignNode | undefined> {
    try {
      const tree = parseArtboard((await this.read(boardPath(id))) ?? "");
      this.#seen.set(id, tree);
      return tree;
    } catch {
      // Return undefined instead of throwing, so that the agent can report which boards it cannot read.
      return undefined;
    }
  }

  lastSeen(id: string): DesignNode | undefined {
    return this.#seen.get(id);
  }

  async read(path: string): Promise<string | undefined> {
    return readFile(await resolveInFolder(this.#folder, path), "utf8").catch(ignored("a missing file has no text"));
  }

  saveBoard(id: string, tree: DesignNode): Promise<void> {
    return this.save(boardPath(id), serializeArtboard(tree));
  }

  /** Applies a change to the current file of a board, because the user may be editing the board at the same time. */
  async changeBoard(id: string, change: (tree: DesignNode) => DesignNode): Promise<void> {
    await this.#change(boardPath(id), async () => {
      const tree = await this.readBoard(id);
      if (!tree) throw new Error(`${boardPath(id)} does not load`);
      return serializeArtboard(change(tree));
    });
  }

  async changeManifest(change: (manifest: DesignManifest) => DesignManifest): Promise<void> {
    await this.#change(MANIFEST_PATH, async () => {
      const manifest = await this.readManifest();
      return manifest && serializeManifest(change(manifest));
    });
  }

  async changeTokens(change: (tokens: string) => string): Promise<void> {
    await this.#change(TOKENS_PATH, async () => change((await this.read(TOKENS_PATH)) ?? ""));
  }

  /** Replaces a file with the text that `edit` returns. If the user saves the file meanwhile, calls `edit` again. */
  async #change(path: string, edit: () => Promise<string | undefined>): Promise<void> {
    const file = await resolveInFolder(this.#folder, path);
    const current = () => (existsSync(file) ? readFileSync(file, "utf8") : undefined);
    for (;;) {
      const before = current();
      const text = await edit();
      if (text === undefined || (await replaceFile(file, text, { mayReplace: () => current() === before }))) return;
    }
  }

  async save(path: string, text: string): Promise<void> {
    await replaceFile(await resolveInFolder(this.#folder, path), text);
  }

  async saveAsset(name: string, bytes: Buffer): Promise<void> {
    const file = await resolveInFolder(this.#folder, `${DESIGN_DIR}/${ASSETS_DIR}/${name}`);
    await mkdir(dirname(file), { recursive: true });
    await replaceFile(file, bytes);
  }

  async delete(path: string): Promise<void> {
    await rm(await resolveInFolder(this.#folder, path), { force: true });
  }
}

export function boardPath(id: string): string {
  return `${DESIGN_DIR}/${ARTBOARDS_DIR}/${artboardFileName(id)}`;
}
