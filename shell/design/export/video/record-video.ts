import type { DrawingBrowser } from "../../../host/drawing/drawing-browser";
import type { DrawingPage } from "../../../host/drawing/drawing-page";
import { boardDocument } from "../../capture/board-document";
import { waitForContent } from "../../capture/page-ready";
import { encoderPage } from "./encoder-page";
import { withWebmDuration } from "./webm-duration";

const FRAMES_PER_SECOND = 30;
const MAX_SIDE = 1920;
const JPEG_QUALITY = 90;
const PROGRESS_INTERVAL_MS = 100;

/** Holds the animations at their first frame until it is removed. */
const PAUSED = `<style id="paused">*,::before,::after{animation-play-state:paused!important}</style>`;
/** The board's shader script defines the function. */
const RESTART_SHADERS = "globalThis.__orvaneRestart?.()";

export interface VideoRequest {
  readonly html: string;
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
  readonly seconds: number;
}

export interface RecordingOptions {
  /** Ends the recording at once, with an error. */
  readonly signal: AbortSignal;
  /** Called with whole hundredths from 0 to 0.99 while recording, and with 1 when the video is being finished. */
  readonly onProgress: (progress: number) => void;
}

/**
 * Records a board as it plays, from the first frame of its animations. The painted frames go to a second page, whose
 * media recorder makes the WebM.
 */
export async function recordVideo(
  drawing: DrawingBrowser,
  { html, width, height, seconds }: VideoRequest,
  { signal, onProgress }: RecordingOptions,
): Promise<Buffer> {
  const fit = Math.min(1, MAX_SIDE / Math.max(width, height));
  const pages: DrawingPage[] = [];
  const closePages = () => Promise.all(pages.map((page) => page.close()));
  signal.addEventListener("abort", closePages);
  const openPage = async (size: { width: number; height: number; scale?: number }, content: string) => {
    signal.throwIfAborted();
    const page = await drawing.openPage(size);
    pages.push(page);
    signal.throwIfAborted();
    await page.load({ html: content });
    return page;
  };
  try {
    const document = boardDocument({ html: PAUSED + html, width, height, background: "#ffffff" });
    const board = await openPage({ width, height, scale: fit }, document);
    const size = { width: evenSide(width * fit), height: evenSide(height * fit) };
    const encoder = await openPage(
      { width: 64, height: 64 },
      encoderPage({ ...size, framesPerSecond: FRAMES_PER_SECOND }),
    );
    await waitForContent(board);
    await board.run(RESTART_SHADERS);
    const first = await board.capture({ format: "jpeg", quality: JPEG_QUALITY });
    await encoder.run(`orvaneFrame("${first.toString("base64")}")`);

    const frames = frameSender(encoder);
    const stopFrames = await board.screencast(JPEG_QUALITY, frames.take);
    await encoder.run("orvaneStart()");
    const startedAt = performance.now();
    await board.run(`document.getElementById("paused").remove(); ${RESTART_SHADERS}`);
    await Promise.race([frames.failed, waitWithProgress(seconds, signal, onProgress)]);
    const recorded = performance.now() - startedAt;
    await stopFrames();
    onProgress(1);
    const video = Buffer.from(String(await encoder.run("orvaneStop()")), "base64");
    if (video.length === 0) throw new Error("The video came out empty");
    return withWebmDuration(video, recorded);
  } finally {
    signal.removeEventListener("abort", closePages);
    await closePages();
  }
}

/** Sends one frame at a time. A newer frame replaces the one that waits. */
function frameSender(encoder: DrawingPage) {
  let waiting: string | undefined;
  let isSending = false;
  let fail: (error: unknown) => void;
  const failed = new Promise<never>((_resolve, reject) => {
    fail = reject;
  });
  failed.catch(() => {}); // The recording may have ended already.
  async function sendWaiting(): Promise<void> {
    if (isSending) return;
    isSending = true;
    try {
      while (waiting) {
        const frame = waiting;
        waiting = undefined;
        await encoder.run(`orvaneFrame("${frame}")`);
      }
    } catch (error) {
      fail(error);
    }
    isSending = false;
  }
  const take = (frame: string) => {
    waiting = frame;
    void sendWaiting();
  };
  return { take, failed };
}

async function waitWithProgress(
  seconds: number,
  signal: AbortSignal,
  onProgress: RecordingOptions["onProgress"],
): Promise<void> {
  const startedAt = performance.now();
  onProgress(0);
  let last = 0;
  await new Promise<void>((resolve, reject) => {
    const timer = setInterval(() => {
      const elapsed = (performance.now() - startedAt) / 1000;
      const percent = Math.floor(Math.min(0.99, elapsed / seconds) * 100);
      if (percent !== last) onProgress(percent / 100);
      last = percent;
      if (!signal.aborted && elapsed < seconds) return;
      clearInterval(timer);
      if (signal.aborted) reject(signal.reason);
      else resolve();
    }, PROGRESS_INTERVAL_MS);
  });
}

/** Encoders need even sides. */
function evenSide(length: number): number {
  return Math.max(2, Math.round(length / 2) * 2);
}
