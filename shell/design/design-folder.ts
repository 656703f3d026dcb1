import { lstat } from "node:fs/promises";
import { basename, join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import type { DesignChange, OpenedDesign } from "@shared/bridge/design";
import { fitsArtboardLimits, normalizeArtboard, parseArtboard, serializeArtboard } from "@shared/design/artboard";
import { createBoardReceiver } from "@shared/design/board-transfer";
import { type BoardEdit, reapplyBoardEdit } from "@shared/design/canvas-page/layer-changes";
import { DESIGN_DIR, README_FILE } from "@shared/design/folder-layout";
import { isDesignId, newDesignId } from "@shared/design/ids";
import { MAX_ARTBOARD_BYTES, MAX_ARTBOARDS, MAX_TOKENS_BYTES } from "@shared/design/limits";
import { allArtboards, nextArtboardPosition, normalizeManifest, serializeManifest } from "@shared/design/manifest";
import { mergeAdditions } from "@shared/design/manifest-merge";
import { DESIGN_README } from "@shared/design/readme";
import { starterDesign } from "@shared/design/starter";
import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { arrayOrEmpty } from "@shared/design/values";
import { ignoreCode } from "@shared/errors/ignore-code";
import { ignored } from "@shared/errors/ignored";
import { removeWithRetry, replaceFile } from "@shared/files/atomic-write";
import { readText } from "./design-files";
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
  /** The boards as the editor last read or wrote them. */
  readonly #editorBoards = new Map<string, unknown>();
  /** What other programs changed since the editor last read the board: the editor's state and the one on disk. */
  readonly #unseenEdits = new Map<string, BoardEdit>();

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
    const content = await readDesign(this.root, arrayOrEmpty(skippedBoards));
    this.#editorManifest = content.manifest;
    for (const [id, tree] of Object.entries(content.artboards)) {
      if (!tree) continue;
      this.#noteOutsideEdit(id, tree);
      this.#editorBoards.set(id, tree);
    }
    const boardEdits = [...this.#unseenEdits].filter(([id]) => Object.hasOwn(content.artboards, id));
    for (const [id] of boardEdits) this.#unseenEdits.delete(id);
    return {
      folder: this.root,
      name: basename(this.root),
      ...content,
      ...(boardEdits.length > 0 && { boardEdits: Object.fromEntries(boardEdits) }),
    };
  }

  async writeArtboard(id: unknown, delta: unknown, revision?: unknown): Promise<void> {
    const file = artboardPath(this.root, id);
    const tree = this.#receiveBoard(id, delta, revision);
    while (!(await this.#writeEditorBoard(String(id), file, tree)));
    // Only now: after a failed write, the old file must not look like another program's change.
    this.#editorBoards.set(String(id), tree);
  }

  /** Resolves to false, and writes nothing, if another program saved the board in the same moment. */
  async #writeEditorBoard(id: string, file: string, tree: unknown): Promise<boolean> {
    const read = () =>
      readText(file, MAX_ARTBOARD_BYTES).catch(ignored("a file that cannot be read has nothing to keep", null));
    const text = await read();
    const isOwn = this.#ownWrites.has(file) && this.#ownWrites.get(file) === text;
    const onDisk = !isOwn && this.#editorBoards.has(id) ? parseIntact(text) : undefined;
    if (onDisk) this.#noteOutsideEdit(id, onDisk);
    const mayReplace = async () => (await read()) === text;
    const unseen = this.#unseenEdits.get(id);
    if (!unseen) return this.#writeOwn(file, boardText(tree), mayReplace);
    const before = normalizeArtboard(tree);
    const after = reapplyBoardEdit(before, unseen);
    const isWritten = await this.#writeOutside(file, boardText(after), mayReplace);
    if (isWritten) this.#unseenEdits.set(id, { before, after });
    return isWritten;
  }

  /**
   * Changes a board on behalf of another program; `edit` returns the same tree for "no change". The editor reads it as an
   * outside change, and what it saves before that does not undo it. A board whose file is broken is left alone.
   */
  async editBoard(id: string, edit: (tree: DesignNode) => DesignNode): Promise<void> {
    const file = artboardPath(this.root, id);
    const before = await this.#readBoard(file);
    const after = edit(before);
    if (after === before) return;
    await this.#writeOutside(file, boardText(after));
    this.#unseenEdits.set(id, { before: this.#unseenEdits.get(id)?.before ?? before, after });
  }

  /** Adds a board on behalf of another program, to the right of the others on the first page. Returns its id. */
  async addBoard(entry: Omit<DesignArtboard, "x" | "y">, tree: DesignNode): Promise<string> {
    const manifest = await readManifest(this.root);
    const taken = new Set(allArtboards(manifest).map((board) => board.id));
    if (taken.size >= MAX_ARTBOARDS) throw new Error(`A design holds up to ${MAX_ARTBOARDS} artboards`);
    const id = isDesignId(entry.id) && !taken.has(entry.id) ? entry.id : newDesignId("board", taken);
    const pages = manifest.pages.map((page, index) => {
      if (index > 0) return page;
      return { ...page, artboards: [...page.artboards, { ...entry, id, ...nextArtboardPosition(page) }] };
    });
    await this.#writeOutside(artboardPath(this.root, id), boardText(tree));
    await this.#writeOutside(manifestPath(this.root), serializeManifest({ ...manifest, pages }));
    return id;
  }

  async deleteArtboard(id: unknown): Promise<void> {
    const file = artboardPath(this.root, id);
    await removeWithRetry(await insideFolder(this.root, file));
    this.#editorBoards.delete(String(id));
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
    const onDisk = await readManifest(this.root).catch(ignored("a broken file has nothing to keep"));
    const base = this.#editorManifest;
    const merged = base && onDisk ? mergeAdditions(base, manifest, onDisk) : manifest;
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

  /** An agent may save a board while the user works on it; neither may undo the other's change. */
  #noteOutsideEdit(id: string, onDisk: DesignNode): void {
    const known = this.#editorBoards.get(id);
    if (known === undefined || known === onDisk) return;
    const before = this.#unseenEdits.get(id)?.before ?? normalizeArtboard(known);
    if (isDeepStrictEqual(before, onDisk)) this.#unseenEdits.delete(id);
    else this.#unseenEdits.set(id, { before, after: onDisk });
  }

  async #readBoard(file: string): Promise<DesignNode> {
    const text = await readText(await insideFolder(this.root, file), MAX_ARTBOARD_BYTES);
    if (text === undefined) throw new Error("The artboard file is missing");
    return parseArtboard(text);
  }

  async #writeOwn(file: string, text: string, mayReplace?: () => Promise<boolean>): Promise<boolean> {
    const isWritten = await replaceFile(await insideFolder(this.root, file, { create: true }), text, { mayReplace });
    if (isWritten) this.#ownWrites.set(file, text);
    return isWritten;
  }

  /** Writes a file so that the editor takes it for another program's change. */
  async #writeOutside(file: string, text: string, mayReplace?: () => Promise<boolean>): Promise<boolean> {
    this.#ownWrites.delete(file);
    return replaceFile(await insideFolder(this.root, file, { create: true }), text, { mayReplace });
  }

  async #isOwnState(file: string): Promise<boolean> {
    if (!this.#ownWrites.has(file)) return false;
    return (
      (await readText(file, MAX_ARTBOARD_BYTES).catch(
        ignored("a file that cannot be read is not what was written", null),
      )) === this.#ownWrites.get(file)
    );
  }
}

/** Undefined for a missing or broken file. */
function parseIntact(text: string | null | undefined): DesignNode | undefined {
  try {
    return parseArtboard(text ?? "");
  } catch {
    return undefined;
  }
}

function boardText(tree: unknown): string {
  const text = fitsArtboardLimits(tree) && serializeArtboard(tree);
  if (!text || Buffer.byteLength(text) > MAX_ARTBOARD_BYTES) throw new Error("That artboard is too large to save");
  return text;
}
