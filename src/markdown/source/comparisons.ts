/**
 * Matches a greater-than sign before a number at the start of a list item or, if no space follows, of a line. "> 90 %"
 * may be a quote there.
 */
const COMPARISON_PATTERN = /^([ \t>]*(?:[-+*]|\d{1,9}[.)])[ \t]+)>(?=[= ]*[$€£]?\d)|^( {0,3})>(?==?[$€£]?\d)/gm;

/** Escapes the sign in "- >90% uptime", which would begin a quote. `text` must not contain code. */
export function escapeComparisons(text: string): string {
  return text.replace(COMPARISON_PATTERN, "$1$2\\>");
}
