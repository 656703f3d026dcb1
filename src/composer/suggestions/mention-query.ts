/** A name that is being typed after an "@". */
export interface TypedQuery {
  /** Where its sign stands. */
  readonly start: number;
  readonly query: string;
}

const LONGEST_QUERY = 64;

/** What is being typed after an "@" before the caret. Blanks belong to it: names have them. */
export function mentionQueryAt(text: string, caret: number): TypedQuery | null {
  const line = text.slice(Math.max(0, caret - LONGEST_QUERY - 2), caret);
  const at = line.lastIndexOf("@");
  if (at < 0) return null;
  const query = line.slice(at + 1);
  const start = caret - query.length - 1;
  const isAtStart = start === 0 || /\s/.test(text.charAt(start - 1));
  return isAtStart && query.length <= LONGEST_QUERY && !query.includes("\n") ? { start, query } : null;
}
