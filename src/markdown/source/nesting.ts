import type { Nodes } from "mdast";

/**
 * A text can nest lists, quotes and emphasis so deeply that reading or drawing it would hold up the page or break it.
 * Nothing that is meant to be read comes near the limit.
 */
const DEEPEST_NESTING = 60;

const NESTED_START_PATTERN = new RegExp(`^(?:[ \\t]*(?:[-+*>]|\\d{1,9}[.)])(?=[ \\t>])){${DEEPEST_NESTING}}`, "m");

/** Tells it from the text alone, because the parser takes long for such lines. */
export function startsTooDeep(text: string): boolean {
  return NESTED_START_PATTERN.test(text);
}

export function isNestedTooDeep(nodes: readonly Nodes[]): boolean {
  let level = nodes;
  for (let depth = 0; level.length > 0; depth += 1) {
    if (depth > DEEPEST_NESTING) return true;
    level = level.flatMap((node) => ("children" in node ? node.children : []));
  }
  return false;
}
