import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { availableParallelism, tmpdir } from "node:os";
import { join } from "node:path";
import { readSound, SAMPLE_RATE } from "./read-sound";
import { runSpeechProgram } from "./speech-program";

/** Longer sound is cut into pieces that are recognised in parallel. */
const PIECE_MAX = 60 * SAMPLE_RATE;
const PARALLEL_MAX = Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2)));

/** The window in which loudness is compared when looking for a pause. */
const PAUSE_WINDOW = SAMPLE_RATE / 10;

/** Halves the time of a long recording, at the cost of an occasional word. */
const FASTER = ["-ds", "2", "-maxhmmpf", "3000", "-maxwpf", "5"];

/** Returns the English words heard in an Opus or WAV recording; empty for silence. Throws a `SpeechError`. */
export async function transcribe(recording: Uint8Array, signal?: AbortSignal): Promise<string> {
  return recogniseSpeech(await readSound(recording, signal), signal);
}

/** Like `transcribe`, for mono samples at `SAMPLE_RATE`. */
export async function recogniseSpeech(samples: Int16Array, signal?: AbortSignal): Promise<string> {
  if (samples.length === 0) return "";
  // The program reads only files: it cannot open the socket that Node.js gives a child as its standard input.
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
          inBackground: isLong, // the replies that the user waits for come first
        });
      }
    };
    await Promise.all(Array.from({ length: PARALLEL_MAX }, recognisePieces));
    return texts.join(" ").replace(/\s+/g, " ").trim();
  } finally {
    finished.abort(); // after a failure, the other pieces are still being recognised
    await rm(folder, { recursive: true, force: true });
  }
}

/** Cuts at the quietest moment of each piece's second half, so that no word is lost. */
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
