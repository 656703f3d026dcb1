import { apiPathOf } from "./api-path";

/** Sends the page's `/api/` requests and event streams over the network to `prefix/api/…` until the page closes. */
export function forwardApiRequests(prefix: string): void {
  const networkFetch = globalThis.fetch.bind(globalThis);
  globalThis.fetch = async (target, options) => {
    const path = apiPathOf(target);
    if (path === undefined) return networkFetch(target, options);
    const request = new Request(target, options);
    const { method, headers, signal } = request;
    // Buffered, because the browser streams a request body only over HTTP/2.
    const body = request.body && (await request.arrayBuffer());
    return networkFetch(prefix + path, { method, headers, signal, body });
  };

  globalThis.EventSource = new Proxy(globalThis.EventSource, {
    construct(NetworkEventSource, [url, options]: [string | URL, EventSourceInit?]) {
      const path = apiPathOf(url);
      return new NetworkEventSource(path === undefined ? url : prefix + path, options);
    },
  });
}
