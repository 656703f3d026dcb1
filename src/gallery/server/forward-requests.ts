import { apiPathOf } from "./api-path";
import { serveDownloadLinks } from "./download-links";

/** Forwards the page's `/api/` requests and event streams over the network to `prefix/api/…`. */
export function forwardApiRequests(prefix: string): void {
  serveDownloadLinks();
  const networkFetch = globalThis.fetch.bind(globalThis);
  globalThis.fetch = async (target, options) => {
    const path = apiPathOf(target);
    if (path === undefined) return networkFetch(target, options);
    const request = new Request(target, options);
    const { method, headers, signal } = request;
    // Send a blob instead of a stream, because browsers only support request streams over HTTP/2.
    const body = request.body && (await request.blob());
    return networkFetch(prefix + path, { method, headers, signal, body });
  };

  globalThis.EventSource = new Proxy(globalThis.EventSource, {
    construct(NetworkEventSource, [url, options]: [string | URL, EventSourceInit?]) {
      const path = apiPathOf(url);
      return new NetworkEventSource(path === undefined ? url : prefix + path, options);
    },
  });
}
