import { basename } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { parseArtboard } from "@shared/design/artboard";
import { canvasPage } from "@shared/design/canvas-page/canvas-page";
import { applyPageEdits, isPartialPage, pageArtboardId, pageToTree } from "@shared/design/canvas-page/read-page";
import { ARTBOARDS_DIR, artboardFileName, TOKENS_FILE } from "@shared/design/folder-layout";
import type { FontService } from "@shared/design/fonts/stylesheets";
import { isDesignId } from "@shared/design/ids";
import { MAX_ARTBOARD_BYTES, MAX_TOKENS_BYTES } from "@shared/design/limits";
import { allArtboards } from "@shared/design/manifest";
import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { readText } from "../design-files";
import type { DesignStore } from "../design-store";
import { watchDesignFiles, watchFolders } from "../design-watcher";
import { artboardPath, readManifest, tokensPath } from "../read-design";
import { BoardPreviews, type BoardView, type CapturePage } from "./board-previews";
import { CANVAS_FILE, CanvasFolder, canvasManifest, clampSide, isPageFile, pageEntry, pageFile } from "./canvas-folder";
import { addDigest, digestOf, PageVersions, writtenDigest } from "./page-digest";

export interface MirrorOptions {
  readonly store: DesignStore;
  readonly fonts: Promise<FontService>;
  readonly capture: CapturePage;
  readonly log?: (text: string) => void;
}

/** The files that may have changed since the last pass, by name; "all" if any may have. */
interface Changes {
  /** Relative to `design/`. */
  readonly design: readonly string[] | "all";
  /** Relative to the canvas folder. */
  readonly canvas: readonly string[];
}

interface Design {
  readonly manifest: DesignManifest;
  readonly tokens: string;
  readonly fonts: FontService;
}

const MAX_VIEWED = 12;
const VIEW_TIMEOUT_MS = 20_000;
/** A page that is still incomplete after this time was not caught in the middle of a write. */
const PARTIAL_PAGE_MS = 2_000;

/**
 * Keeps a design and its canvas folder in step, both ways: each board has an HTML page there, and a page that another
 * program changes or adds changes or adds a board. A page counts as changed if it differs from what the mirror last
 * wrote.
 */
export class DesignMirror {
  readonly #root: string;
  readonly #options: MirrorOptions;
  readonly #folder: CanvasFolder;
  readonly #previews: BoardPreviews;
  /** The text of each page as the mirror last wrote or read it, by file name. */
  readonly #pages = new Map<string, string>();
  readonly #versions = new PageVersions();
  /** Pages that were caught half-written, by file name. */
  readonly #partialPages = new Map<string, { readonly text: string; readonly since: number }>();
  /** What each page shows of its board's manifest entry, by board id. A board whose file is broken has none. */
  readonly #entries = new Map<string, string>();
  /** The tokens that the pages were written with. */
  #tokens: string | undefined;
  #passes: Promise<unknown> = Promise.resolve();
  readonly #subscriptions: (() => void)[] = [];
  #isStopped = false;

  constructor(root: string, options: MirrorOptions) {
    this.#root = root;
    this.#options = options;
    this.#folder = new CanvasFolder(root);
    this.#previews = new BoardPreviews(this.#folder, options.capture, (text) => this.#log(text));
  }

