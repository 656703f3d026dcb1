import { ignored } from "@shared/errors/ignored";
import { BufferTarget, EncodedPacket, EncodedVideoPacketSource, Output, WebMOutputFormat } from "mediabunny";
import type { OffscreenBrowser } from "../../../host/offscreen/offscreen-browser";
import type { OffscreenPage } from "../../../host/offscreen/offscreen-page";
import { boardDocument } from "../../capture/board-document";
import { missingPictures, waitForContent } from "../../capture/page-ready";
import type { ExportedContent } from "../export-picture";
import { controlAnimatedImages } from "./animated-images";
import { type EncodedVideo, encoderScript } from "./encoder-script";

const FRAMES_PER_SECOND = 30;
const MAX_SIDE = 1920;
const JPEG_QUALITY = 90;

/** Pauses animations at their start until fonts and images have loaded. */
const PAUSED = "*,::before,::after{animation-play-state:paused!important}";
/**
 * Works around a bug of Chromium without a GPU: if an opaque layer covers one end of a shader's canvas, the other end
 * is missing. A canvas with a blur is always rendered completely, and this blur is too small to be visible.
 */
const WHOLE_SHADERS = "canvas{filter:blur(.01px)}";

export interface VideoRequest {
  readonly html: string;
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
  readonly seconds: number;
}

export interface RecordingOptions {
  /** Aborts the recording, which then rejects. */
  readonly signal: AbortSignal;
  /**
   * Called with the progress from 0 to 0.99, in steps of 0.01, and with 1 when recording ends and the video is being
   * finalised.
   */
  readonly onProgress: (progress: number) => void;
}

/**
 * Records a board's animations. Each frame is rendered at its exact time in the video, however long rendering takes, so
 * a slow computer produces the same video.
 */
export async function recordVideo(
  offscreen: OffscreenBrowser,
  { html, width, height, seconds }: VideoRequest,
  { signal, onProgress }: RecordingOptions,
): Promise<ExportedContent> {
  const fit = Math.min(1, MAX_SIDE / Math.max(width, height));
  const size = { width: evenSide(width * fit), height: evenSide(height * fit) };
  const pages: OffscreenPage[] = [];
  const closePages = () => Promise.all(pages.map((page) => page.close()));
  const openPage = async (pageSize: { width: number; height: number; scale?: number }, content: string) => {
    const page = await offscreen.openPage(pageSize);
    pages.push(page);
    signal.throwIfAborted();
    await page.load({ html: content });
    return page;
  };
  signal.addEventListener("abort", closePages);
  try {
    onProgress(0);
    const board = await openPage(
      { width, height, scale: fit },
      boardDocument({ html, width, height, background: "#ffffff", css: PAUSED + WHOLE_SHADERS }),
    );
    const encoder = await openPage({ width: 64, height: 64 }, "<!doctype html>");
    // Not part of the page's HTML: on a slow computer, creating a large canvas can take longer than the load timeout.
    await encoder.run(encoderScript({ ...size, framesPerSecond: FRAMES_PER_SECOND }));
    await waitForContent(board);
    const missing = await missingPictures(board);
    await board.run(`(${controlAnimatedImages})()`);
    await board.run(`(${preparePlayback})()`);

    const frameCount = seconds * FRAMES_PER_SECOND;
    let encoding: Promise<unknown> = Promise.resolve();
    for (let frame = 0, percent = 0; frame < frameCount; frame++) {
      const time = frame / FRAMES_PER_SECOND;
      await board.run(`orvaneShowTime(${time}); orvaneShowImages(${time})`);
      const picture = await board.capture({ format: "jpeg", quality: JPEG_QUALITY });
      // Wait for the encoding of the previous frame, which ran while this one was rendered.
      await encoding;
      encoding = encoder.run(`orvaneFrame("${picture.toString("base64")}")`);
      encoding.catch(ignored("it is awaited above and below"));
      const next = Math.floor((99 * (frame + 1)) / frameCount);
      if (next > percent) onProgress(next / 100);
      percent = next;
    }
    await encoding;
    onProgress(1);
    return { content: await createWebm((await encoder.run("orvaneFinish()")) as EncodedVideo, size), missing };
  } finally {
    signal.removeEventListener("abort", closePages);
    await closePages();
  }
}

/** Serialised into the board's page, so it must not reference anything else in this module. */
function preparePlayback(): void {
  const animations = document.getAnimations();
  for (const animation of animations) animation.pause();
  Object.assign(globalThis, {
    orvaneShowTime(seconds: number) {
      for (const animation of animations) animation.currentTime = seconds * 1000;
      // This function is defined by the board's shader script.
      (globalThis as { __orvaneShowTime?: (seconds: number) => void }).__orvaneShowTime?.(seconds);
    },
  });
}

async function createWebm(
  { codec, frames }: EncodedVideo,
  size: { width: number; height: number },
): Promise<Uint8Array> {
  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat(), target });
  const source = new EncodedVideoPacketSource(codec);
  output.addVideoTrack(source, { frameRate: FRAMES_PER_SECOND });
  await output.start();
  const decoderConfig = {
    codec: codec === "vp9" ? "vp09.00.40.08" : "vp8",
    codedWidth: size.width,
    codedHeight: size.height,
  };
  for (const [index, { data, isKeyFrame }] of frames.entries()) {
    const [at, duration] = [index / FRAMES_PER_SECOND, 1 / FRAMES_PER_SECOND];
    const packet = new EncodedPacket(Buffer.from(data, "base64"), isKeyFrame ? "key" : "delta", at, duration);
    await source.add(packet, { decoderConfig });
  }
  await output.finalize();
  if (!target.buffer || frames.length === 0) throw new Error("The video came out empty");
  return new Uint8Array(target.buffer);
}

/** Rounds a side to an even number, which video encoders require. */
function evenSide(length: number): number {
  return Math.max(2, Math.round(length / 2) * 2);
}
