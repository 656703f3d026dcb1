import { useEffect } from "react";
import { z } from "zod";
import { ConnectorsPanelHost } from "@/connectors";
import type { McpServer } from "@/connectors/mcp-servers/mcp-server";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPatch, registerPost, registerPut } from "@/orvane/backend/router/router";
import { validateMcpServer } from "@/orvane/backend/runtime/mcp/mcp-servers";
import { useDispatch } from "@/store";
import { Button } from "@/ui";
import type { ScriptedState } from "../server/scripted-state";
import { setUpServer as setUpConnectedApps } from "./connected-apps";

/** The dialog of the connected apps, showing the MCP servers. The app itself has no control that opens this view. */
export function Screen() {
  const dispatch = useDispatch();
  useEffect(() => dispatch({ type: "togglePlugins", open: true, surface: "mcp" }), [dispatch]);
  return (
    <main className="m-auto p-6">
      <Button onClick={() => dispatch({ type: "togglePlugins", open: true, surface: "mcp" })}>Open MCP servers</Button>
      <ConnectorsPanelHost />
    </main>
  );
}

interface SavedServer {
  readonly listed: McpServer;
  /** The environment variables or headers. They are never included in responses. */
  readonly secrets: Readonly<Record<string, string>>;
}

type Fields = Readonly<Record<string, unknown>>;

/**
 * Registers routes that, unlike the in-page backend, also support commands and configurations, and can test servers.
 */
export function setUpServer(state: ScriptedState): void {
  setUpConnectedApps(state);
  registerPatch("/api/config", async ({ body }) => {
    const { features } = await body();
    state.config = { ...state.config, features: { ...state.config.features, ...(features as object) } };
    return jsonResponse(state.config);
  });

  const saved = new Map<string, SavedServer>();
  const list = () => ({ servers: Array.from(saved.values(), ({ listed }) => listed) });
  const requireServer = (name: string) => {
    const server = saved.get(name);
    if (!server) throw new HttpError("No such MCP server", 404);
    return server;
  };
  const addServer = (name: string, fields: Fields) => {
    if (saved.has(name)) throw new HttpError(`A server named ${name} is already added`, 409);
    saved.set(name, readServer(name, fields));
  };
  addServer("docs", {
    enabled: true,
    url: "https://mcp.example.com/docs",
    headers: { Authorization: "Bearer sample" },
  });
  addServer("github", { command: "npx", args: ["-y", "github-mcp"], env: { GITHUB_TOKEN: "sample" } });

  registerGet("/api/mcp/servers", () => jsonResponse(list()));
  registerPost("/api/mcp/servers", async ({ body }) => {
    const { name, ...fields } = await body();
    addServer(String(name), fields);
    return jsonResponse(list());
  });
  registerPost("/api/mcp/servers/import", async ({ body }) => {
    const added = Object.entries(parseConfiguration(String((await body()).json)));
    for (const [name, fields] of added) addServer(name, fields);
    return jsonResponse({ ...list(), added: added.map(([name]) => name) });
  });
  registerPost("/api/mcp/servers/:name/test", ({ params }) =>
    jsonResponse(simulateConnection(requireServer(params.name))),
  );
  registerPut("/api/mcp/servers/:name", async ({ params, body }) => {
    const fields = await body();
    saved.set(params.name, readServer(params.name, fields, requireServer(params.name)));
    return jsonResponse(list());
  });
  registerPatch("/api/mcp/servers/:name", async ({ params, body }) => {
    const { listed, secrets } = requireServer(params.name);
    saved.set(params.name, { listed: { ...listed, enabled: (await body()).enabled === true }, secrets });
    return jsonResponse(list());
  });
  registerDelete("/api/mcp/servers/:name", ({ params }) => {
    saved.delete(params.name);
    return jsonResponse(list());
  });
}

const commandSchema = z.object({
  command: z.string(),
  args: z.array(z.string()).default([]),
  env: z.record(z.string(), z.union([z.string(), z.literal(true)])).default({}),
});

function readServer(name: string, fields: Fields, before?: SavedServer): SavedServer {
  const enabled = fields.enabled === true;
  if (fields.url !== undefined) {
    const { headers, ...address } = validateMcpServer(fields);
    return { listed: { name, enabled, ...address }, secrets: headers };
  }
  const { data } = commandSchema.safeParse(fields);
  if (!data) throw new HttpError(`${name} has neither a command nor a URL`);
  const { command, args, env } = data;
  const secrets = Object.entries(env).map(([key, value]) => [key, value === true ? before?.secrets[key] : value]);
  return { listed: { name, enabled, command, args, envKeys: Object.keys(env) }, secrets: Object.fromEntries(secrets) };
}

function parseConfiguration(json: string): Readonly<Record<string, Fields>> {
  const schema = z.object({ mcpServers: z.record(z.string(), z.record(z.string(), z.unknown())) });
  try {
    return schema.parse(JSON.parse(json)).mcpServers;
  } catch {
    throw new HttpError('Paste a JSON object with the member "mcpServers".');
  }
}

/** Simulates a connection test. It succeeds if no secret is empty, and returns one tool per argument or header. */
function simulateConnection({ listed, secrets }: SavedServer) {
  const missing = Object.keys(secrets).find((key) => !secrets[key]);
  if (missing) return { ok: false, error: `${missing} has no value.` };
  const names = "args" in listed ? listed.args : Object.keys(secrets);
  return { ok: true, tools: names.map((name) => ({ name })) };
}
