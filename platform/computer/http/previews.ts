import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import type { ThreadComputer } from "../thread-computer";
import { type Entered, enter, enterAsOwner, type Refusal } from "./door";
import { fetchFromPort, joinWithPort, type PortRequest } from "./port-proxy";
import type { PreviewSignIn } from "./preview-sign-in";
import { headersOf, refuseSocket } from "./sockets";

const LOCAL_HOST = /^p(?<port>\d{1,5})-(?<id>[a-z0-9]+)\.localhost$/;
const HOSTED_PATH = /^\/v1\/p\/(?<id>[a-z0-9]+)\/(?<port>\d{1,5})(?<path>\/.*)?$/;

/** The ports of SSH and the agent runtime, which are never previewed. */
const NEVER_SHOWN = [22, 4096, 8000];

/** Proxies HTTP and socket requests to the ports of computers. */
export interface Previews {
  answer(request: Request): Promise<Response>;
  /** Handles a socket upgrade. Returns false if the URL is not a preview URL. */
  connect(request: IncomingMessage, address: URL, socket: Duplex, head: Buffer): boolean;
}

export function isPreviewHost(hostName: string): boolean {
  return LOCAL_HOST.test(hostName);
}

export function openPreviews(byId: (id: string) => ThreadComputer | undefined, signIn: PreviewSignIn): Previews {
  return {
    async answer(request) {
      const address = new URL(request.url);
      const found = find(address, request.method, new Headers(request.headers));
      if ("error" in found) return new Response(found.error, { status: found.status });
      const { entered, asked } = found;
      if (isPreviewHost(address.hostname)) return fetchFromPort(entered, asked, request);
      // A page on the platform's own origin could act as the user there, so redirect it to its preview host.
      if (request.headers.get("sec-fetch-mode") === "navigate") {
        const location = `http://p${asked.port}-${entered.computer.id}.localhost:${address.port}${asked.path}`;
        return new Response(null, { status: 307, headers: { location } });
      }
      const answer = await fetchFromPort(entered, asked, request);
      answer.headers.delete("set-cookie");
      answer.headers.append("content-security-policy", "sandbox");
      return answer;
    },
    connect(request, address, socket, head) {
      if (!isPreviewHost(address.hostname) && !HOSTED_PATH.test(address.pathname)) return false;
      const found = find(address, "GET", headersOf(request));
      if ("error" in found) refuseSocket(socket, found.status);
      else joinWithPort(found.entered, found.asked, socket, head).catch(() => refuseSocket(socket, 502));
      return true;
    },
  };

  /**
   * Resolves a preview URL and checks access. `p<port>-<id>.localhost` needs no sign-in: no credential could reach such
   * a host, it is served on loopback only, and the id is unguessable. `/v1/p/<id>/<port>/` is for the owner only.
   */
  function find(address: URL, method: string, headers: Headers): { entered: Entered; asked: PortRequest } | Refusal {
    const local = LOCAL_HOST.exec(address.hostname);
    const { id = "", port = "", path = "/" } = (local ?? HOSTED_PATH.exec(address.pathname))?.groups ?? {};
    const entered = local ? enter(byId(id)) : enterAsOwner(byId(id), signIn.take(address, headers));
    if ("error" in entered) return entered;
    if (NEVER_SHOWN.includes(Number(port))) return { status: 404, error: `Port ${port} is never shown as a page.` };
    if (!local) headers.set("host", `localhost:${port}`);
    const fullPath = (local ? address.pathname : path) + address.search;
    return { entered, asked: { port: Number(port), method, path: fullPath, headers } };
  }
}
