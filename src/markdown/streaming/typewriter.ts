import { UNSPACED_SCRIPTS } from "@shared/values/unspaced-scripts";

/** The reveal speed in characters per second is the base rate plus gain × backlog, so it keeps up with any stream. */
const TYPEWRITER_BASE_RATE = 70;
const TYPEWRITER_STREAM_GAIN = 3.5;
const TYPEWRITER_FINISH_GAIN = 9;

/** The reveal position after `elapsedMs`. It advances by at least one character and never passes `target`. */
export function advanceReveal(position: number, target: number, elapsedMs: number, streaming: boolean): number {
  const backlog = target - position;
  if (backlog <= 0) return target;
  const rate = TYPEWRITER_BASE_RATE + backlog * (streaming ? TYPEWRITER_STREAM_GAIN : TYPEWRITER_FINISH_GAIN);
  return Math.min(target, position + Math.max(1, (rate * elapsedMs) / 1000));
}

/**
 * The last word boundary at or before `count`. While streaming, the text's final word is excluded, because it may be
 * incomplete.
 */
export function cutAtWordEnd(text: string, count: number, streaming: boolean): number {
  if (count >= text.length && !streaming) return text.length;
  const end = Math.min(count, text.length);
  for (let cut = end; cut > 0; cut -= 1) {
    if (isWordEnd(text, cut)) return cut;
  }
  return end;
}

/** The length of the leading whitespace and first word, which are shown immediately. */
export function firstWordLength(text: string): number {
  const start = text.search(/\S/);
  if (start < 0) return text.length;
  for (let end = start + 1; end < text.length; end += 1) {
    if (isWordEnd(text, end)) return end;
  }
  return text.length;
}

const UNSPACED = new RegExp(`[${UNSPACED_SCRIPTS}]`, "u");
/** Characters that combine with the previous one or must not start a line. */
const CLINGING = /^(?:\u200d|[\p{M}\p{Pe}\p{Pf}\u3001\u3002\uff01\uff0c\uff0e\uff1a\uff1b\uff1f\u30fc])/u;

/** Whether a word ends at this offset: before whitespace or, in unspaced scripts, after any character. */
function isWordEnd(text: string, place: number): boolean {
  const after = text[place];
  if (after !== undefined && /\s/.test(after)) return true;
  const before = text[place - 1] ?? "";
  // The next character must have arrived, because it might combine with this one.
  return after !== undefined && UNSPACED.test(before) && !CLINGING.test(after) && !/[\udc00-\udfff]/.test(after);
}
