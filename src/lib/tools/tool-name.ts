/**
 * A tool's own name as the classifiers compare it: in lower case, without the server that offers it, with "_" for "-".
 * Runtimes report one tool as `web_search`, `mcp__tools__web-search` or `oc-web_search`.
 */
export function normalizedToolName(name: string): string {
  return name
    .toLowerCase()
    .replace(/^mcp__.*?__/, "")
    .replace(/^oc[-_]/, "")
    .replaceAll("-", "_");
}

/** A tool's own name in words, as its runtime writes them: `mcp__tracker__create_issue` reads "create issue". */
export function toolWords(name: string): string {
  return name.replace(/^mcp__[^_]+__/, "").replace(/[_-]+/g, " ");
}
