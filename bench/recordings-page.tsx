import { decodeAudioWaveform } from "@/media/recordings/waveform";

declare global {
  /** Generates an hour of audio and returns its URL. */
  var createHourRecording: () => string;
  /** Computes the waveform of such a recording. Returns the size of its decoded samples in bytes. */
  var measureWaveformMemory: (url: string) => Promise<number>;
}

const HOUR_S = 3600;
const SAMPLE_RATE = 8000;
const HEADER_BYTES = 44;

globalThis.createHourRecording = () => {
  const minute = new Uint8Array(60 * SAMPLE_RATE).fill(0x90);
  return URL.createObjectURL(new Blob([wavHeader(HOUR_S * SAMPLE_RATE), ...Array.from({ length: 60 }, () => minute)]));
};

globalThis.measureWaveformMemory = async (url) => {
  const { duration } = await decodeAudioWaveform(url);
  if (Math.round(duration) !== HOUR_S) throw new Error(`The recording lasts ${duration} s`);
  return HOUR_S * SAMPLE_RATE * Float32Array.BYTES_PER_ELEMENT;
};

/** Returns the header of a WAV file with one channel and 8 bits per sample. */
function wavHeader(samples: number): ArrayBuffer {
  const view = new DataView(new ArrayBuffer(HEADER_BYTES));
  const write = (at: number, text: string) => {
    for (const [index, letter] of [...text].entries()) view.setUint8(at + index, letter.charCodeAt(0));
  };
  write(0, "RIFF");
  view.setUint32(4, HEADER_BYTES - 8 + samples, true);
  write(8, "WAVEfmt ");
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true); // PCM
  view.setUint16(22, 1, true);
  view.setUint32(24, SAMPLE_RATE, true);
  view.setUint32(28, SAMPLE_RATE, true);
  view.setUint16(32, 1, true);
  view.setUint16(34, 8, true);
  write(36, "data");
  view.setUint32(40, samples, true);
  return view.buffer;
}
