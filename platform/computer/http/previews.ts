import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import type { ThreadComputer } from "../thread-computer";
import { type AccessDenial, type ComputerAccess, checkAccess, checkOwnerAccess, destroyOnSignOut } from "./access";
import { fetchFromPort, type PortRequest, proxyUpgrade } from "./port-proxy";
import type { PreviewSignIn } from "./preview-sign-in";
import { headersOf, rejectUpgrade } from "./sockets";

const LOCAL_HOST = /^p(?<port>\d{1,5})-(?<id>[a-z0-9]+)\.localhost$/;
const HOSTED_PATH = /^\/v1\/p\/(?<id>[a-z0-9]+)\/(?<port>\d{1,5})(?<path>\/.*)?$/;

/** The ports of SSH and the agent runtime, which are never previewed. */
export const BLOCKED_PORTS = [22, 4096, 8000];
/** The highest valid port. Connecting to a higher one throws an error. */
const PORT_MAX = 65_535;

/** Proxies HTTP and socket requests to the ports of computers. */
export interface Previews {
  /** `connection` is needed only on the platform's own origin, where it is destroyed when the caller signs out. */
  respond(request: Request, connection?: ServerResponse): Promise<Response>;
  /** Handles a socket upgrade. Returns false if the URL is not a preview URL. */
  connect(request: IncomingMessage, address: URL, socket: Duplex, head: Buffer): boolean;
}

export function isPreviewHost(hostName: string): boolean {
  return LOCAL_HOST.test(hostName);
}

export function openPreviews(byId: (id: string) => ThreadComputer | undefined, signIn: PreviewSignIn): Previews {
  return {
    async respond(request, connection) {
      const address = new URL(request.url);
      const found = resolvePreview(address, request.method, new Headers(request.headers), connection);
      if ("error" in found) return new Response(found.error, { status: found.status });
      const { access, portRequest } = found;
      if (isPreviewHost(address.hostname)) {
        const response = await fetchFromPort(access, portRequest, request);
        // Send no referrer to other sites: the page's URL contains the computer's id, which gives access to its
        // previews.
        response.headers.set("referrer-policy", "same-origin");
        return response;
      }
      // A page on the platform's own origin could act as the user there, so redirect it to its preview host.
      if (request.headers.get("sec-fetch-mode") === "navigate") {
        const location = `http://p${portRequest.port}-${access.computer.id}.localhost:${address.port}${portRequest.path}`;
        return new Response(null, { status: 307, headers: { location } });
      }
      const response = await fetchFromPort(access, portRequest, request);
      // Remove the headers that would change the cookies or the storage of the platform's own origin.
      for (const name of ["set-cookie", "clear-site-data"]) response.headers.delete(name);
      response.headers.append("content-security-policy", "sandbox");
      return response;
    },
    connect(request, address, socket, head) {
      if (!isPreviewHost(address.hostname) && !HOSTED_PATH.test(address.pathname)) return false;
      const found = resolvePreview(address, "GET", headersOf(request), socket);
      if ("error" in found) rejectUpgrade(socket, found.status);
      else proxyUpgrade(found.access, found.portRequest, socket, head).catch(() => rejectUpgrade(socket, 502));
      return true;
    },
  };

  /**
   * Resolves a preview URL and checks access. `p<port>-<id>.localhost` needs no sign-in: no credential could reach such
   * a host, it is served on loopback only, and the id is unguessable. `/v1/p/<id>/<port>/` is for the owner only.
   */
  function resolvePreview(
    address: URL,
    method: string,
    headers: Headers,
    connection: Duplex | ServerResponse | undefined,
  ): { access: ComputerAccess; portRequest: PortRequest } | AccessDenial {
    const local = LOCAL_HOST.exec(address.hostname);
    const { id = "", port = "", path = "/" } = (local ?? HOSTED_PATH.exec(address.pathname))?.groups ?? {};
    const caller = local ? undefined : signIn.takeCaller(address, headers);
    const access = local ? checkAccess(byId(id)) : checkOwnerAccess(byId(id), caller);
    if ("error" in access) return access;
    const isBlocked = BLOCKED_PORTS.includes(Number(port)) || Number(port) > PORT_MAX;
    if (isBlocked) {
      const advice = "Start the server on another port, such as 3000.";
      return { status: 404, error: `Port ${port} can't be shown as a page. ${advice}` };
    }
    if (!local) headers.set("host", `localhost:${port}`);
    if (caller && connection) destroyOnSignOut(connection, caller);
    const fullPath = (local ? address.pathname : path) + address.search;
    return { access, portRequest: { port: Number(port), method, path: fullPath, headers } };
  }
}
