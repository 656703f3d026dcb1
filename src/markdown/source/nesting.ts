import { MAX_MARKDOWN_NESTING } from "@shared/values/markdown-complexity";
import type { Nodes } from "mdast";

/** Matches the delimiters of formulas and code blocks, the start of pictures, and definitions. */
const COSTLY_MARK_PATTERN = /\$+|\\[([]|!\[|\]:|`{3,}|~{3,}/g;

/**
 * Counts the marks of content that is slow to render. A formula takes the browser about a millisecond, a word almost
 * nothing.
 */
export function countCostlyMarks(text: string): number {
  return text.match(COSTLY_MARK_PATTERN)?.length ?? 0;
}

export function isNestedTooDeep(nodes: readonly Nodes[]): boolean {
  let level = nodes;
  for (let depth = 0; level.length > 0; depth += 1) {
    if (depth > MAX_MARKDOWN_NESTING) return true;
    level = level.flatMap((node) => ("children" in node ? node.children : []));
  }
  return false;
}
