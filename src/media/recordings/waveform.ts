import type { InputAudioTrack } from "mediabunny";

export const WAVEFORM_BARS = 44;

const LOWEST_BAR = 0.08;
/**
 * Up to this duration, the whole recording is measured. In a longer one, each bar measures only the first second of its
 * part, because decoding an hour of audio would take long.
 */
const MAX_WHOLE_S = 60;
const EXCERPT_S = 1;

export interface Recording {
  /** The audio track. Its file is not kept in the page's memory, and is decoded during playback. */
  readonly track: InputAudioTrack;
  readonly duration: number;
  /** The height of each bar, from 0 to 1. */
  readonly peaks: readonly number[];
}

const recordings = new Map<string, Promise<Recording>>();

/** Fetches audio and measures its waveform. Results are cached for the page's lifetime; failures are not. */
export function decodeAudioWaveform(url: string): Promise<Recording> {
  const known = recordings.get(url);
  if (known) return known;
  const decoding = decodeRecording(url);
  recordings.set(url, decoding);
  decoding.catch(() => recordings.delete(url));
  return decoding;
}

async function decodeRecording(url: string): Promise<Recording> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`Recording unavailable (${response.status})`);
  const { ALL_FORMATS, BlobSource, Input } = await import("mediabunny");
  const input = new Input({ source: new BlobSource(await response.blob()), formats: ALL_FORMATS });
  const track = await input.getPrimaryAudioTrack();
  if (!track || !(await track.canDecode())) throw new Error("This browser cannot decode the recording");
  const duration = await track.computeDuration();
  return { track, duration, peaks: await measurePeaks(track, duration) };
}

/** The peak amplitude of each bar, relative to the loudest. */
async function measurePeaks(track: InputAudioTrack, duration: number): Promise<readonly number[]> {
  const { AudioBufferSink } = await import("mediabunny");
  const sink = new AudioBufferSink(track);
  const peaks = Array.from({ length: WAVEFORM_BARS }, () => 0);
  const barLength = duration / WAVEFORM_BARS;
  const isWhole = duration <= MAX_WHOLE_S;
  for (const start of isWhole ? [0] : peaks.map((_, bar) => bar * barLength)) {
    for await (const { buffer, timestamp } of sink.buffers(start, isWhole ? undefined : start + EXCERPT_S)) {
      for (const [index, sample] of buffer.getChannelData(0).entries()) {
        const bar = Math.floor((timestamp + index / buffer.sampleRate) / barLength);
        peaks[bar] = Math.max(peaks[bar] ?? 0, Math.abs(sample));
      }
    }
  }
  const loudest = Math.max(0.0001, ...peaks);
  return peaks.slice(0, WAVEFORM_BARS).map((peak) => Math.max(LOWEST_BAR, peak / loudest));
}
