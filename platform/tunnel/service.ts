import { isTunnelMethod, TUNNEL_METHODS, type TunnelMethod } from "@shared/this-pc/tunnel-methods";
import { type TunnelPermissionRequest, tunnelCapability } from "@shared/this-pc/tunnel-protocol";
import { type Context, Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import { rejectUpgrade } from "../computer/http/sockets";
import type { ConnectorHandler } from "../connectors/bot-connectors";
import type { Platform, Service } from "../platform";
import { hostName } from "../server/hosts";
import { jsonBody } from "../server/json-body";
import { type ComputerAccess, computerConnector } from "./computer-connector";
import { neededPermission, permissionsCover } from "./needed-permission";
import { openPermissionRequests } from "./permission-requests";
import { openTunnels, permissionSchema, type Tunnel } from "./tunnels";
import { acceptWorkers } from "./worker-connections";
import { TunnelError } from "./worker-link";

const PATH = "/v1/tunnel";

const capabilities = z.array(tunnelCapability).transform((all) => [...new Set(all)]);
const newTunnel = z.object({ name: z.string().trim().min(1).max(200), capabilities });
/** The HTTP status for each error code of a failed call. All other codes yield 500. */
const STATUS: Readonly<Record<string, 400 | 403 | 502 | 504>> = {
  OFFLINE: 502,
  TIMEOUT: 504,
  NOT_SHARED: 403,
  INVALID_ARGUMENTS: 400,
};

export interface TunnelService extends Service {
  /** Handles the calls of bots to their users' computers. */
  readonly connector: ConnectorHandler;
}

/** The service that connects paired computers: pairing, permissions, and calls over each computer's tunnel. */
export function openTunnelService(
  { records }: Pick<Platform, "records">,
  access: Pick<ComputerAccess, "tunnelIdsOf" | "metadataOf" | "isSharedInRoom">,
): TunnelService {
  const tunnels = openTunnels(records);
  const workers = acceptWorkers(tunnels, (tunnelId) => requests.resend(tunnelId));
  const requests = openPermissionRequests(tunnels, workers.send);
  const api = new Hono<SignedIn>();

  api.post("/tunnel/connections", jsonBody(newTunnel), (context) => {
    const { tunnel, token } = tunnels.create({ ownerId: context.var.user.userId, ...context.req.valid("json") });
    return context.json({ tunnelId: tunnel.tunnelId, setupToken: token }, 201);
  });

  api.get("/tunnel/connections/:tunnelId", (context) => context.json(describeTunnel(requireTunnel(context))));

  api.patch("/tunnel/connections/:tunnelId", jsonBody(z.object({ capabilities })), (context) => {
    const wanted = context.req.valid("json").capabilities;
    return context.json(describeTunnel(tunnels.setCapabilities(requireTunnel(context), wanted)));
  });

  api.get("/tunnel/permissions/:tunnelId", (context) =>
    context.json(requireTunnel(context).permissions.map((permission) => ({ ...permission, status: "active" }))),
  );

  api.post("/tunnel/permissions/:tunnelId", jsonBody(permissionSchema), (context) => {
    const permission = context.req.valid("json");
    tunnels.grant(requireTunnel(context), permission);
    return context.json({ ...permission, status: "active" }, 201);
  });

  api.post("/tunnel/permission-requests/:requestId/approve", jsonBody(z.object({ scope: z.unknown() })), (context) => {
    const request = requireRequest(context);
    const { scope } = context.req.valid("json");
    const permission = permissionSchema.safeParse({ capability: request.capability, scope });
    if (!permission.success) return context.json({ message: "Nothing was allowed: the scope names no folder" }, 400);
    requests.decide(request, permission.data);
    return context.json({});
  });

  api.post("/tunnel/permission-requests/:requestId/deny", (context) => {
    requests.decide(requireRequest(context));
    return context.json({});
  });

  /** Reads and writes files on the computer for the user's own apps on other devices. */
  api.post(
    "/tunnel/rpc/:tunnelId",
    jsonBody(z.object({ method: z.string(), params: z.unknown() })),
    async (context) => {
      const tunnel = requireTunnel(context);
      const { method, params } = context.req.valid("json");
      const args = isFileMethod(method) ? TUNNEL_METHODS[method].safeParse(params) : undefined;
      if (!isFileMethod(method) || !args?.success) {
        return context.json({ message: `${method} can't be called this way`, code: "invalid_request" }, 400);
      }
      const call = { method, args: args.data };
      const platform = workers.platformOf(tunnel.tunnelId);
      if (platform === undefined) return context.json({ message: `${tunnel.name} is not connected` }, 502);
      const needs = neededPermission(call, platform);
      if (needs && !permissionsCover(tunnel.permissions, needs, platform)) {
        return context.json({ message: `This is not shared on ${tunnel.name}`, code: "permission_denied" }, 403);
      }
      try {
        return context.json({ result: await workers.call(tunnel, call, context.req.raw.signal) });
      } catch (error) {
        if (!(error instanceof TunnelError)) throw error;
        // Clients detect a missing file by this exact text.
        const message = error.code === "NOT_FOUND" ? "not found" : error.message;
        return context.json({ message, code: error.code.toLowerCase() }, STATUS[error.code] ?? 500);
      }
    },
  );

  return {
    api,
    connector: computerConnector({ tunnels, workers, requests, ...access }),
    upgrade(request, socket, head) {
      const [path] = (request.url ?? "").split("?");
      if (hostName(request) !== "127.0.0.1" || path !== PATH) return false;
      socket.on("error", () => socket.destroy());
      // Reject requests with an origin: only browsers send one, and workers are no web pages.
      if (request.headers.origin) {
        rejectUpgrade(socket, 403);
        return true;
      }
      workers.server.handleUpgrade(request, socket, head, (worker) => workers.server.emit("connection", worker));
      return true;
    },
    async eraseUser(userId) {
      workers.closeMatching((tunnelId) => tunnels.find(tunnelId)?.ownerId === userId);
      return [];
    },
    stop() {
      for (const worker of workers.server.clients) worker.terminate();
    },
  };

  function requireTunnel(context: Context<SignedIn>): Tunnel {
    const tunnel = tunnels.findOwn(context.req.param("tunnelId") ?? "", context.var.user.userId);
    if (!tunnel) throw new HTTPException(404, { message: "There is no such computer on this account" });
    return tunnel;
  }

  function requireRequest(context: Context<SignedIn>): TunnelPermissionRequest {
    const request = requests.find(context.req.param("requestId") ?? "", context.var.user.userId);
    if (!request) throw new HTTPException(404, { message: "This request was already decided" });
    return request;
  }

  function describeTunnel({ tunnelId, name, capabilities }: Tunnel): object {
    const isLive = workers.isConnected(tunnelId);
    const status = isLive ? "online" : "offline";
    return { tunnelId, name, isLive, status, capabilities, approvedCapabilities: capabilities };
  }
}

type FileMethod = Extract<TunnelMethod, `fs.${string}`>;

function isFileMethod(method: string): method is FileMethod {
  return isTunnelMethod(method) && method.startsWith("fs.");
}
