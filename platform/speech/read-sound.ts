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

/** Samples per second that the speech recogniser expects. */
export const SAMPLE_RATE = 16_000;

/** Telephones have the lowest rate in use, 8,000. A few bytes at a rate of 1 would be hours of sound. */
const SAMPLE_RATE_MIN = 4000;
/** Bounds the memory: a few megabytes of silence can last for days. */
const HOURS_MAX = 3;

/** Decoding a long recording takes a second or two; the platform must serve other requests meanwhile. */
const PIECES_PER_TURN = 5;

/** Decodes the first sound track of a WebM, Ogg, MP4 or WAV file into mono samples at `SAMPLE_RATE`. */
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
    // A recording that was cut off is still worth its beginning.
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

/** Averages the source samples that each new sample covers, which also filters out what the new rate cannot hold. */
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

/** Node.js has no audio decoders of its own. */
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
