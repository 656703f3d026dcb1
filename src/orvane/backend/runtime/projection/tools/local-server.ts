/** A server listening on a port of the bot's computer. */
export interface LocalServer {
  readonly port: number;
  readonly path: string;
}

const ADDRESS = /(?:https?:\/\/)?(?:localhost|127\.0\.0\.1|0\.0\.0\.0):(\d{2,5})(?!\d)(\/[^\s"'`<>)\]]*)?/;
/** Excludes values such as `API_URL=http://localhost:4000`, which name a server that the started one uses. */
const OWN_ADDRESS = new RegExp(`(?<!=["']?(?:https?://)?)${ADDRESS.source}`);
const PORT_ARGUMENT = /(?:http\.server\s+|--port[=\s]\s*|-p\s+|\bPORT=)(\d{2,5})\b/;
/** The last alternative matches a command that is left running in the background, such as `python app.py &`. */
const SERVES =
  /serve|http\.server|dev|start|preview|vite|next|nuxt|astro|uvicorn|gunicorn|flask|rails|php -S|\bPORT=|--port\b|\s&(?=[\s)]|$)/;

/** Whether a command may have started a server. */
export function mayStartServer(command: string): boolean {
  return SERVES.test(command);
}

/** Finds the server that a command starts, in the command or its output. An address takes precedence over a port. */
export function localServerFromText(...texts: readonly (string | undefined)[]): LocalServer | null {
  const text = texts.filter(Boolean).join("\n");
  const [, digits, path = "/"] = OWN_ADDRESS.exec(text) ?? PORT_ARGUMENT.exec(text) ?? ADDRESS.exec(text) ?? [];
  const port = Number(digits);
  return port >= 1 && port <= 65_535 ? { port, path } : null;
}

/** Whether the server that a command has started answers requests. Until then, its preview would show an error. */
export function isServing(port: number, command = "", output = ""): boolean {
  // Python's server starts at once, and prints its address only in a terminal.
  return /\bhttp\.server\b/.test(command) || new RegExp(`(?<!-)(?:port|\\bon|:):?\\s*${port}\\b`, "i").test(output);
}
