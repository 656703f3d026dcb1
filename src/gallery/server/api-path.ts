/** Returns the path and query of a request to this page's own `/api/`; undefined for any other request. */
export function apiPathOf(target: RequestInfo | URL): string | undefined {
  const { origin, pathname, search } = new URL(target instanceof Request ? target.url : target, location.href);
  return origin === location.origin && pathname.startsWith("/api/") ? pathname + search : undefined;
}
