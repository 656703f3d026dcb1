import { readFile } from "node:fs/promises";
import { setTimeout as sleep } from "node:timers/promises";
import { normalizeArtboard } from "@shared/design/artboard";
import { mayLoad } from "@shared/design/fonts/catalog";
import { type FontService, familySpec, googleFontsUrl } from "@shared/design/fonts/stylesheets";
import { withSharedLook } from "@shared/design/span-editing";
import type { DesignNode } from "@shared/design/types";
import { SNAPSHOT_DEVICES, type WebsiteImport } from "@shared/design/website-import";
import { isRecord } from "@shared/values/is-record";
import type { OffscreenBrowser } from "../../host/offscreen/offscreen-browser";
import { LoadError, type WebsitePage } from "../../host/offscreen/website-page";
import type { PageMessages } from "../../host/page-messages";
import type { DesignStore } from "../design-store";
import { fitBoardFile } from "./fit-board-file";
import { SNAPSHOT_MAX_HEIGHT, snapshotToArtboard } from "./snapshot-to-artboard";
import { snapshotUrl } from "./snapshot-url";
import { type SavePicture, storePictures } from "./store-pictures";
import { browserUserAgent, PHONE_USER_AGENT } from "./user-agents";
import type { WalkOptions } from "./walker/walk-page";

/** Load timeouts. A page with media and trackers may continue to load long after its content is visible. */
const LOAD_TIMES = { loadMs: 25_000, contentMs: 4000 };
/** Additional time for pages whose scripts render the content after loading. */
const SETTLE_MS = 800;
const READ_TIMEOUT_MS = 45_000;
const MAX_RECORDS = 20_000;
const FONT_SERVICE_TIMEOUT_MS = 2000;
const MAX_FONT_REQUESTS = 40;

interface Services {
  readonly designs: Pick<DesignStore, "writeAsset">;
  readonly offscreen: OffscreenBrowser;
  readonly fonts: Promise<FontService>;
  /** The path of the built script that runs in the website's page. */
  readonly walkerFile: string;
}

/** A new import cancels the previous one. */
export function registerWebsiteHandlers(page: PageMessages, services: Services): void {
  let importing = new AbortController();
  page.handle("design:import-website", (request) => {
    importing.abort();
    importing = new AbortController();
    const { signal } = importing;
    const cancelled = new Promise<null>((resolve) => signal.addEventListener("abort", () => resolve(null)));
    return Promise.race([snapshotWebsite(request, services, signal), cancelled]);
  });
  page.handle("design:cancel-import", () => importing.abort());
}

/** Loads a website and converts its visible content to a new artboard. Error messages are meant for the user. */
export async function snapshotWebsite(
  raw: unknown,
  { designs, offscreen, fonts, walkerFile }: Services,
  signal?: AbortSignal,
): Promise<WebsiteImport> {
  const request = isRecord(raw) ? raw : {};
  const url = snapshotUrl(request.url);
  const isPhone = request.device === "phone";
  const { width, viewport: height } = SNAPSHOT_DEVICES[isPhone ? "phone" : "zoravar"];
  const userAgent = isPhone ? () => PHONE_USER_AGENT : browserUserAgent;
  const walker = await readFile(walkerFile, "utf8");
  const page = await offscreen.openWebsite({ width, height, userAgent });
  const close = () => void page.close();
  signal?.addEventListener("abort", close);
  try {
    signal?.throwIfAborted();
    await page.load(url, LOAD_TIMES);
    await sleep(SETTLE_MS);
    const options = { width, maxHeight: SNAPSHOT_MAX_HEIGHT, maxRecords: MAX_RECORDS };
    const snapshot = await readPage(page, walker, options, await fonts);
    signal?.throwIfAborted();
    const save: SavePicture = (name, bytes) => designs.writeAsset(request.folder, name, bytes);
    const missing = await storePictures(snapshot, SNAPSHOT_MAX_HEIGHT, save);
    return { ...convertSnapshot(snapshot), missing };
  } catch (error) {
    if (error instanceof LoadError) throw new Error(`That page didn't load (${error.message})`, { cause: error });
    throw error;
  } finally {
    signal?.removeEventListener("abort", close);
    await page.close();
  }
}

async function readPage(
  page: WebsitePage,
  walker: string,
  options: Omit<WalkOptions, "servedFonts">,
  service: FontService,
): Promise<unknown> {
  const timeout = new AbortController();
  const tooLong = sleep(READ_TIMEOUT_MS, undefined, { signal: timeout.signal }).then(() => {
    throw new Error("The page took too long to read");
  });
  const read = async () => {
    const servedFonts = await findServedFonts(await page.run(walker, "walker.siteFonts()"), service);
    return page.run(walker, `walker.walkPage(${JSON.stringify({ ...options, servedFonts })})`);
  };
  return Promise.race([read(), tooLong]).finally(() => timeout.abort());
}

/** Returns the fonts that boards load from the font service. A site's security policy could block requests from it. */
async function findServedFonts(siteFonts: unknown, service: FontService): Promise<string[]> {
  const names = Array.isArray(siteFonts) ? siteFonts.map(String).filter(mayLoad).slice(0, MAX_FONT_REQUESTS) : [];
  const signal = AbortSignal.timeout(FONT_SERVICE_TIMEOUT_MS);
  const requests = names.map(async (name) => {
    const url = googleFontsUrl(service, familySpec({ name }));
    return url && (await fetch(url, { signal })).ok ? name : [];
  });
  const results = await Promise.allSettled(requests);
  return results.flatMap((result) => (result.status === "fulfilled" ? result.value : []));
}

function convertSnapshot(snapshot: unknown): Omit<WebsiteImport, "missing"> {
  // The page stays empty if the URL is a file download.
  const isEmpty = isRecord(snapshot) && snapshot.url === "about:blank";
  const board = snapshotToArtboard(isEmpty ? undefined : snapshot);
  const { tree, nodes } = fitBoardFile(withSharedLooks(normalizeArtboard(board.tree)), board.nodes);
  return { ...board, tree, nodes, truncated: board.truncated || nodes < board.nodes };
}

/** Moves the styles of links that are the whole text of a layer to that layer, where the panel changes them. */
function withSharedLooks(layer: DesignNode): DesignNode {
  if (layer.spans) return withSharedLook(layer);
  return layer.children ? { ...layer, children: layer.children.map(withSharedLooks) } : layer;
}
