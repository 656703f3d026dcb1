/** Characters per second: a base, and more for every character that is waiting, so that the reveal never falls behind. */
const TYPEWRITER_BASE_RATE = 70;
const TYPEWRITER_STREAM_GAIN = 3.5;
const TYPEWRITER_FINISH_GAIN = 9;

/** How far a text is shown after some more time. At least one more character, and never past the target. */
export function advanceReveal(position: number, target: number, elapsedMs: number, streaming: boolean): number {
  const backlog = target - position;
  if (backlog <= 0) return target;
  const rate = TYPEWRITER_BASE_RATE + backlog * (streaming ? TYPEWRITER_STREAM_GAIN : TYPEWRITER_FINISH_GAIN);
  return Math.min(target, position + Math.max(1, (rate * elapsedMs) / 1000));
}

/** The nearest place up to `count` where no word is cut. A growing text never shows its last word, which may go on. */
export function cutAtWordEnd(text: string, count: number, streaming: boolean): number {
  if (count >= text.length && !streaming) return text.length;
  const end = Math.min(count, text.length);
  for (let cut = end; cut > 0; cut -= 1) {
    if (isWordEnd(text, cut)) return cut;
  }
  return end;
}

/** The blanks and the first word of a text, which are shown at once. */
export function firstWordLength(text: string): number {
  const start = text.search(/\S/);
  if (start < 0) return text.length;
  for (let end = start + 1; end < text.length; end += 1) {
    if (isWordEnd(text, end)) return end;
  }
  return text.length;
}

/** Scripts that are written without blanks between words. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}\u3000-\u303f\uff00-\uffef]/u;
/** What belongs to the character before it, or may not begin a line. */
const CLINGING = /^(?:\u200d|[\p{M}\p{Pe}\p{Pf}\u3001\u3002\uff01\uff0c\uff0e\uff1a\uff1b\uff1f\u30fc])/u;

/** Whether a word ends before the place: at a blank, and in scripts without blanks after any character. */
function isWordEnd(text: string, place: number): boolean {
  const after = text[place];
  if (after !== undefined && /\s/.test(after)) return true;
  const before = text[place - 1] ?? "";
  // Without the next character nobody knows yet whether something clings to this one.
  return after !== undefined && UNSPACED.test(before) && !CLINGING.test(after) && !/[\udc00-\udfff]/.test(after);
}
