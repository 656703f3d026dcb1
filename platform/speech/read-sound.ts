import { setImmediate as nextTurn } from "node:timers/promises";
import {
  AudioSample,
  AudioSampleSink,
  BufferSource,
  CustomAudioDecoder,
  type EncodedPacket,
  Input,
  MP4,
  OGG,
  registerDecoder,
  WAVE,
  WEBM,
} from "mediabunny";
import { OpusDecoder } from "opus-decoder";
import { SpeechError } from "./speech-error";

/** The sample rate that the speech recogniser expects, in Hz. */
export const SAMPLE_RATE = 16_000;

/**
 * The minimum sample rate; telephones use the lowest common one, 8,000 Hz. A file of a few bytes could otherwise claim
 * to last for hours.
 */
const SAMPLE_RATE_MIN = 4000;
/** The maximum duration. It limits memory use, because a few megabytes of compressed silence can last for days. */
const HOURS_MAX = 3;

/**
 * After how many pieces to yield to the event loop. Decoding a long recording takes seconds, during which the platform
 * must serve other requests.
 */
const PIECES_PER_TURN = 5;

/** Decodes the first audio track of a WebM, Ogg, MP4 or WAV file to mono samples at `SAMPLE_RATE`. */
export async function readSound(bytes: Uint8Array, signal?: AbortSignal): Promise<Int16Array> {
  using input = new Input({ source: new BufferSource(bytes), formats: [WEBM, OGG, MP4, WAVE] });
  const track = await input.getPrimaryAudioTrack().catch((error) => {
    throw new SpeechError("unreadable", `This is not a WebM, Ogg, MP4 or WAV recording (${error.message})`);
  });
  if (!track) throw new SpeechError("unreadable", "The file has no sound");
  if (!(await track.canDecode())) {
    const codec = (await track.getCodec()) ?? "an unknown format";
    throw new SpeechError("unreadable", `Only Opus and WAV sound can be read; this is ${codec}`);
  }

  const pieces: Int16Array[] = [];
  let samplesLeft = HOURS_MAX * 3600 * SAMPLE_RATE;
  try {
    for await (const sample of new AudioSampleSink(track).samples()) {
      const { sampleRate, duration } = sample;
      samplesLeft -= duration * SAMPLE_RATE;
      if (sampleRate < SAMPLE_RATE_MIN) throw new SpeechError("unreadable", `A rate of ${sampleRate} Hz is no sound`);
      if (samplesLeft < 0) throw new SpeechError("unreadable", `The recording is longer than ${HOURS_MAX} hours`);
      pieces.push(toInt16(resample(toMono(sample), sampleRate)));
      sample.close();
      if (pieces.length % PIECES_PER_TURN === 0) await nextTurn();
      signal?.throwIfAborted();
    }
  } catch (error) {
    signal?.throwIfAborted();
    if (error instanceof SpeechError) throw error;
    // If the recording is truncated, use the pieces that could be decoded.
    if (pieces.length === 0) throw new SpeechError("unreadable", `The recording is damaged (${messageOf(error)})`);
  }
  return concat(pieces);
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

function toMono(sample: AudioSample): Float32Array {
  const { numberOfFrames, numberOfChannels } = sample;
  const mono = new Float32Array(numberOfFrames);
  const channel = new Float32Array(numberOfFrames);
  for (let planeIndex = 0; planeIndex < numberOfChannels; planeIndex++) {
    sample.copyTo(channel, { planeIndex, format: "f32-planar" });
    channel.forEach((value, index) => {
      mono[index] = (mono[index] ?? 0) + value / numberOfChannels;
    });
  }
  return mono;
}

/**
 * Resamples audio by averaging the source samples of each new sample. That also filters out frequencies above the new
 * rate's limit.
 */
function resample(samples: Float32Array, sampleRate: number): Float32Array {
  if (sampleRate === SAMPLE_RATE) return samples;
  const step = sampleRate / SAMPLE_RATE;
  return Float32Array.from({ length: Math.floor(samples.length / step) }, (_, index) => {
    const start = Math.floor(index * step);
    const covered = samples.subarray(start, Math.max(start + 1, Math.floor((index + 1) * step)));
    return covered.reduce((sum, sample) => sum + sample, 0) / covered.length;
  });
}

function toInt16(samples: Float32Array): Int16Array {
  return Int16Array.from(samples, (sample) => Math.max(-1, Math.min(1, sample)) * 0x7fff);
}

function concat(pieces: readonly Int16Array[]): Int16Array {
  const all = new Int16Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let offset = 0;
  for (const piece of pieces) {
    all.set(piece, offset);
    offset += piece.length;
  }
  return all;
}

/** An Opus decoder for Mediabunny, because Node.js has no audio decoders. */
class OpusPacketDecoder extends CustomAudioDecoder {
  #decoder: OpusDecoder<typeof SAMPLE_RATE> | undefined;

  static override supports(codec: string): boolean {
    return codec === "opus";
  }

  async init(): Promise<void> {
    this.#decoder = new OpusDecoder({ sampleRate: SAMPLE_RATE, channels: Math.min(2, this.config.numberOfChannels) });
    await this.#decoder.ready;
  }

  decode({ data, timestamp }: EncodedPacket): void {
    if (!this.#decoder) return;
    const { channelData, samplesDecoded, errors } = this.#decoder.decodeFrame(data);
    if (samplesDecoded === 0) throw new Error(errors[0]?.message ?? "an empty packet");
    const planes = new Float32Array(samplesDecoded * channelData.length);
    channelData.forEach((samples, index) => {
      planes.set(samples, index * samplesDecoded);
    });
    this.onSample(
      new AudioSample({
        data: planes,
        format: "f32-planar",
        numberOfChannels: channelData.length,
        sampleRate: SAMPLE_RATE,
        timestamp,
      }),
    );
  }

  flush(): void {}

  close(): void {
    this.#decoder?.free();
  }
}

registerDecoder(OpusPacketDecoder);
