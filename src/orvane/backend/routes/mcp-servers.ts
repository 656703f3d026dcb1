import { errorResponse, HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPatch, registerPost, registerPut } from "../router/router";
import {
  declareMcpServer,
  listMcpServers,
  type McpServer,
  mcpSlug,
  removeMcpServer,
  requireUnusedSlug,
  updateMcpServers,
  validateMcpServer,
  visibleProjectIds,
} from "../runtime/mcp/mcp-servers";

export function registerMcpRoutes(): void {
  registerGet("/api/mcp/servers", () => jsonResponse({ servers: listMcpServers() }));
  registerGet("/api/mcp/servers/:name", ({ params }) => jsonResponse({ server: requireServer(params.name) }));

  registerPost("/api/mcp/servers", async ({ body }) => {
    const fields = await body();
    const name = typeof fields.name === "string" ? fields.name.trim() : "";
    if (!name) throw new HttpError("Give the server a name");
    const isOther = (server: McpServer) => mcpSlug(server.name) !== mcpSlug(name);
    if (!listMcpServers().every(isOther)) throw new HttpError("A server with that name is already added", 409);
    const { headers, ...address } = validateMcpServer(fields);
    if (visibleProjectIds().length === 0) throw new HttpError("Add a bot first: MCP servers are added to your bots.");
    const server = { name, ...address, enabled: true };
    await requireUnusedSlug(server);
    await declareMcpServer(server, headers);
    return jsonResponse({ servers: updateMcpServers((servers) => [...servers.filter(isOther), server]) });
  });

  registerPut("/api/mcp/servers/:name", async ({ params, body }) => {
    const stored = requireServer(params.name);
    const { headers, ...address } = validateMcpServer(await body());
    // Declaring a server also enables it. For a server with headers, there is no other way to enable it.
    const server = { ...stored, ...address, enabled: true };
    await declareMcpServer(server, headers);
    return replaceServer(server);
  });

  registerPatch("/api/mcp/servers/:name", async ({ params, body }) => {
    const server = requireServer(params.name);
    const { enabled } = await body();
    if (enabled === false) await removeMcpServer(server.name);
    else if (enabled === true && server.headerKeys.length === 0) {
      await requireUnusedSlug(server);
      await declareMcpServer(server, {});
    } else throw new HttpError("Edit the server and enter its headers again to turn it back on");
    return replaceServer({ ...server, enabled });
  });

  registerDelete("/api/mcp/servers/:name", async ({ params }) => {
    const isKept = ({ name }: McpServer) => name !== params.name;
    // Remove the connector only if the server is in the list. Otherwise, it may belong to another server, whose name
    // has the same slug.
    if (!listMcpServers().every(isKept)) await removeMcpServer(params.name);
    return jsonResponse({ servers: updateMcpServers((servers) => servers.filter(isKept)) });
  });

  registerPost("/api/mcp/servers/import", () =>
    errorResponse("Import isn't available yet: add each server by its URL.", 501),
  );
  registerPost("/api/mcp/servers/:name/test", () =>
    jsonResponse({
      ok: false,
      error:
        "Orvane checks the server from your bot's computer the first time a bot uses it. Ask a bot: “list the tools of this MCP server”.",
    }),
  );
}

function requireServer(name: string): McpServer {
  const server = listMcpServers().find((candidate) => candidate.name === name);
  if (!server) throw new HttpError("No such MCP server", 404);
  return server;
}

function replaceServer(changed: McpServer): Response {
  const servers = updateMcpServers((all) => all.map((server) => (server.name === changed.name ? changed : server)));
  return jsonResponse({ servers });
}
