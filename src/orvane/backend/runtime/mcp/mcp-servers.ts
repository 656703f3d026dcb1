import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import { cloudApi } from "../../platform/cloud-api";
import { optionalText } from "../../platform/lenient-fields";
import { undefinedIfForbidden, undefinedIfNotFound } from "../../platform/not-found";
import { HttpError } from "../../router/responses";
import { botIdOf } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { connectorsPath, parseListItems } from "../connectors/connector-records";
import { readBotPrefs } from "../preferences/bot-preferences";

const MCP_SERVERS_KEY = "orvanebot.mcp-servers.v1";
const SLUG_MAX = 48;

const serverSchema = z.object({
  name: z.string(),
  type: z.enum(["http", "sse"]).catch("http"),
  url: z.string(),
  /** The names of the HTTP headers. Their values are sent to the platform and never stored on this device. */
  headerKeys: z.array(z.string()).catch([]),
  enabled: z.boolean().catch(true),
});

/** A remote tool server, declared as a connector on the project of every visible bot. */
export type McpServer = z.infer<typeof serverSchema>;

const connectorSchema = z.object({ slug: z.string(), provider: optionalText, url: optionalText });

type Headers = Readonly<Record<string, string>>;

export function listMcpServers(): McpServer[] {
  return readStored(MCP_SERVERS_KEY, z.array(z.unknown()), []).flatMap(
    (entry) => serverSchema.safeParse(entry).data ?? [],
  );
}

/**
 * Applies `change` to the currently stored list, which may have changed during a platform request. Returns the new
 * list.
 */
export function updateMcpServers(change: (servers: McpServer[]) => McpServer[]): McpServer[] {
  writeStored(MCP_SERVERS_KEY, change(listMcpServers()));
  return listMcpServers();
}

export function mcpSlug(name: string): string {
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "_")
    .replace(/^_|_$/g, "");
  return slug.slice(0, SLUG_MAX) || "mcp";
}

export function visibleProjectIds(): string[] {
  return [...new Set(listBots().map(botIdOf))].filter((id) => !readBotPrefs(id).hidden);
}

/** Parses a server from a request body. Throws an `HttpError` if it is not a remote server. */
export function validateMcpServer(
  body: Readonly<Record<string, unknown>>,
): Pick<McpServer, "type" | "url" | "headerKeys"> & { readonly headers: Headers } {
  if (typeof body.command === "string") {
    throw new HttpError("Cloud bots can only use MCP servers reachable by URL. Pick “Remote (URL)”.");
  }
  const url = typeof body.url === "string" ? body.url.trim() : "";
  if (!/^https?:\/\//i.test(url)) throw new HttpError("Enter the server's URL (https://…).");
  const entries = Object.entries(z.record(z.string(), z.unknown()).catch({}).parse(body.headers));
  // `true` means "keep the saved value". That is impossible: a declaration replaces all headers, and this device has no
  // values.
  const kept = entries.filter(([, value]) => value === true).map(([name]) => name);
  if (kept.length > 0)
    throw new HttpError(`Enter the value of ${kept.join(", ")} again: saved headers can't be reused.`);
  const headers = Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === "string"),
  );
  return { type: body.type === "sse" ? "sse" : "http", url, headerKeys: Object.keys(headers), headers };
}

/**
 * Throws if declaring the server would replace an app or a colleague's server on a bot. A connector with the same URL
 * is no conflict: it may come from an earlier attempt that some bots accepted.
 */
export async function requireUnusedSlug({ name, url }: Pick<McpServer, "name" | "url">): Promise<void> {
  const lists = await Promise.all(
    visibleProjectIds().map((id) => cloudApi.get(`${connectorsPath(id)}/connectors`).catch(undefinedIfForbidden)),
  );
  const connectors = lists.flatMap((list) => parseListItems(list, "connectors", connectorSchema));
  const isReplaced = (connector: z.infer<typeof connectorSchema>) =>
    connector.slug === mcpSlug(name) && ((connector.provider ?? "mcp") !== "mcp" || (connector.url ?? url) !== url);
  if (connectors.some(isReplaced)) {
    throw new HttpError("Your bots already have another app or server with that name. Choose a different name.", 409);
  }
}

export function declareMcpServer({ name, url, type }: McpServer, headers: Headers): Promise<void> {
  const connector = { slug: mcpSlug(name), name, provider: "mcp", url, transport: type, headers, credential: "shared" };
  return callForEveryProject((connectors) => cloudApi.post(connectors, connector));
}

export function removeMcpServer(name: string): Promise<void> {
  return callForEveryProject((connectors) =>
    undefinedIfNotFound(cloudApi.delete(`${connectors}/${encodeURIComponent(mcpSlug(name))}`)),
  );
}

/**
 * Runs `call` for the project of each visible bot, one after another. It continues after a failure and finally throws
 * the first one.
 */
async function callForEveryProject(call: (connectorsPath: string) => Promise<unknown>): Promise<void> {
  const failures: string[] = [];
  for (const projectId of visibleProjectIds()) {
    await call(`${connectorsPath(projectId)}/connectors`).catch((error) => failures.push(reasonOf(error)));
  }
  if (failures.length > 0) throw new HttpError(`Orvane didn't accept it: ${failures[0]}`, 502);
}
