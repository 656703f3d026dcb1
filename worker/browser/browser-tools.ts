import type { ToolContext, ToolSet } from "../tools/tool";

/** The `browser_*` tools. */
export function createBrowserTools(_context: ToolContext): ToolSet {
  return { tools: {} };
}
