/**
 * Normalises a tool name for comparison: lower case, no server prefix, "_" instead of "-". Runtimes report the same
 * tool as `web_search`, `mcp__tools__web-search` or `oc-web_search`.
 */
export function normalizedToolName(name: string): string {
  return name
    .toLowerCase()
    .replace(/^mcp__.*?__/, "")
    .replace(/^oc[-_]/, "")
    .replaceAll("-", "_");
}

/** Turns `mcp__tracker__create_issue` into "create issue", preserving case. */
export function toolWords(name: string): string {
  return name.replace(/^mcp__[^_]+__/, "").replace(/[_-]+/g, " ");
}
