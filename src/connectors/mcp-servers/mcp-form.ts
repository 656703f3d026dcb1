import { type MessageKey, translate } from "@/lib/language/translate";
import { isUrlMcpServer, type McpServer, type McpUrlType } from "./mcp-server";

export interface McpServerForm {
  readonly name: string;
  /** "stdio" runs a command, "remote" connects to a URL. */
  readonly transport: "stdio" | "remote";
  readonly command: string;
  /** One argument per line. */
  readonly args: string;
  /** One "KEY=value" per line. */
  readonly env: string;
  readonly type: McpUrlType;
  readonly url: string;
  /** One "Name: value" per line. */
  readonly headers: string;
}

export const EMPTY_MCP_FORM: McpServerForm = {
  name: "",
  transport: "stdio",
  command: "",
  args: "",
  env: "",
  type: "http",
  url: "",
  headers: "",
};

const MCP_ENV_NAME_PATTERN = /^[A-Za-z_][A-Za-z0-9_]*$/;
const MCP_HEADER_NAME_PATTERN = /^[A-Za-z0-9!#$%&'*+.^_`|~-]{1,128}$/;

/** The values of headers or environment variables, by name. `true` keeps the value that the backend has stored. */
export type McpSecrets = Readonly<Record<string, string | true>>;

export type McpServerBody =
  | { readonly type: McpUrlType; readonly url: string; readonly headers: McpSecrets }
  | { readonly command: string; readonly args: readonly string[]; readonly env: McpSecrets };

/**
 * Converts the form to a request body, for the listed server that it changes or for a new one. Throws a user-facing
 * error if a field is not valid.
 */
export function buildMcpServerBody(form: McpServerForm, listed?: McpServer): McpServerBody {
  const name = form.name.trim();
  if (form.transport === "remote") {
    const url = form.url.trim();
    if (!name || !/^https?:\/\//i.test(url)) throw new Error(translate("mcp.err.nameAndUrl"));
    const savedNames = listed && isUrlMcpServer(listed) ? listed.headerKeys : [];
    return { type: form.type, url, headers: parseMcpHeaderLines(form.headers, savedNames) };
  }
  const command = form.command.trim();
  if (!name || !command) throw new Error(translate("mcp.err.nameAndCommand"));
  const savedNames = listed && !isUrlMcpServer(listed) ? listed.envKeys : [];
  return { command, args: splitMcpArgs(form.args), env: parseMcpEnvLines(form.env, savedNames) };
}

/** Fills the form from a listed server. Saved secrets appear as names without values. */
export function mcpServerToForm(server: McpServer): McpServerForm {
  const { name } = server;
  if (isUrlMcpServer(server)) {
    const { type, url, headerKeys } = server;
    const headers = headerKeys.map((key) => `${key}: `).join("\n");
    return { ...EMPTY_MCP_FORM, name, transport: "remote", type, url, headers };
  }
  const { command, args, envKeys } = server;
  return { ...EMPTY_MCP_FORM, name, command, args: args.join("\n"), env: envKeys.map((key) => `${key}=`).join("\n") };
}

function splitMcpArgs(text: string): readonly string[] {
  return linesOf(text);
}

export function parseMcpEnvLines(text: string, savedNames: readonly string[] = []): McpSecrets {
  return parseLines(text, savedNames, {
    separator: "=",
    namePattern: MCP_ENV_NAME_PATTERN,
    malformed: "mcp.env.useKeyValue",
    invalidName: "mcp.env.invalidName",
    duplicate: "mcp.env.duplicate",
  });
}

export function parseMcpHeaderLines(text: string, savedNames: readonly string[] = []): McpSecrets {
  return parseLines(text, savedNames, {
    separator: ":",
    trimsValues: true,
    namePattern: MCP_HEADER_NAME_PATTERN,
    malformed: "mcp.headers.useColon",
    invalidName: "mcp.headers.invalidName",
    duplicate: "mcp.headers.duplicate",
  });
}

interface LineFormat {
  readonly separator: "=" | ":";
  readonly trimsValues?: boolean;
  readonly namePattern: RegExp;
  readonly malformed: MessageKey;
  readonly invalidName: MessageKey;
  readonly duplicate: MessageKey;
}

function parseLines(text: string, savedNames: readonly string[], format: LineFormat): McpSecrets {
  const entries = new Map<string, string | true>();
  for (const line of linesOf(text)) {
    const end = line.indexOf(format.separator);
    if (end < 1) throw new Error(translate(format.malformed, { line }));
    const key = line.slice(0, end).trim();
    if (!format.namePattern.test(key)) throw new Error(translate(format.invalidName, { key }));
    if (entries.has(key)) throw new Error(translate(format.duplicate, { key }));
    const rest = line.slice(end + 1);
    const value = format.trimsValues ? rest.trim() : rest;
    entries.set(key, value === "" && savedNames.includes(key) ? true : value);
  }
  return Object.fromEntries(entries);
}

/** The trimmed lines, without empty ones. */
function linesOf(text: string): string[] {
  return text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter((line) => line !== "");
}
