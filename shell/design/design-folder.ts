import { lstatSync } from "node:fs";
import { lstat } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import type { DesignChange, OpenedDesign } from "@shared/bridge/design";
import { fitsArtboardLimits, normalizeArtboard, parseArtboard, serializeArtboard } from "@shared/design/artboard";
import { createBoardReceiver } from "@shared/design/board-transfer";
import { type BoardEdit, reapplyBoardEdit } from "@shared/design/canvas-page/layer-changes";
import { hasMergeConflict } from "@shared/design/canvas-page/read-page";
import { DESIGN_DIR, README_FILE } from "@shared/design/folder-layout";
import { isDesignId, newDesignId } from "@shared/design/ids";
import { MAX_ARTBOARD_BYTES, MAX_ARTBOARDS, MAX_TOKENS_BYTES } from "@shared/design/limits";
import {
  allArtboards,
  nextArtboardPosition,
  normalizeManifest,
  parseManifest,
  serializeManifest,
} from "@shared/design/manifest";
import { mergeManifests } from "@shared/design/manifest-merge";
import { DESIGN_README } from "@shared/design/readme";
import { starterDesign } from "@shared/design/starter";
import { mergeTokenFile } from "@shared/design/tokens/token-merge";
import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { arrayOrEmpty } from "@shared/design/values";
import { ignoreCode } from "@shared/errors/ignore-code";
import { ignored } from "@shared/errors/ignored";
import { removeWithRetry, replaceFile } from "@shared/files/atomic-write";
import { hasText, readText } from "./design-files";
import { insideFolder } from "./design-paths";
import { artboardPath, manifestPath, readDesignBetweenSaves, tokensPath } from "./read-design";

/**
 * Reads and writes the files of one design on behalf of the editor. The caller must run its operations one at a time.
 */
export class DesignFolder {
  /** The real path of the folder that the user picked. */
  readonly root: string;
  /**
   * The text last written to each file, or undefined after a delete. Used to tell the editor's own writes from changes
   * by other programs.
   */
  readonly #ownWrites = new Map<string, string | undefined>();
  /** The manifest that the editor last read or wrote. */
  #editorManifest: DesignManifest | undefined;
  /** The tokens that the editor last read or wrote. */
  #editorTokens: string | undefined;
  readonly #receiveBoard = createBoardReceiver();
  /** The boards as the editor last read or wrote them. */
  readonly #editorBoards = new Map<string, unknown>();
  /** Changes by other programs since the editor last read a board: the editor's version and the one on disk. */
  readonly #unseenEdits = new Map<string, BoardEdit>();

  constructor(root: string) {
    this.root = root;
  }

  /**
   * Writes a starter design, unless the folder already contains a manifest. Rejects if the user picked the `design`
   * subfolder of an existing design: a new design there would look as if the existing one was lost.
   */
  async initialize(): Promise<void> {
    const hasDesign = async (folder: string) =>
      (await readText(manifestPath(folder), MAX_ARTBOARD_BYTES)) !== undefined;
    if (await hasDesign(this.root)) return;
    const parent = dirname(this.root);
    if (basename(this.root) === DESIGN_DIR && (await hasDesign(parent))) {
      throw new Error(`That is the inside of a design. Choose the folder “${basename(parent)}”, which contains it.`);
    }
    this.#editorManifest = undefined; // The user starts afresh, even if this folder has had a design.
    const { manifest, artboards } = starterDesign();
    for (const [id, tree] of Object.entries(artboards)) await this.writeArtboard(id, tree);
    await this.writeManifest(manifest);
    const readme = join(this.root, DESIGN_DIR, README_FILE);
    if (!(await lstat(readme).catch(ignoreCode("ENOENT")))) await this.#writeOwn(readme, DESIGN_README);
  }

