import { basename } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { parseArtboard } from "@shared/design/artboard";
import { canvasPage } from "@shared/design/canvas-page/canvas-page";
import {
  applyPageEdits,
  hasMergeConflict,
  isPartialPage,
  pageArtboardId,
  pageToTree,
} from "@shared/design/canvas-page/read-page";
import { ARTBOARDS_DIR, artboardFileName, TOKENS_FILE } from "@shared/design/folder-layout";
import type { FontService } from "@shared/design/fonts/stylesheets";
import { isDesignId } from "@shared/design/ids";
import { MAX_ARTBOARD_BYTES, MAX_TOKENS_BYTES } from "@shared/design/limits";
import { allArtboards } from "@shared/design/manifest";
import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { mapStyleValues, mayHaveViewportUnits, unitsToPixels } from "@shared/design/viewport-units";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { readText } from "../design-files";
import type { DesignStore } from "../design-store";
import { watchDesignFiles, watchFolders, watchPictures } from "../design-watcher";
import { artboardPath, readManifest, tokensPath } from "../read-design";
import { BoardPreviews, type BoardView, type CapturePage, type RenderedPage } from "./board-previews";
import { CANVAS_FILE, CanvasFolder, canvasManifest, clampSide, isPageFile, pageEntry, pageFile } from "./canvas-folder";
import { addDigest, digestOf, PageVersions, writtenDigest } from "./page-digest";

export interface MirrorOptions {
  readonly store: DesignStore;
  readonly fonts: Promise<FontService>;
  readonly capture: CapturePage;
  readonly log?: (text: string) => void;
}

/** The files that may have changed since the last pass, by name; "all" stands for every file. */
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
/**
 * How long to wait for a page that looks half-written or has a merge conflict, before it is rewritten from its board.
 */
const PARTIAL_PAGE_MS = 2_000;

/**
 * Synchronises a design with its canvas folder in both directions. Each board has an HTML page in that folder. If
 * another program changes or adds a page there, the mirror changes or adds the board. A page counts as changed if it
 * differs from the mirror's last write.
 */
