import { createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { Socket } from "node:net";
import type { DesignToolsConnection } from "@shared/bridge/design";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import type { PageMessages } from "../../host/page-messages";
import type { DesignStore } from "../design-store";
import type { ViewBoards } from "../mirror/design-mirrors";
import { callDesignTool, DESIGN_TOOLS, toolError } from "./design-tools";
import { respondToRpc, rpcError } from "./json-rpc";

export interface ToolServerOptions {
  readonly store: Pick<DesignStore, "resolve" | "recentForAgents" | "reopenForAgents">;
  readonly view: ViewBoards;
  readonly secrets: {
    /** Whether the keyring is locked. `get` then resolves to null for stored secrets too. */
    readonly isLocked: boolean;
    get(name: string): Promise<string | null>;
    set(name: string, value: string): Promise<void>;
  };
  readonly log?: (text: string) => void;
}

/** The tool server entry for a design, as agents expect it in their configuration. */
export interface AgentToolServer {
  readonly type: "http";
  readonly url: string;
  readonly headers: { readonly Authorization: string };
  readonly alwaysLoad: true;
}

export type DesignToolServer = ReturnType<typeof createToolServer>;

const DESIGN_TOOLS_SERVER = "orvane-design";

const HOST = "127.0.0.1";
const TOOLS_KEY_SECRET = "design.tools.key";
const TOOLS_PORT_SECRET = "design.tools.port";
const ROUTE = /^\/mcp\/([0-9a-f]{16})$/;
const MAX_BODY_BYTES = 1_000_000;
const DEFAULT_PROTOCOL_VERSION = "2025-03-26";
const PARSE_ERROR = -32700;

/**
 * Lets agents on this computer access the boards of the user's designs over the Model Context Protocol. Each design has
 * its own URL, and one key gives access to all. URLs and key stay the same across restarts, until the user resets the
 * key.
 */
export function createToolServer({ store, view, secrets, log = console.warn }: ToolServerOptions) {
  let key = readKey();
  let listening: Promise<number> | undefined;
  /** The real paths of the designs used in this run, by the last segment of their URL. */
  const folders = new Map<string, string>();

  async function readKey(): Promise<string> {
    const kept = await readValue(TOOLS_KEY_SECRET);
    if (kept && /^[0-9a-f]{48}$/.test(kept)) return kept;
    return secrets.isLocked ? randomKey() : newKey();
  }

  async function newKey(): Promise<string> {
    const created = randomKey();
    await storeValue(TOOLS_KEY_SECRET, created);
    return created;
  }

  /**
   * Reads a stored value. Asks the user to unlock a locked keyring once more. If it stays locked, do not store a new
   * value, because agents outside the app use the stored one.
   */
  async function readValue(name: string): Promise<string | null> {
    return (await secrets.get(name)) ?? (secrets.isLocked ? secrets.get(name) : null);
  }

  /** Stores a value as a secret. If encryption is unavailable, the value lasts only for this run. */
  async function storeValue(name: string, value: string): Promise<void> {
    await secrets.set(name, value).catch(() => log(`[design tools] could not save ${name}`));
  }

  function listen(): Promise<number> {
    listening ??= startListening();
    listening.catch(() => {
      listening = undefined; // Lets the next call retry.
    });
    return listening;
  }

  async function startListening(): Promise<number> {
    const kept = Number(await readValue(TOOLS_PORT_SECRET));
    const isUsable = Number.isInteger(kept) && kept >= 1024 && kept <= 65_535;
    const server = createServer((request, response) => void respond(request, response));
    server.unref();
    const port = await listenOn(server, isUsable ? kept : 0).catch(async () => {
      // Another user's program may have taken the port, and agents outside the app may have sent it the key.
      await resetKey();
      return listenOn(server, 0);
    });
    if (port !== kept && !secrets.isLocked) await storeValue(TOOLS_PORT_SECRET, String(port));
    return port;
  }

  async function respond(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const send = (status: number, body?: unknown) => {
      response.writeHead(status, { "content-type": "application/json" });
      response.end(body === undefined ? "" : JSON.stringify(body));
    };
    const { socket } = request; // Read this first: the request loses its socket once its body has been read.
    try {
      const route = ROUTE.exec(request.url ?? "")?.[1];
      // Check the key first, so that an unauthorised request causes no work and reveals nothing.
      const isAllowed = isSameText(request.headers.authorization ?? "", `Bearer ${await key}`);
      const folder = route && isAllowed ? await folderOf(route) : undefined;
      if (!folder) return send(404, { error: "not found" });
      if (await isFromOtherUser(socket)) {
        log("[design tools] refused another user of this computer, who has the key");
        return send(404, { error: "not found" });
      }
      if (request.method !== "POST") return send(405, { error: "POST only" });
      const text = await readBody(request);
      if (text === undefined) return void socket.destroy();

      let body: unknown;
      try {
        body = JSON.parse(text);
      } catch {
        return send(400, rpcError(null, PARSE_ERROR, "Parse error"));
      }
      const result = await respondToRpc(body, (method, parameters) => callMethod(method, parameters, folder));
      send(result === undefined ? 202 : 200, result);
    } catch (error) {
      log(`[design tools] a request failed: ${reasonOf(error)}`);
      socket.destroy();
    }
  }

  /**
   * Returns the folder for a URL segment. Also searches the recent designs of earlier runs, and allows access to a
   * design found there.
   */
  async function folderOf(route: string): Promise<string | undefined> {
    const known = folders.get(route);
    if (known) return known;
    const currentKey = await key;
    const recent = await store.recentForAgents().catch(ignored("the caller learns that the design is unknown", []));
    const match = recent.find((folder) => routeOf(currentKey, folder) === route);
    const folder =
      match && (await store.reopenForAgents(match).catch(ignored("the caller learns that the design is unknown")));
    if (folder && currentKey === (await key)) folders.set(route, folder);
    return folder;
  }

  function callMethod(
    method: string,
    parameters: Readonly<Record<string, unknown>>,
    folder: string,
  ): Promise<unknown> | undefined {
    switch (method) {
      case "initialize":
        return Promise.resolve({
          protocolVersion:
            typeof parameters.protocolVersion === "string" ? parameters.protocolVersion : DEFAULT_PROTOCOL_VERSION,
          capabilities: { tools: {} },
          serverInfo: { name: DESIGN_TOOLS_SERVER, version: "1.0.0" },
        });
      case "ping":
        return Promise.resolve({});
      case "tools/list":
        return Promise.resolve({ tools: DESIGN_TOOLS });
      case "tools/call": {
        const input = isRecord(parameters.arguments) ? parameters.arguments : {};
        return callDesignTool(parameters.name, input, folder, view).catch((error) => toolError(reasonOf(error)));
      }
      default:
        return undefined;
    }
  }

  /** Returns the connection data for an agent outside the app. Rejects unless the user has opened the folder. */
  async function connection(folder: unknown): Promise<DesignToolsConnection> {
    const root = await store.resolve(folder);
    const port = await listen();
    const currentKey = await key;
    const route = routeOf(currentKey, root);
    folders.set(route, root);
    return { name: DESIGN_TOOLS_SERVER, url: `http://${HOST}:${port}/mcp/${route}`, key: currentKey };
  }

  async function resetKey(): Promise<void> {
    key = newKey();
    folders.clear();
    await key;
  }

  return {
    connection,
    resetKey,
    /** Returns the tool server entry for an agent that the app starts for a design. */
    async configFor(folder: unknown): Promise<AgentToolServer> {
      const { url, key: currentKey } = await connection(folder);
      return { type: "http", url, headers: { Authorization: `Bearer ${currentKey}` }, alwaysLoad: true };
    },
    /** Starts listening if there is a recent design, so that agents can connect before design mode is opened. */
    async start(): Promise<void> {
      try {
        if ((await store.recentForAgents()).length > 0) await listen();
      } catch (error) {
        log(`[design tools] the tool server did not start: ${reasonOf(error)}`);
      }
    },
  };
}

/** Registers the channels through which the design settings show and reset the connection. */
export function registerToolServerHandlers(page: PageMessages, server: DesignToolServer): void {
  page.handle("design:tools-connection", server.connection);
  page.handle("design:tools-reset-key", async (folder) => {
    await server.resetKey();
    return server.connection(folder);
  });
}

function randomKey(): string {
  return randomBytes(24).toString("hex");
}

/** Derives the last segment of a design's URL from the key, so that it is stable, and changes when the key is reset. */
function routeOf(key: string, folder: string): string {
  return createHmac("sha256", key).update(folder).digest("hex").slice(0, 16);
}

function listenOn(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, HOST, () => {
      server.off("error", reject);
      server.on("error", () => {}); // Ignore connections that could not be accepted; the client retries.
      const address = server.address();
      resolve(typeof address === "object" && address ? address.port : port);
    });
  });
}

