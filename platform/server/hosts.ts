import type { IncomingMessage, Server } from "node:http";
import type { Duplex } from "node:stream";
import { getRequestListener } from "@hono/node-server";
import type { Service } from "../platform";

type Answer = (request: Request, env: object) => Response | Promise<Response>;

interface Hosts {
  readonly page: Answer;
  readonly platform: Answer;
  readonly services: readonly Service[];
}

/**
 * The agent runtime of one computer. A browser opens few connections to one host, and whoever follows an agent keeps
 * one, so that the page would soon have none left for anything else if all agents were followed on the platform's host.
 */
const RUNTIME_HOST = /^p8000-([a-z0-9]+)\.localhost$/;

/**
 * One port, several origins: `localhost` is the app's page, `127.0.0.1` the platform, and a service may answer to host
 * names of its own. Any other name is refused, so that no web site can reach in by pointing its own name here.
 */
export function serveHosts(server: Server, hosts: () => Hosts): void {
  server.on(
    "request",
    getRequestListener(
      (request, env) => {
        const { page, platform, services } = hosts();
        const name = hostName(env.incoming);
        if (name === "localhost") return page(request, env);
        if (name === "127.0.0.1") return platform(request, env);
        const runtime = RUNTIME_HOST.exec(name)?.[1];
        if (runtime) return platform(ofRuntime(runtime, request), env);
        for (const service of services) {
          const answer = service.host?.(name);
          if (answer) return answer(request);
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

/** The same request under the runtime's address on the platform's host, where only its owner is let in. */
function ofRuntime(computerId: string, { url, method, headers, signal }: Request): Request {
  const { port, pathname, search } = new URL(url);
  return new Request(`http://127.0.0.1:${port}/v1/p/${computerId}/8000${pathname}${search}`, {
    method,
    headers,
    signal,
  });
}

/** The host a request was made to, without its port, in lower case. */
export function hostName(request: { headers: { host?: string | undefined } }): string {
  return (request.headers.host ?? "").replace(/:\d+$/, "").toLowerCase();
}
