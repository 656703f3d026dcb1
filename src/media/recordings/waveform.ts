export const WAVEFORM_BARS = 44;

const LOWEST_BAR = 0.08;

export interface Recording {
  readonly buffer: AudioBuffer;
  /** The height of each bar, from 0 to 1. */
  readonly peaks: readonly number[];
}

const recordings = new Map<string, Promise<Recording>>();

/** Fetches and decodes audio. Results are cached for the page's lifetime; failures are not. */
export function decodeAudioWaveform(url: string): Promise<Recording> {
  const known = recordings.get(url);
  if (known) return known;
  const decoding = decode(url);
  recordings.set(url, decoding);
  decoding.catch(() => recordings.delete(url));
  return decoding;
}

async function decode(url: string): Promise<Recording> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`Recording unavailable (${response.status})`);
  const context = new AudioContext();
  try {
    const buffer = await context.decodeAudioData(await response.arrayBuffer());
    return { buffer, peaks: peaksOf(buffer.getChannelData(0)) };
  } finally {
    void context.close();
  }
}

/** The peak amplitude of each bar, relative to the loudest. */
function peaksOf(samples: Float32Array): readonly number[] {
  const length = Math.max(1, Math.floor(samples.length / WAVEFORM_BARS));
  const peaks = Array.from({ length: WAVEFORM_BARS }, (_, bar) => {
    let peak = 0;
    for (const sample of samples.subarray(bar * length, (bar + 1) * length)) peak = Math.max(peak, Math.abs(sample));
    return peak;
  });
  const loudest = Math.max(0.0001, ...peaks);
  return peaks.map((peak) => Math.max(LOWEST_BAR, peak / loudest));
}