  async open(skippedBoards?: unknown): Promise<OpenedDesign> {
    const content = await readDesignBetweenSaves(this.root, arrayOrEmpty(skippedBoards));
    this.#editorManifest = content.manifest;
    this.#editorTokens = content.tokens;
    for (const [id, tree] of Object.entries(content.artboards)) {
      if (!tree) continue;
      this.#recordOutsideEdit(id, tree);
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
    await this.#restoreDeletedDesign();
    while (!(await this.#writeEditorBoard(String(id), file, tree)));
    // Update this only after a successful write; otherwise the old file would look like a change by another program.
    this.#editorBoards.set(String(id), tree);
  }

  /** Resolves to false and writes nothing if another program has saved the board at the same time. */
  async #writeEditorBoard(id: string, file: string, tree: unknown): Promise<boolean> {
    const text = await readText(file, MAX_ARTBOARD_BYTES).catch(
      ignored("a file that cannot be read has nothing to keep"),
    );
    const isOwn = this.#ownWrites.has(file) && this.#ownWrites.get(file) === text;
    if (!isOwn) requireNoConflict(file, text);
    const onDisk = !isOwn && this.#editorBoards.has(id) ? parseIfValid(parseArtboard, text) : undefined;
    if (onDisk) this.#recordOutsideEdit(id, onDisk);
    const mayReplace = () => hasText(file, MAX_ARTBOARD_BYTES, text);
    const unseen = this.#unseenEdits.get(id);
    if (!unseen) return this.#writeOwn(file, serializeBoard(tree), mayReplace);
    const before = normalizeArtboard(tree);
    const after = reapplyBoardEdit(before, unseen);
    const isWritten = await this.#writeAsOtherProgram(file, serializeBoard(after), mayReplace);
    if (isWritten) this.#unseenEdits.set(id, { before, after });
    return isWritten;
  }

  /**
   * Changes a board on behalf of another program. `edit` returns the same tree if nothing changes. The editor is
   * notified of the change; if it saves the board before it has read the change, both are merged. A board whose file is
   * broken is left unchanged.
   */
  async editBoard(id: string, edit: (tree: DesignNode) => DesignNode): Promise<void> {
    const file = artboardPath(this.root, id);
    const text = await readText(await insideFolder(this.root, file), MAX_ARTBOARD_BYTES);
    if (text === undefined) throw new Error("The artboard file is missing");
    const before = parseArtboard(text);
    const after = edit(before);
    if (after === before) return;
    this.#recordOutsideEdit(id, before); // Another program may have saved the board since the editor read it.
    const mayReplace = () => hasText(file, MAX_ARTBOARD_BYTES, text);
    if (!(await this.#writeAsOtherProgram(file, serializeBoard(after), mayReplace))) return this.editBoard(id, edit);
    this.#unseenEdits.set(id, { before: this.#unseenEdits.get(id)?.before ?? before, after });
  }

  /** Adds a board on behalf of another program, to the right of the others on the first page. Returns its id. */
  async addBoard(entry: Omit<DesignArtboard, "x" | "y">, tree: DesignNode): Promise<string> {
    const file = manifestPath(this.root);
    const text = await readText(file, MAX_ARTBOARD_BYTES);
    const manifest = parseManifest(text ?? "");
    const taken = new Set(allArtboards(manifest).map((board) => board.id));
    if (taken.size >= MAX_ARTBOARDS) throw new Error(`A design holds up to ${MAX_ARTBOARDS} artboards`);
    const id = isDesignId(entry.id) && !taken.has(entry.id) ? entry.id : newDesignId("board", taken);
    const pages = manifest.pages.map((page, index) => {
      if (index > 0) return page;
      return { ...page, artboards: [...page.artboards, { ...entry, id, ...nextArtboardPosition(page) }] };
    });
    await this.#writeAsOtherProgram(artboardPath(this.root, id), serializeBoard(tree));
    const mayReplace = () => hasText(file, MAX_ARTBOARD_BYTES, text);
    const isWritten = await this.#writeAsOtherProgram(file, serializeManifest({ ...manifest, pages }), mayReplace);
    return isWritten ? id : this.addBoard(entry, tree);
  }

  async deleteArtboard(id: unknown): Promise<void> {
    const file = artboardPath(this.root, id);
    await removeWithRetry(await insideFolder(this.root, file));
    this.#editorBoards.delete(String(id));
    this.#ownWrites.set(file, undefined);
  }

  /** Writes the editor's tokens. Keeps what another program has changed, like `writeManifest`. */
  async writeTokens(css: unknown): Promise<void> {
    if (typeof css !== "string" || /<\/?style|<script/i.test(css)) throw new Error("tokens.css can only hold CSS");
    const file = tokensPath(this.root);
    await this.#restoreDeletedDesign();
    const base = this.#editorTokens;
    const written = await this.#mergeInto(file, MAX_TOKENS_BYTES, (onDisk) => {
      const merged = base === undefined || onDisk === undefined ? css : mergeTokenFile(base, css, onDisk);
      if (Buffer.byteLength(merged) > MAX_TOKENS_BYTES) throw new Error("Those tokens are too large to save");
      return merged;
    });
    this.#editorTokens = css;
    if (written !== css) this.#ownWrites.delete(file);
  }

  /**
   * Writes the editor's manifest. Keeps what another program has changed since the editor last read or wrote it.
   */
  async writeManifest(raw: unknown): Promise<void> {
    const manifest = normalizeManifest(raw);
    const file = manifestPath(this.root);
    await this.#restoreDeletedDesign();
    const base = this.#editorManifest;
    const written = await this.#mergeInto(file, MAX_ARTBOARD_BYTES, (text) => {
      requireNoConflict(file, text);
      const onDisk = parseIfValid(parseManifest, text);
      return serializeManifest(base && onDisk ? mergeManifests(base, manifest, onDisk) : manifest);
    });
    this.#editorManifest = manifest;
    // The editor does not know the other program's changes yet, so report this write as an outside change.
    if (written !== serializeManifest(manifest)) this.#ownWrites.delete(file);
  }

