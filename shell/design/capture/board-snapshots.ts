import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import type { OffscreenBrowser } from "../../host/offscreen/offscreen-browser";
import type { OffscreenPage, PageSize } from "../../host/offscreen/offscreen-page";
import type { DesignStore } from "../design-store";
import { boardDocument } from "./board-document";
import { assetsIn, inlineAssets } from "./inline-assets";
import { missingPictures, waitUntilStill } from "./page-ready";
import type { SnapshotCache } from "./snapshot-cache";

const MAX_SIDE = 20_000;
const MIN_WIDTH = 16;
const SNAPSHOT_MAX_WIDTH = 480;
/** How long the page is kept open for the next board. */
const IDLE_MS = 15_000;
const JPEG_QUALITY = 88;

const side = z.number().transform(Math.round).pipe(z.number().min(1).max(MAX_SIDE));

const snapshotRequest = z.object({
  folder: z.string(),
  html: z.string(),
  width: side,
  height: side,
  maxWidth: z
    .number()
    .transform((value) => Math.min(SNAPSHOT_MAX_WIDTH, Math.max(MIN_WIDTH, Math.round(value) || SNAPSHOT_MAX_WIDTH)))
    .catch(SNAPSHOT_MAX_WIDTH),
  key: z.string().catch(""),
});

type SnapshotRequest = z.output<typeof snapshotRequest>;

interface Services {
  readonly designs: DesignStore;
  readonly offscreen: OffscreenBrowser;
  readonly cache: SnapshotCache;
}

/** Renders and caches small pictures of boards, which the canvas shows when zoomed far out. */
export class BoardSnapshots {
  readonly #services: Services;
  /** Boards are rendered one after another, on one page. */
  #queue: Promise<unknown> = Promise.resolve();
  #page: OffscreenPage | undefined;
  #idle: NodeJS.Timeout | undefined;

  constructor(services: Services) {
    this.#services = services;
  }

  /**
   * Renders a board and caches the picture. Resolves to null if the request is invalid, or if an image of the design is
   * missing. A picture without one of the board's web images is not cached, because it would never show that image.
   */
  async render(raw: unknown): Promise<string | null> {
    const request = snapshotRequest.safeParse(raw).data;
    if (!request) return null;
    const folder = await this.#services.designs.resolve(request.folder);
    const rendered = this.#queue.then(() => this.#render({ ...request, folder }));
    this.#queue = rendered.catch(ignored("the caller gets the error through `rendered`"));
    const board = await rendered;
    if (!board) return null;
    const { picture, isComplete } = board;
    if (isComplete) {
      await this.#services.cache.write(folder, request.key, picture).catch(ignored("it is rendered again next time"));
    }
    return dataUrl(picture);
  }

  /** Returns cached pictures by key, as data URLs. */
  async cached(folder: unknown, keys: unknown): Promise<Readonly<Record<string, string>>> {
    const { designs, cache } = this.#services;
    const pictures = await cache.read(await designs.resolve(folder), Array.isArray(keys) ? keys : []);
    return Object.fromEntries(Object.entries(pictures).map(([key, picture]) => [key, dataUrl(picture)]));
  }

  async #render({ folder, html, width, height, maxWidth }: SnapshotRequest) {
    clearTimeout(this.#idle);
    try {
      const withImages = await inlineAssets(html, (source) => this.#services.designs.readAsset(folder, source));
      if (assetsIn(withImages).length > 0) return null;
      const page = await this.#pageOf({ width, height, scale: Math.min(1, maxWidth / width) });
      await page.replaceContent(boardDocument({ html: withImages, width, height, background: "#ffffff" }));
      await waitUntilStill(page);
      const isComplete = (await missingPictures(page)).length === 0;
      return { picture: await page.capture({ format: "jpeg", quality: JPEG_QUALITY }), isComplete };
    } catch (error) {
      await this.#closePage(); // Open a new page for the next board, in case this one is broken.
      throw error;
    } finally {
      clearTimeout(this.#idle);
      this.#idle = setTimeout(() => this.#closePage(), IDLE_MS).unref();
    }
  }

  async #pageOf(size: PageSize): Promise<OffscreenPage> {
    this.#page ??= await this.#services.offscreen.openPage(size);
    await this.#page.resize(size);
    return this.#page;
  }

  async #closePage(): Promise<void> {
    const page = this.#page;
    this.#page = undefined;
    await page?.close();
  }
}

function dataUrl(jpeg: Buffer): string {
  return `data:image/jpeg;base64,${jpeg.toString("base64")}`;
}