export class DesignMirror {
  readonly #root: string;
  readonly #options: MirrorOptions;
  readonly #folder: CanvasFolder;
  readonly #previews: BoardPreviews;
  /** The text of each page as the mirror last wrote or read it, by file name. */
  readonly #pages = new Map<string, string>();
  readonly #versions = new PageVersions();
  /** Pages that looked half-written or had a merge conflict when they were read, by file name. */
  readonly #partialPages = new Map<string, { readonly text: string; readonly since: number }>();
  /** The manifest data that each page was written with, by board id. Boards with broken files have no entry. */
  readonly #entries = new Map<string, string>();
  /** The design tokens that the pages were written with. */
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
      this.#enqueue(() => this.#syncChanges(changes)).catch((error) =>
        this.#log(`[design canvas] sync failed: ${reasonOf(error)}`),
      );
    const onFailure = (folder: string) => this.#log(`[design canvas] cannot watch ${folder}`);
    this.#subscriptions.push(
      watchDesignFiles(this.#root, {
        onChange: (design) => void schedule({ design, canvas: [] }),
        onActivity: () => this.#previews.renderLater(),
        onFailure,
      }),
      watchPictures(this.#root, { onChange: (files) => this.#previews.updatePictures(files) }),
      watchFolders(this.#folder.path(""), [""], {
        onChange: (canvas) => void schedule({ design: [], canvas }),
        onFailure,
      }),
    );
    // Run a full pass, because files may have changed before the watchers were attached.
    void schedule({ design: "all", canvas: await this.#folder.listPages() });
  }

  /** Returns current previews of at most 12 boards, after applying all pending changes. */
  async view(ids: readonly unknown[]): Promise<BoardView[]> {
    const wanted = ids.slice(0, MAX_VIEWED).filter(isDesignId);
    const deadline = performance.now() + VIEW_TIMEOUT_MS;
    const design = [TOKENS_FILE, ...wanted.map((id) => `${ARTBOARDS_DIR}/${artboardFileName(id)}`)];
    await this.#enqueue(() => this.#syncChanges({ design, canvas: wanted.map(pageFile) }));
    return this.#previews.view(wanted, deadline - performance.now());
  }

  /** Stops synchronising. Resolves when pending writes have finished. */
  async stop(): Promise<void> {
    this.#isStopped = true;
    this.#previews.stop();
    for (const unsubscribe of this.#subscriptions) unsubscribe();
    await this.#passes.catch(ignored("the caller that started the pass gets the error"));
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
   * Finds the changes made while the app was closed. A page is unchanged if it names its board and its layers match the
   * digest that it was written with. All others count as changed or added by another program.
   */
  async #firstPass(): Promise<void> {
    const files = await this.#folder.listPages();
    for (const file of files) {
      const text = await this.#folder.read(file).catch(ignored("a missing file has nothing to compare"));
      if (text === undefined || file !== pageFile(pageArtboardId(text) ?? "")) continue;
      if ([undefined, digestOf(text)].includes(writtenDigest(text))) this.#pages.set(file, text);
    }
    await this.#syncChanges({ design: "all", canvas: files });
  }

  async #syncChanges({ design: changed, canvas }: Changes): Promise<void> {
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

  /** Imports a page that another program changed. Returns the id of the board whose page must be rewritten. */
  async #importPage(file: string, design: Design, canvasText: string | undefined): Promise<string | undefined> {
    const text = await this.#folder.read(file);
    const written = this.#pages.get(file);
    const entry = pageEntry(file, design.manifest, canvasText);
    if (text === undefined) {
      this.#pages.delete(file);
      return entry.boardId;
    }
    if (text === written) return undefined;
    if (isPartialPage(text) || hasMergeConflict(text)) return this.#skipPartialPage(file, text, entry.boardId);
    this.#partialPages.delete(file);

    const { store } = this.#options;
    const board = allArtboards(design.manifest).find(({ id }) => id === entry.boardId);
    const origin = this.#versions.findOrigin(file, text);
    const isUnedited = pageArtboardId(text) === board?.id && digestOf(text) === writtenDigest(text);
    // If the stored version has other layers, another program edited the page earlier and has now undone that edit. The
    // board must then be changed back too.
    if (board && isUnedited && (origin === undefined || digestOf(origin) === digestOf(text))) {
      return this.#acceptPage(file, text, board, design);
    }
    if (board) {
      const edit = (tree: DesignNode) => {
        if (written !== undefined) return applyPageEdits(tree, origin ?? written, text);
        const current = renderPage(board, tree, design);
        // If the board has changed too, and the page's original version is unknown, the two sets of changes cannot be
        // merged.
        const isOutdated = ![undefined, writtenDigest(current)].includes(writtenDigest(text));
        if (isOutdated) this.#log(`[design canvas] ${file} was changed, but so was its board, which is kept`);
        return isOutdated ? tree : applyPageEdits(tree, current, text);
      };
      await store.withFolder(this.#root, (folder) => folder.editBoard(board.id, edit));
      this.#versions.store(file, text);
      this.#pages.set(file, text);
      return board.id;
    }
    const { boardId: _none, ...added } = entry;
    const tree = pageToTree(text, entry.name);
    const id = await store.withFolder(this.#root, (folder) => folder.addBoard(added, tree));
    this.#pages.set(file, text);
    return id;
  }

  /**
   * Accepts a page that the mirror of another running app has written, and whose layers nobody has edited since.
   * Returns the board's id if the board has changed since then, so that its page must be rewritten.
   */
  async #acceptPage(file: string, text: string, board: DesignArtboard, design: Design): Promise<string | undefined> {
    this.#versions.store(file, text);
    this.#pages.set(file, text);
    const tree = await this.#readTree(board.id);
    if (!tree) return undefined;
    const html = renderPage(board, tree, design);
    await this.#previews.update(board.id, previewPage(html, board, tree, design), true);
    return digestOf(html) === digestOf(text) ? undefined : board.id;
  }

  /**
   * Skips a page that another program may still be writing, or in which Git has found a conflict. After a timeout, the
   * page is rewritten from its board.
   */
  #skipPartialPage(file: string, text: string, boardId: string | undefined): string | undefined {
    const partial = this.#partialPages.get(file);
    if (partial?.text === text) {
      if (!boardId || performance.now() - partial.since < PARTIAL_PAGE_MS) return undefined;
      this.#partialPages.delete(file);
      this.#pages.set(file, text);
      return boardId;
    }
    this.#partialPages.set(file, { text, since: performance.now() });
    const recheck = () =>
      this.#enqueue(() => this.#syncChanges({ design: [], canvas: [file] })).catch(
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
    const text = renderPage(board, tree, design);
    const written = this.#pages.get(file);
    const hasChanged = written !== text;
    // Leave a page that another program has just changed; its watcher triggers another pass.
    if (hasChanged && !(await this.#folder.replace(file, written, text))) return;
    this.#pages.set(file, text);
    this.#versions.store(file, text);
    this.#entries.set(board.id, entryKey(board));
    await this.#previews.update(board.id, previewPage(text, board, tree, design), hasChanged);
    await nextTurn(); // Lets the editor's saves run during a long pass.
  }

  async #readTree(id: string): Promise<DesignNode | undefined> {
    try {
      const text = await readText(artboardPath(this.#root, id), MAX_ARTBOARD_BYTES);
      return text === undefined ? undefined : parseArtboard(text);
    } catch {
      return undefined; // The editor reports the broken file.
    }
  }

  /** Deletes the pages of deleted boards, and outdated pages of boards whose page was renamed. */
  async #removeOldPages(manifest: DesignManifest): Promise<void> {
    const ids = new Set(allArtboards(manifest).map(({ id }) => id));
    for (const id of [...this.#entries.keys()]) if (!ids.has(id)) this.#entries.delete(id);
    const current = new Set([...ids].map(pageFile));
    for (const [file, text] of [...this.#pages]) {
      if (current.has(file)) continue;
      const isOurs = (await this.#folder.read(file)) === text;
      this.#pages.delete(file);
      if (!isOurs) continue; // Another program has changed this page, so it is imported as a new board.
      await this.#folder.remove(file);
      await this.#previews.remove(file.replace(/\.html?$/i, ""));
    }
  }
}

function renderPage(board: DesignArtboard, tree: DesignNode, { tokens, fonts }: Design): string {
  const { id, name, width, height, mode } = board;
  return addDigest(canvasPage({ id, title: name, tree, tokens, width, height, fonts, ...(mode && { mode }) }));
}

/** Returns the page for a board's preview. Its window is as tall as the board, so it must not use viewport units. */
function previewPage(page: string, board: DesignArtboard, tree: DesignNode, design: Design): RenderedPage {
  const size = { width: clampSide(board.width), height: clampSide(board.height) };
  if (!mayHaveViewportUnits(page)) return { html: page, ...size };
  const inPixels = unitsToPixels(board);
  const tokens = inPixels(design.tokens);
  return { html: renderPage(board, mapStyleValues(tree, inPixels), { ...design, tokens }), ...size };
}

function entryKey({ name, width, height, mode }: DesignArtboard): string {
  return JSON.stringify([name, width, height, mode]);
}
