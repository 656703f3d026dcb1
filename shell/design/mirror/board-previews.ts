import { setTimeout as sleep } from "node:timers/promises";
import { assetSource } from "@shared/design/folder-layout";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import type { DesignCapture } from "../capture/capture-design-page";
import { type CanvasFolder, PREVIEWS_DIR, pageFile } from "./canvas-folder";

/** A board's page as this app renders it, which can differ from the file that another program has changed. */
export interface RenderedPage {
  readonly html: string;
  readonly width: number;
  readonly height: number;
}

export type CapturePage = (page: RenderedPage & { readonly file: string }) => Promise<DesignCapture>;

export interface BoardView {
  readonly id: string;
  /** The PNG in base64; null if the current version has not been rendered yet. */
  readonly png: string | null;
  readonly layout: string | null;
}

interface Preview {
  page: RenderedPage;
  /** Incremented at each change of the board's page. */
  revision: number;
  /** The revision that the preview files on disk show. */
  rendered: number;
  /**
   * The last revision that the background renderer tried, so that a page that cannot be rendered is not retried
   * forever.
   */
  tried: number;
  rendering?: Promise<boolean> | undefined;
}

/**
 * The pause between edits after which background rendering starts. Rendering uses so much processor time that saves
 * would take more than twice as long, and previews of a board being edited are outdated before they are finished.
 */
const QUIET_MS = 800;
const PARALLEL_CAPTURES = 4;

const pictureFile = (id: string) => `${PREVIEWS_DIR}/${id}.png`;
const layoutFile = (id: string) => `${PREVIEWS_DIR}/${id}.txt`;

/**
 * Renders and caches pictures and layout reports of one design's boards. Boards are rendered one at a time in the
 * background; requested ones come first. Previews that are older than their page are never returned.
 */
export class BoardPreviews {
  readonly #folder: CanvasFolder;
  readonly #capture: CapturePage;
  readonly #log: (text: string) => void;
  readonly #boards = new Map<string, Preview>();
  /** The timer of the pause between edits. */
  #timer: NodeJS.Timeout | undefined;
  #isWorking = false;
  #requests = 0;
  #isStopped = false;

  constructor(folder: CanvasFolder, capture: CapturePage, log: (text: string) => void) {
    this.#folder = folder;
    this.#capture = capture;
    this.#log = log;
  }

  /**
   * Call this after a board's page was written or read. If `hasChanged` is false, a preview of the same page stays
   * valid, even one that an earlier run left on disk.
   */
  async update(id: string, page: RenderedPage, hasChanged: boolean): Promise<void> {
    const known = this.#boards.get(id);
    if (known) {
      const isResized = known.page.width !== page.width || known.page.height !== page.height;
      if (hasChanged || isResized) Object.assign(known, { page, revision: known.revision + 1 });
    } else {
      const rendered = !hasChanged && (await this.#isCurrentOnDisk(id)) ? 1 : 0;
      this.#boards.set(id, { page, revision: 1, rendered, tried: rendered });
    }
    this.renderLater();
  }

  /** Call this after pictures of the design were replaced. The paths are relative to `design/`. */
  updatePictures(files: readonly string[]): void {
    const sources = files.map(assetSource);
    for (const board of this.#boards.values()) {
      if (sources.some((source) => board.page.html.includes(source))) board.revision += 1;
    }
    this.renderLater();
  }

  /**
   * Call this for a board whose file is broken. Its last preview stays on disk, but is no longer treated as current.
   */
  forget(id: string): void {
    this.#boards.delete(id);
  }

  async remove(id: string): Promise<void> {
    this.forget(id);
    await Promise.all([pictureFile(id), layoutFile(id)].map((file) => this.#folder.remove(file)));
  }

  /**
   * Call this on every edit of the design. It postpones background rendering; the render in progress finishes first.
   */
  renderLater(): void {
    clearTimeout(this.#timer);
    if (!this.#isStopped) this.#timer = setTimeout(() => this.#renderInBackground(), QUIET_MS);
  }

  /** Renders outdated boards among the given ones, for at most `timeoutMs`. Returns the previews of all. */
  async view(ids: readonly string[], timeoutMs: number): Promise<BoardView[]> {
    const waiting = [...ids];
    const renderWaiting = async () => {
      for (let id = waiting.shift(); id !== undefined && !this.#isStopped; id = waiting.shift()) {
        while (this.#isOutdated(id) && (await this.#render(id)));
      }
    };
    const timeout = new AbortController();
    this.#requests++;
    const rendered = Promise.all(Array.from({ length: PARALLEL_CAPTURES }, renderWaiting));
    await Promise.race([
      rendered,
      sleep(timeoutMs, undefined, { signal: timeout.signal }).catch(ignored("the preview was ready first")),
    ]);
    timeout.abort();
    waiting.length = 0;
    this.#requests--;
    this.renderLater();
    return Promise.all(ids.map((id) => this.#read(id)));
  }

  stop(): void {
    this.#isStopped = true;
    clearTimeout(this.#timer);
  }

  async #read(id: string): Promise<BoardView> {
    if (!this.#boards.has(id) || this.#isOutdated(id)) return { id, png: null, layout: null };
    const [png, layout] = await Promise.all([
      this.#folder.readBytes(pictureFile(id)).catch(ignored("the board has no preview yet")),
      this.#folder.read(layoutFile(id)).catch(ignored("the board has no preview yet")),
    ]);
    return { id, png: png?.toString("base64") ?? null, layout: layout ?? null };
  }

  #isOutdated(id: string): boolean {
    const board = this.#boards.get(id);
    return board !== undefined && board.rendered !== board.revision;
  }

  async #isCurrentOnDisk(id: string): Promise<boolean> {
    const [page, ...previews] = await Promise.all(
      [pageFile(id), pictureFile(id), layoutFile(id)].map((file) => this.#folder.writtenAt(file)),
    );
    return previews.every((time) => time > 0 && time >= (page ?? 0));
  }

  async #renderInBackground(): Promise<void> {
    this.#timer = undefined;
    if (this.#isWorking) return; // The loop that is already running picks up further boards.
    this.#isWorking = true;
    while (!this.#timer && !this.#isStopped && this.#requests === 0) {
      const next = [...this.#boards].find(
        ([, board]) => board.rendered !== board.revision && board.tried !== board.revision,
      );
      if (!next) break;
      const [id, board] = next;
      board.tried = board.revision;
      await this.#render(id);
    }
    this.#isWorking = false;
  }

  /** Renders a board. Resolves to false if that failed. */
  #render(id: string): Promise<boolean> {
    const board = this.#boards.get(id);
    if (!board) return Promise.resolve(false);
    board.rendering ??= this.#renderNow(id, board)
      .then(
        () => true,
        (error: unknown) => {
          if (!this.#isStopped) this.#log(`[design canvas] could not render ${id}: ${reasonOf(error)}`);
          return false;
        },
      )
      .finally(() => {
        board.rendering = undefined;
      });
    return board.rendering;
  }

  async #renderNow(id: string, board: Preview): Promise<void> {
    const { revision, page } = board;
    const { png, layout } = await this.#capture({ ...page, file: this.#folder.path(pageFile(id)) });
    if (png.length === 0) throw new Error("the picture is empty");
    // Discard the result if the page has changed meanwhile, because the outdated picture would look current.
    if (board.revision !== revision || this.#boards.get(id) !== board || this.#isStopped) return;
    await this.#folder.write(pictureFile(id), png);
    if (layout !== null) await this.#folder.write(layoutFile(id), layout);
    board.rendered = revision;
  }
}
