import { spawnSync } from "node:child_process";
import type { Page } from "playwright-core";

/** What the page has opened: `tracks` and `contexts` must be over after every ending. */
interface Listening {
  openedAt: number;
  readonly tracks: MediaStreamTrack[];
  readonly contexts: AudioContext[];
}

declare global {
  interface Window {
    listening: Listening;
  }
}

export const canSpeak = ["flite", "pocketsphinx_continuous"].every((program) => !spawnSync(program).error);

/** Writes `text` as speech to a WAV file and returns its length in milliseconds. */
export function speakInto(file: string, text: string): number {
  const { stderr } = spawnSync("flite", ["-voice", "rms", "-t", text, "-o", file]);
  if (stderr.length > 0) throw new Error(String(stderr));
  return (spawnSync("wc", ["-c", file]).stdout.toString().split(" ").map(Number)[0] ?? 0) / 32;
}

/** Records which microphone tracks and audio contexts the page opens from now on. */
export async function watchMicrophone(page: Page): Promise<void> {
  await page.evaluate(() => {
    const listening: Listening = { openedAt: 0, tracks: [], contexts: [] };
    window.listening = listening;
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await open(constraints);
      listening.tracks.push(...stream.getTracks());
      listening.openedAt = Date.now();
      return stream;
    };
    window.AudioContext = class extends AudioContext {
      constructor(options?: AudioContextOptions) {
        super(options);
        listening.contexts.push(this);
      }
    };
  });
}

/** Waits until the microphone, opened last, has heard `milliseconds` of its file. */
export async function waitUntilHeard(page: Page, milliseconds: number): Promise<void> {
  await page.waitForFunction(
    (length) => {
      const { openedAt, tracks } = window.listening;
      return tracks.at(-1)?.readyState === "live" && Date.now() - openedAt > length;
    },
    milliseconds + 500,
    { timeout: 60_000 },
  );
}

/** Fails unless every track and audio context ends. */
export async function expectMicrophoneReleased(page: Page): Promise<void> {
  await page.waitForFunction(() => {
    const { tracks, contexts } = window.listening;
    return (
      tracks.length > 0 &&
      tracks.every(({ readyState }) => readyState === "ended") &&
      contexts.every(({ state }) => state === "closed")
    );
  });
}
