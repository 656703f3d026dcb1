import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { availableParallelism, tmpdir } from "node:os";
import { join } from "node:path";
import { readSound, SAMPLE_RATE } from "./read-sound";
import { runSpeechProgram } from "./speech-program";

/**
 * The maximum length of a piece in samples. Longer recordings are split into pieces that are recognised in parallel.
 */
const PIECE_MAX = 60 * SAMPLE_RATE;
const PARALLEL_MAX = Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2)));

/** The window in which loudness is measured to find pauses, in samples. */
const PAUSE_WINDOW = SAMPLE_RATE / 10;

/** Recogniser options that halve the time for long recordings, at the cost of a few words. */
const FASTER = ["-ds", "2", "-maxhmmpf", "3000", "-maxwpf", "5"];

/** Returns the English words in an Opus or WAV recording; empty for silence. Throws a `SpeechError`. */
export async function transcribe(recording: Uint8Array, signal?: AbortSignal): Promise<string> {
  return recogniseSpeech(await readSound(recording, signal), signal);
}

/** Like `transcribe`, for mono samples at `SAMPLE_RATE`. */
export async function recogniseSpeech(samples: Int16Array, signal?: AbortSignal): Promise<string> {
  if (samples.length === 0) return "";
  // Pass the audio as a file: the program cannot read the socket that Node.js provides as standard input.
  const folder = await mkdtemp(join(tmpdir(), "orvane-speech-"));
  const finished = new AbortController();
  const ending = AbortSignal.any([finished.signal, ...(signal ? [signal] : [])]);
  try {
    const split = splitAtPauses(samples);
    const pieces = split.entries();
    const isLong = split.length > 1;
    const options = isLong ? FASTER : [];
    const texts: string[] = [];
    const recognisePieces = async () => {
      // The workers share the iterator, so each takes the next piece.
      for (const [index, piece] of pieces) {
        const file = join(folder, `${index}.raw`);
        await writeFile(file, piece, { signal: ending });
        texts[index] = await runSpeechProgram("pocketsphinx_continuous", [...options, "-infile", file], {
          signal: ending,
          inBackground: isLong, // Prioritise short recordings, for which the user is waiting.
        });
      }
    };
    await Promise.all(Array.from({ length: PARALLEL_MAX }, recognisePieces));
    return texts.join(" ").replace(/\s+/g, " ").trim();
  } finally {
    finished.abort(); // After a failure, cancel the other pieces.
    await rm(folder, { recursive: true, force: true });
  }
}

/** Splits audio at the quietest moment in the second half of each piece, so that no word is cut. */
function splitAtPauses(samples: Int16Array): Int16Array[] {
  const pieces: Int16Array[] = [];
  let rest = samples;
  while (rest.length > PIECE_MAX) {
    let [cut, quietest] = [PIECE_MAX, Number.POSITIVE_INFINITY];
    for (let start = PIECE_MAX / 2; start < PIECE_MAX; start += PAUSE_WINDOW) {
      const loudness = rest.subarray(start, start + PAUSE_WINDOW).reduce((sum, sample) => sum + Math.abs(sample), 0);
      if (loudness < quietest) [cut, quietest] = [start + PAUSE_WINDOW / 2, loudness];
    }
    pieces.push(rest.subarray(0, cut));
    rest = rest.subarray(cut);
  }
  return [...pieces, rest];
}
