const REQUEST_TIMEOUT_MS = 30_000;

export function manifestName(platform: string): string {
  if (platform === "darwin") return "latest-mac.yml";
  return platform === "linux" ? "latest-linux.yml" : "latest.yml";
}

export function feedFileUrl(feed: string, name: string): URL {
  return new URL(name, `${feed.replace(/\/+$/, "")}/`);
}

/** Fetches a small file of the update feed, past any cache. */
export async function fetchFromFeed(feed: string, name: string): Promise<Response> {
  const url = feedFileUrl(feed, name);
  url.searchParams.set("t", String(Date.now()));
  const request = { headers: { "cache-control": "no-cache" }, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) };
  return fetch(url, request).catch(rethrowNetworkError);
}

/** `fetch` only says "fetch failed". The page recognises a network error by the system's code, which is in the cause. */
export function rethrowNetworkError(error: Error): never {
  const { cause } = error;
  const code =
    error.name === "TimeoutError"
      ? "ETIMEDOUT"
      : cause instanceof Error && ("code" in cause ? cause.code : cause.message);
  throw new Error(`the update feed cannot be reached (${code || error.message})`, { cause: error });
}
