import { spawnSync } from "node:child_process";
import { readFileSync, writeFileSync } from "node:fs";
import type { Page } from "playwright-core";

/** The microphone tracks and audio contexts that the page has opened. All of them must end with the recording. */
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

/**
 * The silence at the start of each file. The microphone plays its file from the moment it is opened, which can be
 * seconds before the recording starts.
 */
const LEAD_IN_MS = 2000;
const BYTES_PER_MS = 32;
const WAV_HEADER_BYTES = 44;

/** Writes `text` as speech to a WAV file, after a silence. Returns the total length in milliseconds. */
export function speakInto(file: string, text: string, silenceMs = LEAD_IN_MS): number {
  spawnSync("flite", ["-voice", "rms", "-t", text, "-o", file]);
  const spoken = readFileSync(file);
  return writeSound(file, [Buffer.alloc(silenceMs * BYTES_PER_MS), spoken.subarray(WAV_HEADER_BYTES)]);
}

/** Appends the audio of one WAV file to another. Returns the total length in milliseconds. */
export function appendSound(file: string, added: string): number {
  return writeSound(
    file,
    [file, added].map((name) => readFileSync(name).subarray(WAV_HEADER_BYTES)),
  );
}

function writeSound(file: string, pieces: readonly Buffer[]): number {
  const sound = Buffer.concat(pieces);
  const header = readFileSync(file).subarray(0, WAV_HEADER_BYTES);
  header.writeUInt32LE(sound.length + WAV_HEADER_BYTES - 8, 4);
  header.writeUInt32LE(sound.length, 40);
  writeFileSync(file, Buffer.concat([header, sound]));
  return sound.length / BYTES_PER_MS;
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

/** Waits until the most recently opened microphone has played `milliseconds` of its file. */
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

/** Checks that all tracks and audio contexts end. */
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
