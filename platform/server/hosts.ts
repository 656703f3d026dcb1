import type { IncomingMessage, Server } from "node:http";
import type { Duplex } from "node:stream";
import { getRequestListener } from "@hono/node-server";
import type { Service } from "../platform";

type Handler = (request: Request, env: object) => Response | Promise<Response>;

interface Hosts {
  readonly page: Handler;
  readonly platform: Handler;
  readonly services: readonly Service[];
}

/** Aliases of the platform's host for event streams, because browsers limit the connections per host. */
const EVENTS_HOST = /^events-[a-z0-9-]+\.localhost$/;

/**
 * Serves several origins on one port: `localhost` is the app's page, `127.0.0.1` the platform, and services may have
 * their own host names. Any other host is rejected, to prevent DNS rebinding.
 */
export function serveHosts(server: Server, hosts: () => Hosts): void {
  server.on(
    "request",
    getRequestListener(
      (request, env) => {
        const { page, platform, services } = hosts();
        const name = hostName(env.incoming);
        if (name === "localhost") return page(request, env);
        if (name === "127.0.0.1" || EVENTS_HOST.test(name)) return platform(request, env);
        for (const service of services) {
          const handler = service.handlerForHost?.(name);
          if (handler) return handler(request);
        }
        return new Response("Unknown host", { status: 421 });
      },
      { overrideGlobalObjects: false },
    ),
  );
  server.on("upgrade", (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    if (!hosts().services.some((service) => service.upgrade?.(request, socket, head))) socket.destroy();
  });
}

/** Returns the request's host name in lower case, without the port. */
export function hostName(request: { headers: { host?: string | undefined } }): string {
  return (request.headers.host ?? "").replace(/:\d+$/, "").toLowerCase();
}
