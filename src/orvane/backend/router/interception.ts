import { abortable } from "@/orvane/sdk/abortable";
import { LocalEventSource } from "../events/local-event-source";
import { RouteEventSource } from "../events/route-event-source";
import { jsonResponse } from "./responses";
import { dispatchLocalRoute, routeCount } from "./router";

/** The path of the page's own event stream. Other event sources are routes with a separate stream. */
const PAGE_STREAM_PATH = "/api/events";

const LOCAL_PREFIXES = ["/api/", "/.well-known/opennibbbot/", "/.well-known/orvanebot/"];

let isInstalled = false;

function isLocalApiPath(path: string): boolean {
  return path === "/api" || LOCAL_PREFIXES.some((prefix) => path.startsWith(prefix));
}

/**
 * Patches `fetch` and `EventSource` so that same-origin `/api/` requests are handled inside the page. All other
 * requests still go to the network. The handlers run only once `ready` has resolved. Idempotent.
 */
export function installLocalBackendInterception(ready?: Promise<unknown>): void {
  if (isInstalled) return;
  isInstalled = true;
  replaceFetch(ready);
  replaceEventSource();
  console.info(`[orvane backend] installed (${routeCount()} routes)`);
}

function replaceFetch(ready: Promise<unknown> | undefined): void {
  const networkFetch = globalThis.fetch.bind(globalThis);
  globalThis.fetch = async (target, options) => {
    const url = localApiUrlOf(target instanceof Request ? target.url : target);
    if (!url) return networkFetch(target, options);
    const request = target instanceof Request && !options ? target : new Request(requestInputOf(target, url), options);
    await ready;
    request.signal.throwIfAborted();
    const response = await abortable(dispatchLocalRoute(request), request.signal);
    if (response) return response;
    const place = `${request.method} ${url.pathname}`;
    console.warn(`[orvane backend] no route for ${place}`);
    return jsonResponse({ error: `Not available in OrvaneBot: ${place}` }, 404);
  };
}

function replaceEventSource(): void {
  const NetworkEventSource = globalThis.EventSource;
  globalThis.EventSource = new Proxy(NetworkEventSource, {
    construct(target, [address, options]: [string | URL, EventSourceInit?]) {
      const url = localApiUrlOf(address);
      if (!url) return new target(address, options);
      const isPageStream = url.pathname === PAGE_STREAM_PATH;
      return isPageStream ? new LocalEventSource(url.href) : new RouteEventSource(url.href, dispatchLocalRoute);
    },
  });
}

function requestInputOf(target: RequestInfo | URL, url: URL): Request | URL {
  return target instanceof Request ? target : url;
}

/** Returns the absolute URL if the in-page backend handles it, otherwise undefined. */
function localApiUrlOf(target: string | URL): URL | undefined {
  if (!URL.canParse(String(target), location.origin)) return undefined;
  const url = new URL(target, location.origin);
  return url.origin === location.origin && isLocalApiPath(url.pathname) ? url : undefined;
}
