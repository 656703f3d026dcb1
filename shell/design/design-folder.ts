import { lstat } from "node:fs/promises";
import { basename, join } from "node:path";
import type { DesignChange, OpenedDesign } from "@shared/bridge/design";
import { fitsArtboardLimits, serializeArtboard } from "@shared/design/artboard";
import { createBoardReceiver } from "@shared/design/board-transfer";
import { DESIGN_DIR, README_FILE } from "@shared/design/folder-layout";
import { MAX_ARTBOARD_BYTES, MAX_TOKENS_BYTES } from "@shared/design/limits";
import { normalizeManifest, serializeManifest } from "@shared/design/manifest";
import { keepAdditions } from "@shared/design/manifest-merge";
import { DESIGN_README } from "@shared/design/readme";
import { starterDesign } from "@shared/design/starter";
import type { DesignManifest } from "@shared/design/types";
import { listOf } from "@shared/design/values";
import { ignoreCode, readText, removeWithRetry, writeAtomic } from "./design-files";
import { insideFolder } from "./design-paths";
import { artboardPath, manifestPath, readDesign, readManifest, tokensPath } from "./read-design";

/** The files of one design as the editor reads and writes them. The caller must not overlap its operations. */
export class DesignFolder {
  /** The real path of the folder that the user picked. */
  readonly root: string;
  /** The text last written to each file, or undefined after a delete. A file that still matches is no outside change. */
  readonly #ownWrites = new Map<string, string | undefined>();
  /** The manifest that the editor last read or wrote. */
  #editorManifest: DesignManifest | undefined;
  readonly #receiveBoard = createBoardReceiver();

  constructor(root: string) {
    this.root = root;
  }

  /** Writes a starter design, unless the folder already has a manifest. */
  async initialize(): Promise<void> {
    if ((await readText(manifestPath(this.root), MAX_ARTBOARD_BYTES)) !== undefined) return;
    const { manifest, artboards } = starterDesign();
    for (const [id, tree] of Object.entries(artboards)) await this.writeArtboard(id, tree);
    await this.writeManifest(manifest);
    const readme = join(this.root, DESIGN_DIR, README_FILE);
    if (!(await lstat(readme).catch(ignoreCode("ENOENT")))) await this.#writeOwn(readme, DESIGN_README);
  }

  async open(skippedBoards?: unknown): Promise<OpenedDesign> {
    const content = await readDesign(this.root, listOf(skippedBoards));
    this.#editorManifest = content.manifest;
    return { folder: this.root, name: basename(this.root), ...content };
  }

  async writeArtboard(id: unknown, delta: unknown, revision?: unknown): Promise<void> {
    const file = artboardPath(this.root, id);
    const tree = this.#receiveBoard(id, delta, revision);
    const text = fitsArtboardLimits(tree) && serializeArtboard(tree);
    if (!text || Buffer.byteLength(text) > MAX_ARTBOARD_BYTES) throw new Error("That artboard is too large to save");
    await this.#writeOwn(file, text);
  }

  async deleteArtboard(id: unknown): Promise<void> {
    const file = artboardPath(this.root, id);
    await removeWithRetry(await insideFolder(this.root, file));
    this.#ownWrites.set(file, undefined);
  }

  async writeTokens(css: unknown): Promise<void> {
    const fits = typeof css === "string" && Buffer.byteLength(css) <= MAX_TOKENS_BYTES;
    if (!fits) throw new Error("Those tokens are too large to save");
    if (/<\/?style|<script/i.test(css)) throw new Error("tokens.css can only hold CSS");
    await this.#writeOwn(tokensPath(this.root), css);
  }

  /** Keeps the pages and boards that another program added since the editor last read or wrote the manifest. */
  async writeManifest(raw: unknown): Promise<void> {
    const manifest = normalizeManifest(raw);
    const onDisk = await readManifest(this.root).catch(() => undefined); // A broken file has nothing to keep.
    const base = this.#editorManifest;
    const merged = base && onDisk ? keepAdditions(base, manifest, onDisk) : manifest;
    const file = manifestPath(this.root);
    await this.#writeOwn(file, serializeManifest(merged));
    this.#editorManifest = manifest;
    // The editor has yet to see the additions, so this write must reach it as an outside change.
    if (merged !== manifest) this.#ownWrites.delete(file);
  }

  /** Picks, from changed paths relative to `design/`, those that another program changed. */
  async outsideChange(changed: readonly string[]): Promise<DesignChange | undefined> {
    const files: string[] = [];
    for (const name of changed) {
      const file = join(this.root, DESIGN_DIR, name);
      if (await this.#isOwnState(file)) continue;
      // The editor now follows the other program, so a return to our last text is a change as well.
      this.#ownWrites.delete(file);
      files.push(name);
    }
    return files.length > 0 ? { folder: this.root, files } : undefined;
  }

  async #writeOwn(file: string, text: string): Promise<void> {
    await writeAtomic(await insideFolder(this.root, file, { create: true }), text);
    this.#ownWrites.set(file, text);
  }

  async #isOwnState(file: string): Promise<boolean> {
    if (!this.#ownWrites.has(file)) return false;
    return (await readText(file, MAX_ARTBOARD_BYTES).catch(() => null)) === this.#ownWrites.get(file);
  }
}
