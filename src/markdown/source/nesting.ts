import type { Nodes } from "mdast";

/**
 * Deeper nesting of lists, quotes or emphasis could freeze or crash parsing and rendering. Real text never comes close.
 */
const MAX_NESTING = 60;

const NESTED_START_PATTERN = new RegExp(`^(?:[ \\t]*(?:[-+*>]|\\d{1,9}[.)])(?=[ \\t>])){${MAX_NESTING}}`, "m");

/** The parser would take minutes for a longer hostile paragraph, for example one of many "<!--". */
const MAX_PARAGRAPH_LENGTH = 10_000;
const BLANK_LINE_PATTERN = /\n[ \t>]*\r?\n/;

/** Checks the raw text, because the parser itself is slow on such lines and paragraphs. */
export function isTooComplex(text: string): boolean {
  return (
    NESTED_START_PATTERN.test(text) ||
    (text.length > MAX_PARAGRAPH_LENGTH &&
      text.split(BLANK_LINE_PATTERN).some(({ length }) => length > MAX_PARAGRAPH_LENGTH))
  );
}

/** Matches the delimiters of formulas and code blocks, the start of pictures, and definitions. */
const COSTLY_MARK_PATTERN = /\$+|\\[([]|!\[|\]:|`{3,}|~{3,}/g;

/** How much a text may cost the browser: a formula takes it about a millisecond, a word almost nothing. */
export function countCostlyMarks(text: string): number {
  return text.match(COSTLY_MARK_PATTERN)?.length ?? 0;
}

export function isNestedTooDeep(nodes: readonly Nodes[]): boolean {
  let level = nodes;
  for (let depth = 0; level.length > 0; depth += 1) {
    if (depth > MAX_NESTING) return true;
    level = level.flatMap((node) => ("children" in node ? node.children : []));
  }
  return false;
}
