import type { ToolContext, ToolSet } from "../tools/tool";

/** `browser_do` and `zoravar_do`: whole jobs of several steps. */
export function createFastTools(_context: ToolContext): ToolSet {
  return { tools: {} };
}
