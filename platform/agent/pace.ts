import { setImmediate as letOthersWork, setTimeout as wait } from "node:timers/promises";

const WORDS_AT_ONCE = 100;

/** Says a text word by word, `pause()` milliseconds apart; without a pause it is said as fast as it is taken. */
export async function sayInWords(
  text: string,
  pause: () => number,
  signal: AbortSignal,
  say: (words: string) => void,
): Promise<void> {
  for (const [index, word] of words(text).entries()) {
    signal.throwIfAborted();
    say(word);
    const milliseconds = pause();
    if (milliseconds > 0) await wait(milliseconds, undefined, { signal });
    else if (index % WORDS_AT_ONCE === 0) await letOthersWork();
  }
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
