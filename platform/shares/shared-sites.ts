import { setMaxListeners } from "node:events";
import { addAbortSignal } from "node:stream";
import { Hono } from "hono";
import { type ComputerAccess, checkAccess } from "../computer/http/access";
import { fetchFromPort, proxyUpgrade } from "../computer/http/port-proxy";
import { headersOf, rejectUpgrade } from "../computer/http/sockets";
import type { ThreadComputer } from "../computer/thread-computer";
import type { Service } from "../platform";
import { hostName } from "../server/hosts";
import type { ShareRecords } from "./share-records";

const SITE_HOST = /^s-([0-9a-f]+)\.localhost$/;
const LOOPBACK_HOST = /^(?:(?:.+\.)?localhost|127\.0\.0\.1|0\.0\.0\.0|\[::1?\])$/;

/** How often to check for shares that have expired or lost their thread, in order to close their open connections. */
const SWEEP_INTERVAL_MS = 250;

export const LINK_GONE = "This link does not work any more.";

export interface SharedSites extends Required<Pick<Service, "openApi" | "handlerForHost" | "upgrade" | "stop">> {
  /** Closes the open connections of all shares that have ended. */
  closeEnded(): void;
}

interface Admission {
  readonly access: ComputerAccess;
  readonly port: number;
  /** Aborts when the share ends. */
  readonly signal: AbortSignal;
}

interface Rejection {
  readonly status: 404 | 405 | 410 | 503;
  readonly error: string;
}

/** Returns the path on the platform's origin that redirects to the site's own host. */
export function proxyPathOf({ token, path }: { readonly token: string; readonly path: string }): string {
  // Normalise the path separately, so that ".." cannot remove the token.
  const { pathname, search, hash } = new URL(`http://site${path}`);
  return `/v1/sites/${token}${pathname}${search}${hash}`;
}

/**
 * Proxies each shared site on `s-<token>.localhost`: its own origin, where absolute paths work and no sign-in applies.
 */
export function openSharedSites(
  shares: ShareRecords,
  computerById: (id: string) => ThreadComputer | undefined,
): SharedSites {
  const visited = new Map<string, AbortController>();
  /** The timer that closes connections of ended shares. It runs while any site is open. */
  let sweep: NodeJS.Timeout | undefined;

  const openApi = new Hono().get("/sites/:token{[0-9a-f]+}/*", (context) => {
    const token = context.req.param("token");
    const admitted = admitRequest(token, "GET");
    if ("error" in admitted) return rejectionResponse(admitted);
    const { port, pathname, search } = new URL(context.req.url);
    const path = pathname.replace(/^\/v1\/sites\/[^/]+/, "");
    return context.redirect(`http://s-${token}.localhost:${port}${path}${search}`, 307);
  });

  return {
    openApi,
    closeEnded,
    stop: () => clearInterval(sweep),
    handlerForHost(name) {
      const token = SITE_HOST.exec(name)?.[1];
      return token ? (request) => respond(token, request) : undefined;
    },
    upgrade(request, socket, head) {
      const token = SITE_HOST.exec(hostName(request))?.[1];
      if (!token) return false;
      socket.on("error", () => socket.destroy());
      const { method = "GET", url: path = "/" } = request;
      const admitted = admitRequest(token, method, true);
      if ("error" in admitted) {
        rejectUpgrade(socket, admitted.status);
        return true;
      }
      addAbortSignal(admitted.signal, socket);
      const portRequest = { port: admitted.port, method, path, headers: headersOf(request) };
      proxyUpgrade(admitted.access, portRequest, socket, head).catch(() => rejectUpgrade(socket, 502));
      return true;
    },
  };

  async function respond(token: string, request: Request): Promise<Response> {
    const { method, body } = request;
    const admitted = admitRequest(token, method);
    if ("error" in admitted) return rejectionResponse(admitted);
    const { access, port } = admitted;
    const address = new URL(request.url);
    const portRequest = {
      port,
      method,
      path: address.pathname + address.search,
      headers: new Headers(request.headers),
    };
    const signal = AbortSignal.any([request.signal, admitted.signal]);
    const response = await fetchFromPort(access, portRequest, { body, signal });
    // Prevent caching, because a cached page would outlive the share, and referrers, which would leak its token.
    response.headers.set("cache-control", "no-store");
    response.headers.set("referrer-policy", "same-origin");
    return withPublicLocation(response, address, port);
  }

  function admitRequest(token: string, method: string, isUpgrade = false): Admission | Rejection {
    const share = shares.byToken(token);
    if (!share?.site) return { status: 404, error: LINK_GONE };
    const thread = shares.threadOf(share);
    if (!thread) return { status: 410, error: LINK_GONE };
    // A socket can carry changes, or even the input of a terminal that the bot serves.
    if (share.mode === "view" && (isUpgrade || (method !== "GET" && method !== "HEAD"))) {
      return { status: 405, error: "This link is read-only." };
    }
    const access = checkAccess(computerById(thread.computerId ?? ""));
    if ("error" in access) return { status: 503, error: "The computer that serves this site is asleep." };
    return { access, port: share.site.port, signal: endSignalOf(share.shareId) };
  }

  function endSignalOf(shareId: string): AbortSignal {
    const controller = visited.get(shareId) ?? new AbortController();
    visited.set(shareId, controller);
    sweep ??= setInterval(closeEnded, SWEEP_INTERVAL_MS).unref();
    setMaxListeners(0, controller.signal);
    return controller.signal;
  }

  function closeEnded(): void {
    for (const [shareId, controller] of visited) {
      const share = shares.byId(shareId);
      if (share && shares.threadOf(share)) continue;
      visited.delete(shareId);
      controller.abort();
    }
    if (visited.size > 0) return;
    clearInterval(sweep);
    sweep = undefined;
  }
}

function rejectionResponse({ status, error }: Rejection): Response {
  const headers = { "cache-control": "no-store", ...(status === 405 && { allow: "GET, HEAD" }) };
  return new Response(error, { status, headers });
}

/** Maps a redirect to the shared port onto the public host, and blocks one that names anything else on the computer. */
function withPublicLocation(response: Response, address: URL, port: number): Response {
  const location = response.headers.get("location");
  if (!location || !URL.canParse(location, address.href)) return response;
  const target = new URL(location, address);
  if (target.host === address.host || !LOOPBACK_HOST.test(target.hostname)) return response;
  if (Number(target.port || 80) === port) {
    response.headers.set("location", address.origin + target.pathname + target.search + target.hash);
    return response;
  }
  void response.body?.cancel();
  return new Response("This page redirects to an address that is not shared.", { status: 502 });
}