  async start(): Promise<void> {
    await this.#enqueue(() => this.#firstPass());
    if (this.#isStopped) return;
    const schedule = (changes: Changes) =>
      this.#enqueue(() => this.#pass(changes)).catch((error) =>
        this.#log(`[design canvas] sync failed: ${reasonOf(error)}`),
      );
    const onFailure = (folder: string) => this.#log(`[design canvas] cannot watch ${folder}`);
    this.#subscriptions.push(
      watchDesignFiles(this.#root, {
        onChange: (design) => void schedule({ design, canvas: [] }),
        onActivity: () => this.#previews.renderLater(),
        onFailure,
      }),
      watchFolders(this.#folder.path(""), [""], {
        onChange: (canvas) => void schedule({ design: [], canvas }),
        onFailure,
      }),
    );
    // Something may have changed before the watchers were there.
    void schedule({ design: "all", canvas: await this.#folder.pages() });
  }

  /** Returns the current renders of the boards, at most the first 12, after all changes made so far. */
  async view(ids: readonly unknown[]): Promise<BoardView[]> {
    const wanted = ids.slice(0, MAX_VIEWED).filter(isDesignId);
    const deadline = performance.now() + VIEW_TIMEOUT_MS;
    const design = [TOKENS_FILE, ...wanted.map((id) => `${ARTBOARDS_DIR}/${artboardFileName(id)}`)];
    await this.#enqueue(() => this.#pass({ design, canvas: wanted.map(pageFile) }));
    return this.#previews.view(wanted, deadline - performance.now());
  }

  /** Resolves when no file is being written any more. */
  async stop(): Promise<void> {
    this.#isStopped = true;
    this.#previews.stop();
    for (const unsubscribe of this.#subscriptions) unsubscribe();
    await this.#passes.catch(ignored("whoever started the pass gets the error"));
  }

  #log(text: string): void {
    (this.#options.log ?? console.warn)(text);
  }

  #enqueue(pass: () => Promise<void>): Promise<void> {
    const result = this.#passes.then(() => (this.#isStopped ? undefined : pass()));
    this.#passes = result.catch(ignored("the caller gets the error through `result`"));
    return result;
  }

  /**
   * A page from an earlier run is the mirror's own if it names its board and still has the layers that it was written
   * with. Any other was added or changed by another program meanwhile.
   */
  async #firstPass(): Promise<void> {
    const files = await this.#folder.pages();
    for (const file of files) {
      const text = await this.#folder.read(file).catch(ignored("a missing file has nothing to compare"));
      if (text === undefined || file !== pageFile(pageArtboardId(text) ?? "")) continue;
      if ([undefined, digestOf(text)].includes(writtenDigest(text))) this.#pages.set(file, text);
    }
    await this.#pass({ design: "all", canvas: files });
  }

  async #pass({ design: changed, canvas }: Changes): Promise<void> {
    let design = await this.#readDesign();
    const canvasText = await this.#folder.read(CANVAS_FILE).catch(ignored("there is no canvas yet"));
    const touched = new Set<string>();
    let hasNewBoard = false;
    for (const file of canvas.filter(isPageFile)) {
      try {
        const boardId = await this.#importPage(file, design, canvasText);
        if (boardId === undefined) continue;
        touched.add(boardId);
        hasNewBoard ||= !allArtboards(design.manifest).some(({ id }) => id === boardId);
      } catch (error) {
        this.#log(`[design canvas] could not bring ${file} into Design: ${reasonOf(error)}`);
      }
    }

    if (hasNewBoard) design = await this.#readDesign();
    const hasNewTokens = design.tokens !== this.#tokens;
    const isChanged = (id: string) =>
      changed === "all" ||
      hasNewTokens ||
      changed.includes(ARTBOARDS_DIR) ||
      changed.includes(`${ARTBOARDS_DIR}/${artboardFileName(id)}`);
    for (const board of allArtboards(design.manifest)) {
      if (this.#isStopped) return;
      const mustRead = touched.has(board.id) || isChanged(board.id) || !this.#pages.has(pageFile(board.id));
      if (mustRead || this.#entries.get(board.id) !== entryKey(board)) await this.#writePage(board, design);
    }
    this.#tokens = design.tokens;
    await this.#removeOldPages(design.manifest);
    const text = canvasManifest(basename(this.#root), design.manifest, new Set(this.#entries.keys()), canvasText);
    if (text !== canvasText) await this.#folder.write(CANVAS_FILE, text);
  }

  async #readDesign(): Promise<Design> {
    const [manifest, tokens, fonts] = await Promise.all([
      readManifest(this.#root),
      readText(tokensPath(this.#root), MAX_TOKENS_BYTES),
      this.#options.fonts,
    ]);
    return { manifest, tokens: tokens ?? "", fonts };
  }

  /** Takes over what another program changed in a page. Returns the id of the board whose page must be written again. */
  async #importPage(file: string, design: Design, canvasText: string | undefined): Promise<string | undefined> {
    const text = await this.#folder.read(file);
    const written = this.#pages.get(file);
    const entry = pageEntry(file, design.manifest, canvasText);
    if (text === undefined) {
      this.#pages.delete(file);
      return entry.boardId;
    }
    if (text === written) return undefined;
    if (isPartialPage(text)) return this.#waitForPage(file, text, entry.boardId);
    this.#partialPages.delete(file);

    const { store } = this.#options;
    const board = allArtboards(design.manifest).find(({ id }) => id === entry.boardId);
    if (board) {
      const edit = (tree: DesignNode) => {
        if (written !== undefined) return applyPageEdits(tree, this.#versions.findOrigin(file, text) ?? written, text);
        const current = pageOf(board, tree, design);
        // Both have changed since the page was written, and nothing tells the page's old layers from its new ones.
        const isOutdated = ![undefined, writtenDigest(current)].includes(writtenDigest(text));
        if (isOutdated) this.#log(`[design canvas] ${file} was changed, but so was its board, which is kept`);
        return isOutdated ? tree : applyPageEdits(tree, current, text);
      };
      await store.withFolder(this.#root, (folder) => folder.editBoard(board.id, edit));
      this.#versions.keep(file, text);
      this.#pages.set(file, text);
      return board.id;
    }
    const { boardId: _none, ...added } = entry;
    const tree = pageToTree(text, entry.name);
    const id = await store.withFolder(this.#root, (folder) => folder.addBoard(added, tree));
    this.#pages.set(file, text);
    return id;
  }

  /** Leaves a page alone while another program may still be writing it. After that its board replaces it. */
  #waitForPage(file: string, text: string, boardId: string | undefined): string | undefined {
    const partial = this.#partialPages.get(file);
    if (partial?.text === text) {
      if (!boardId || performance.now() - partial.since < PARTIAL_PAGE_MS) return undefined;
      this.#partialPages.delete(file);
      this.#pages.set(file, text);
      return boardId;
    }
    this.#partialPages.set(file, { text, since: performance.now() });
    const recheck = () =>
      this.#enqueue(() => this.#pass({ design: [], canvas: [file] })).catch(
        ignored("the next change of the file checks it again"),
      );
    const timer = setTimeout(recheck, PARTIAL_PAGE_MS + 1);
    this.#subscriptions.push(() => clearTimeout(timer));
    return undefined;
  }

  async #writePage(board: DesignArtboard, design: Design): Promise<void> {
    const file = pageFile(board.id);
    if (this.#partialPages.has(file)) return;
    const tree = await this.#readTree(board.id);
    if (!tree) {
      this.#entries.delete(board.id);
      this.#previews.forget(board.id);
      return;
    }
    const text = pageOf(board, tree, design);
    const written = this.#pages.get(file);
    const hasChanged = written !== text;
    // A page that another program has just changed is left for the pass that its watcher starts.
    if (hasChanged && !(await this.#folder.replace(file, written, text))) return;
    this.#pages.set(file, text);
    this.#versions.keep(file, text);
    this.#entries.set(board.id, entryKey(board));
    const size = { width: clampSide(board.width), height: clampSide(board.height) };
    await this.#previews.update(board.id, size, hasChanged);
    await nextTurn(); // A long pass must not hold up the editor's saves.
  }

  async #readTree(id: string): Promise<DesignNode | undefined> {
    try {
      const text = await readText(artboardPath(this.#root, id), MAX_ARTBOARD_BYTES);
      return text === undefined ? undefined : parseArtboard(text);
    } catch {
      return undefined; // The editor says what is wrong with the file.
    }
  }

  /** Removes the pages of deleted boards, and those whose board got a page of another name. */
  async #removeOldPages(manifest: DesignManifest): Promise<void> {
    const ids = new Set(allArtboards(manifest).map(({ id }) => id));
    for (const id of [...this.#entries.keys()]) if (!ids.has(id)) this.#entries.delete(id);
    const current = new Set([...ids].map(pageFile));
    for (const [file, text] of [...this.#pages]) {
      if (current.has(file)) continue;
      const isOurs = (await this.#folder.read(file)) === text;
      this.#pages.delete(file);
      if (!isOurs) continue; // Another program has changed it, so it becomes a board.
      await this.#folder.remove(file);
      await this.#previews.remove(file.replace(/\.html?$/i, ""));
    }
  }
}

function pageOf(board: DesignArtboard, tree: DesignNode, { tokens, fonts }: Design): string {
  const { id, name, width, height, mode } = board;
  return addDigest(canvasPage({ id, title: name, tree, tokens, width, height, fonts, ...(mode && { mode }) }));
}

function entryKey({ name, width, height, mode }: DesignArtboard): string {
  return JSON.stringify([name, width, height, mode]);
}
