import { z } from "zod";
import type { Library } from "../library/library";
import { defineTool, type Tool } from "./tool";

/** Searches the local platform's stand-in for the web, a small collection of pages. */
export function createWebSearchTool(library: Library): Tool {
  return defineTool("web_search", z.object({ query: z.string().min(1) }), async ({ query }) => ({
    output: JSON.stringify({ query, results: library.search(query) }, null, 2),
  }));
}
