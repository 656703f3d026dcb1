import { setImmediate as letOthersWork, setTimeout as wait } from "node:timers/promises";

const PIECES_AT_ONCE = 100;

/** The interval at which a longer pause is re-evaluated, so that a shortened one takes effect soon. */
const RECHECK_MS = 100;

/**
 * Emits the pieces `pause()` milliseconds apart. With a pause of 0 it does not wait, but still yields to the event loop
 * regularly.
 */
export async function streamPieces(
  pieces: readonly string[],
  pause: () => number,
  signal: AbortSignal,
  say: (piece: string) => void,
): Promise<void> {
  for (const [index, piece] of pieces.entries()) {
    signal.throwIfAborted();
    say(piece);
    const saidAt = performance.now();
    let left = pause();
    if (left <= 0 && index % PIECES_AT_ONCE === 0) await letOthersWork();
    for (; left > 0; left = Math.floor(pause() - (performance.now() - saidAt))) {
      await wait(Math.min(left, RECHECK_MS), undefined, { signal });
    }
  }
}

/** Splits text into words, but fenced blocks into lines, so that command output and examples stream quickly. */
export function wordsAndLines(text: string): string[] {
  const pieces = text.split(/^(`{3,}\n[\s\S]*?\n`{3,})$/m);
  return pieces.flatMap((piece, index) => (index % 2 === 1 ? piece.split(/(?<=\n)/) : splitWords(piece)));
}

const segmenter = new Intl.Segmenter(undefined, { granularity: "word" });

/**
 * Splits text into words with their trailing whitespace. Scripts written without spaces are split by `Intl.Segmenter`.
 */
export function splitWords(text: string): string[] {
  return (text.match(/\s*\S+\s*|\s+/g) ?? []).flatMap((word) =>
    /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u.test(word)
      ? Array.from(segmenter.segment(word), ({ segment }) => segment)
      : word,
  );
}