/**
 * Returns whether another user of this computer, except root, opened the connection. While the app is closed, others
 * can listen on its port and receive the key from the user's agents. Only Linux reports whose connection it is.
 */
async function isFromOtherUser({ remotePort = 0, localPort = 0 }: Socket): Promise<boolean> {
  const tables = ["/proc/net/tcp", "/proc/net/tcp6"].map((path) =>
    readFile(path, "utf8").catch(ignored("other systems have no such table", "")),
  );
  const hex = (port: number) => port.toString(16).toUpperCase().padStart(4, "0");
  // The peer's row: its address, ours, four other columns, and the user's id.
  const row = new RegExp(`:${hex(remotePort)} \\w+:${hex(localPort)} (?:\\S+ +){4}(\\d+)`, "g");
  const owners = [...(await Promise.all(tables)).join("").matchAll(row)].map(([, owner]) => Number(owner));
  return owners.some((owner) => owner !== 0 && owner !== process.getuid?.());
}

/** Reads a request's body. Resolves to undefined if it is too large. */
async function readBody(request: IncomingMessage): Promise<string | undefined> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request) {
    length += chunk.length;
    if (length > MAX_BODY_BYTES) return undefined;
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString();
}

function isSameText(one: string, other: string): boolean {
  const [first, second] = [Buffer.from(one), Buffer.from(other)];
  return first.length === second.length && timingSafeEqual(first, second);
}
