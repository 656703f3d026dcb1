export interface McpTool {
  readonly server: string;
  readonly tool: string;
}

/** Parses the full name of a tool on a tool server, such as "mcp__orvane-design__canvas_view". */
export function parseMcpToolName(name: string): McpTool | undefined {
  const [, server, tool] = /^mcp__(.+?)__(.+)$/s.exec(name) ?? [];
  return server && tool ? { server, tool } : undefined;
}

/** Converts a tool's name to words for display: "orvane_canvas_view" becomes "Canvas view". */
export function toolNameForDisplay(name: string): string {
  const words = name
    .replace(/^(?:zendrel|orvane)[_.-]/i, "")
    .replace(/[_.-]+/g, " ")
    .trim();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** Formats a tool's arguments for the user, one per line. */
export function formatToolInput(input: Readonly<Record<string, unknown>>): string {
  return Object.entries(input)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}: ${typeof value === "string" ? value : JSON.stringify(value)}`)
    .join("\n");
}
