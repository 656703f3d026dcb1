import type { Nodes } from "mdast";

/**
 * Deeper nesting of lists, quotes or emphasis could freeze or crash parsing and rendering. Real text never comes close.
 */
const MAX_NESTING = 60;

const NESTED_START_PATTERN = new RegExp(`^(?:[ \\t]*(?:[-+*>]|\\d{1,9}[.)])(?=[ \\t>])){${MAX_NESTING}}`, "m");

/** Checks the raw text, because the parser itself is slow on such lines. */
export function startsTooDeep(text: string): boolean {
  return NESTED_START_PATTERN.test(text);
}

export function isNestedTooDeep(nodes: readonly Nodes[]): boolean {
  let level = nodes;
  for (let depth = 0; level.length > 0; depth += 1) {
    if (depth > MAX_NESTING) return true;
    level = level.flatMap((node) => ("children" in node ? node.children : []));
  }
  return false;
}
