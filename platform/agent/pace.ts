import { setImmediate as letOthersWork, setTimeout as wait } from "node:timers/promises";

const PIECES_AT_ONCE = 100;

/** Says the pieces one by one, `pause()` milliseconds apart; without a pause, as fast as they are taken. */
export async function sayOneByOne(
  pieces: readonly string[],
  pause: () => number,
  signal: AbortSignal,
  say: (piece: string) => void,
): Promise<void> {
  for (const [index, piece] of pieces.entries()) {
    signal.throwIfAborted();
    say(piece);
    const milliseconds = pause();
    if (milliseconds > 0) await wait(milliseconds, undefined, { signal });
    else if (index % PIECES_AT_ONCE === 0) await letOthersWork();
  }
}

/** Words, but whole lines of fenced blocks: output and examples are read at a glance. */
export function wordsAndLines(text: string): string[] {
  const pieces = text.split(/^(`{3,}\n[\s\S]*?\n`{3,})$/m);
  return pieces.flatMap((piece, index) => (index % 2 === 1 ? piece.split(/(?<=\n)/) : words(piece)));
}

const segmenter = new Intl.Segmenter(undefined, { granularity: "word" });

/** Whole words with the blanks after them; where a language writes none, its words all the same. */
export function words(text: string): string[] {
  return (text.match(/\s*\S+\s*|\s+/g) ?? []).flatMap((word) =>
    /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u.test(word)
      ? Array.from(segmenter.segment(word), ({ segment }) => segment)
      : word,
  );
}
