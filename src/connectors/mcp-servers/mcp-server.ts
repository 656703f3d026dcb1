/** An MCP server that the user has added. Its secrets are never listed, only their names. */
export type McpServer = McpUrlServer | McpCommandServer;

interface ListedServer {
  readonly name: string;
  readonly enabled: boolean;
}

export interface McpUrlServer extends ListedServer {
  readonly url: string;
  /** "http" is streamable HTTP, "sse" the older transport by server-sent events. */
  readonly type: McpUrlType;
  readonly headerKeys: readonly string[];
}

interface McpCommandServer extends ListedServer {
  readonly command: string;
  readonly args: readonly string[];
  readonly envKeys: readonly string[];
}

export type McpUrlType = "http" | "sse";

export function isUrlMcpServer(server: McpServer): server is McpUrlServer {
  return "url" in server;
}

/** The URL, or the command line. */
export function addressOf(server: McpServer): string {
  return isUrlMcpServer(server) ? server.url : [server.command, ...server.args].join(" ");
}