  /**
   * Writes the missing files of a design that another program has deleted while it was open. The editor only saves what
   * the user edits, and all else would be lost when it closes.
   */
  async #restoreDeletedDesign(): Promise<void> {
    const manifest = this.#editorManifest;
    // The other program may be about to write the files again, as Git does when it switches branches.
    const isMissing = (file: string) => lstatSync(file, { throwIfNoEntry: false }) === undefined;
    const restore = (file: string, text: string) => this.#writeOwn(file, text, () => isMissing(file));
    if (!manifest || !isMissing(manifestPath(this.root))) return;
    for (const { id } of allArtboards(manifest)) {
      const tree = this.#editorBoards.get(id);
      if (tree) await restore(artboardPath(this.root, id), serializeBoard(tree));
    }
    if (this.#editorTokens) await restore(tokensPath(this.root), this.#editorTokens);
    await restore(manifestPath(this.root), serializeManifest(manifest));
  }

  /**
   * Replaces a file that another program may be saving at the same time. `merge` gets the current text, and is called
   * again if that changes before the merged text is on the disk. Resolves to the written text.
   */
  async #mergeInto(file: string, maxBytes: number, merge: (onDisk: string | undefined) => string): Promise<string> {
    for (;;) {
      const onDisk = await readText(file, maxBytes).catch(ignored("a file that cannot be read has nothing to keep"));
      const merged = merge(onDisk);
      if (await this.#writeOwn(file, merged, () => hasText(file, maxBytes, onDisk))) return merged;
    }
  }

  /** Filters the changed paths, relative to `design/`, for changes by other programs. */
  async filterOutsideChanges(changed: readonly string[]): Promise<DesignChange | undefined> {
    const files: string[] = [];
    for (const name of changed) {
      const file = join(this.root, DESIGN_DIR, name);
      if (await this.#isOwnState(file)) continue;
      // Forget our last write: if the other program restores that text later, that is an outside change too.
      this.#ownWrites.delete(file);
      files.push(name);
    }
    return files.length > 0 ? { folder: this.root, files } : undefined;
  }

  /**
   * Remembers another program's change to a board that the editor has open, so that both sets of changes can be merged.
   */
  #recordOutsideEdit(id: string, onDisk: DesignNode): void {
    const known = this.#editorBoards.get(id);
    if (known === undefined || known === onDisk) return;
    const before = this.#unseenEdits.get(id)?.before ?? normalizeArtboard(known);
    if (isDeepStrictEqual(before, onDisk)) this.#unseenEdits.delete(id);
    else this.#unseenEdits.set(id, { before, after: onDisk });
  }

  async #writeOwn(file: string, text: string, mayReplace?: () => boolean): Promise<boolean> {
    const isWritten = await replaceFile(await insideFolder(this.root, file, { create: true }), text, { mayReplace });
    if (isWritten) this.#ownWrites.set(file, text);
    return isWritten;
  }

  /** Writes a file in a way that the editor treats as a change by another program. */
  async #writeAsOtherProgram(file: string, text: string, mayReplace?: () => boolean): Promise<boolean> {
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

/** Throws if Git has found a conflict in the file: a save would drop the other side's changes without a notice. */
function requireNoConflict(file: string, text: string | undefined): void {
  if (text !== undefined && hasMergeConflict(text))
    throw new Error(`${basename(file)} has a merge conflict. Resolve it in Git; your changes are saved after that`);
}

/** Returns undefined for a missing or broken file. */
function parseIfValid<Value>(parse: (text: string) => Value, text: string | null | undefined): Value | undefined {
  try {
    return parse(text ?? "");
  } catch {
    return undefined;
  }
}

function serializeBoard(tree: unknown): string {
  const text = fitsArtboardLimits(tree) && serializeArtboard(tree);
  if (!text || Buffer.byteLength(text) > MAX_ARTBOARD_BYTES) throw new Error("That artboard is too large to save");
  return text;
}
