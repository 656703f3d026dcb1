/** Matches a greater-than sign before a number at the start of a list item. */
const ITEM_COMPARISON_PATTERN = /^([ \t>]*(?:[-+*]|\d{1,9}[.)])[ \t]+)>(?=[= ]*[$€£]?\d)/gm;
const MARKED_LINES_PATTERN = /^(?: {0,3}>.*(?:\n|$))+/gm;
/** Matches the start of ">90 % of users", but not of "> 90 %" or ">1. First", which are quotes. */
const LINE_COMPARISON_PATTERN = /^( {0,3})>(?==?[$€£]?\d(?!\d*[.)]\s))/gm;

/** Escapes the sign in "- >90% uptime", which would begin a quote. `text` must not contain code. */
export function escapeComparisons(text: string): string {
  return text.replace(ITEM_COMPARISON_PATTERN, "$1\\>").replace(MARKED_LINES_PATTERN, (lines) => {
    const escaped = lines.replace(LINE_COMPARISON_PATTERN, "$1\\>");
    // If other lines still begin with ">", this is a quote in which one line begins with a number.
    return /^ {0,3}>/m.test(escaped) ? lines : escaped;
  });
}
