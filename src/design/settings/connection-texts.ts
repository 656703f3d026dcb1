import type { DesignToolsConnection } from "@shared/bridge/design";

const SHOWN_CHARACTERS = 4;
const BULLET = "•";

export function maskKey(key: string): string {
  return key.length > 8 ? key.slice(0, SHOWN_CHARACTERS) + BULLET.repeat(12) : BULLET.repeat(key.length);
}

/** Returns the shell command that adds the design tools to a command-line agent. */
export function toolsCommandLine({ name, url, key }: DesignToolsConnection): string {
  return `claude mcp add --transport http ${name} ${url} --header "Authorization: Bearer ${key}"`;
}

/** Returns the content of an agent's `mcp.json`. */
export function toolsJsonConfig({ name, url, key }: DesignToolsConnection): string {
  const server = { url, headers: { Authorization: `Bearer ${key}` } };
  return JSON.stringify({ mcpServers: { [name]: server } }, null, 2);
}
