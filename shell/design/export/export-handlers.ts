import { basename, join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import type { Dialogs } from "../../host/dialogs/dialogs";
import type { OffscreenBrowser } from "../../host/offscreen/offscreen-browser";
import type { PageMessages } from "../../host/page-messages";
import { BoardSnapshots } from "../capture/board-snapshots";
import { assetsIn, inlineAssets, inlineWebPictures } from "../capture/inline-assets";
import { SnapshotCache } from "../capture/snapshot-cache";
import type { DesignStore } from "../design-store";
import { downloadPicture } from "../web-services/download-picture";
import type { WebRequest } from "../web-services/web-request";
import {
  boardRequest,
  checkPictureSize,
  type ExportedContent,
  readPictureRequest,
  renderPicture,
} from "./export-picture";
import { chooseExportFile, saveExport } from "./save-target";
import { recordVideo } from "./video/record-video";

const DEFAULT_SECONDS = 5;
const DOWNLOAD_TIMEOUT_MS = 10_000;
/** Matches a blur of what is behind a layer, which neither PDF nor SVG files support. */
const BACKDROP_BLUR = /backdrop-filter:\s*blur\(/;
/** Matches characters that make an SVG file unreadable. Texts can contain them, for example when pasted from a PDF. */
const INVALID_IN_SVG = /[^\t\n\r -\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;
const videoRequest = boardRequest.extend({
  seconds: z.union([z.literal(3), z.literal(5), z.literal(10)]).catch(DEFAULT_SECONDS),
});

interface Services {
  readonly dialogs: Dialogs;
  readonly designs: DesignStore;
  readonly offscreen: OffscreenBrowser;
  readonly request: WebRequest;
  readonly dataFolder: string;
}

/** Exports resolve to null if the user cancels. */
export function registerExportHandlers(page: PageMessages, services: Services): void {
  const { dialogs, designs, offscreen, request: requestWeb, dataFolder } = services;
  const inlineImages = (folder: string, markup: string) =>
    inlineAssets(markup, (source) => designs.readAsset(folder, source));
  const downloadAsDataUrl = async (address: string) => {
    const signal = AbortSignal.timeout(DOWNLOAD_TIMEOUT_MS);
    const request: WebRequest = (url, init) => requestWeb(url, { ...init, signal });
    const { data, mimeType } = await downloadPicture(address, request, /^image\//);
    return `data:${mimeType};base64,${data}`;
  };
  const completeSvg = async (folder: string, drawing: string): Promise<ExportedContent> => {
    const { svg, missing } = await inlineWebPictures(await inlineImages(folder, drawing), downloadAsDataUrl);
    return {
      content: svg,
      missing: [...assetsIn(svg).map((source) => basename(decodeURIComponent(source))), ...missing],
    };
  };

  page.handle("design:export", async (raw) => {
    const request = readPictureRequest(raw);
    const { folder, format, scale, name } = request;
    if (format === "png") checkPictureSize(request);
    await designs.resolve(folder);
    const file = await chooseExportFile(dialogs, { name: scale > 1 ? `${name}@${scale}x` : name, extension: format });
    if (!file) return null;
    const { content, missing } =
      format === "svg" && request.svg
        ? await completeSvg(folder, request.svg)
        : await renderPicture(offscreen, { ...request, html: await inlineImages(folder, request.html) });
    await saveExport(file, typeof content === "string" ? content.replace(INVALID_IN_SVG, "") : content);
    const isBlurLost = format !== "png" && BACKDROP_BLUR.test(request.html);
    return { file, missing: isBlurLost ? [...missing, "the backdrop blur"] : missing };
  });

  /** Cancels the video recording in progress. There is at most one. */
  let recording: AbortController | undefined;
  page.handle("design:export-video", async (raw) => {
    const request = videoRequest.safeParse(raw).data;
    if (!request) throw new Error("Nothing to export");
    if (recording) throw new Error("A video is already recording");
    recording = new AbortController();
    const { signal } = recording;
    const onProgress = (progress: number) => page.send("design:video-progress", progress);
    try {
      await designs.resolve(request.folder);
      const file = await chooseExportFile(dialogs, { name: request.name, extension: "webm" });
      if (!file || signal.aborted) return null;
      const html = await inlineImages(request.folder, request.html);
      const { content, missing } = await recordVideo(offscreen, { ...request, html }, { signal, onProgress });
      if (signal.aborted) return null;
      await saveExport(file, content);
      return { file, missing };
    } catch (error) {
      if (signal.aborted) return null;
      throw error;
    } finally {
      recording = undefined;
    }
  });
  page.handle("design:cancel-video", () => {
    recording?.abort();
    return recording !== undefined;
  });

  const cache = new SnapshotCache(join(dataFolder, "design-snapshots"));
  cache.trim().catch(ignored("the next write tries again"));
  const snapshots = new BoardSnapshots({ designs, offscreen, cache });
  page.handle("design:board-snapshot", (request) => snapshots.render(request));
  page.handle("design:board-snapshots-cached", (folder, keys) => snapshots.cached(folder, keys));
}
