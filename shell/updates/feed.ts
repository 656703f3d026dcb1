import http, { type IncomingMessage } from "node:http";
import https from "node:https";

const REQUEST_TIMEOUT_MS = 30_000;
const MAX_REDIRECTS = 5;

export function manifestName(platform: string): string {
  if (platform === "darwin") return "latest-mac.yml";
  return platform === "linux" ? "latest-linux.yml" : "latest.yml";
}

export function feedFileUrl(feed: string, name: string): URL {
  return new URL(name, `${feed.replace(/\/+$/, "")}/`);
}

/** Fetches a small file of the update feed with its whole content, bypassing caches. */
export async function fetchFromFeed(feed: string, name: string): Promise<Response> {
  const url = feedFileUrl(feed, name);
  url.searchParams.set("t", String(Date.now()));
  const request = { headers: { "cache-control": "no-cache" }, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) };
  try {
    const response = await fetch(url, request);
    return new Response(await response.arrayBuffer(), response);
  } catch (error) {
    throw unreachableError(error);
  }
}

/**
 * Opens a large file for reading. Rejects soon after the transfer stalls, whereas `fetch` would wait for five minutes.
 */
export function openDownload(url: URL, redirectsLeft = MAX_REDIRECTS): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const request = (url.protocol === "https:" ? https : http).get(url, { timeout: REQUEST_TIMEOUT_MS }, (response) => {
      const { location } = response.headers;
      if (!location || redirectsLeft === 0 || !URL.canParse(location, url.href)) return resolve(response);
      response.destroy();
      resolve(openDownload(new URL(location, url), redirectsLeft - 1));
    });
    request.on("timeout", () => request.destroy(new Error("ETIMEDOUT")));
    request.on("error", (error) => reject(unreachableError(error)));
  });
}

/** Describes a network error. `fetch` only reports "fetch failed" or "terminated": the code is in the cause. */
function unreachableError(error: unknown): Error {
  const { name, message, cause } = error instanceof Error ? error : new Error(String(error));
  const code =
    name === "TimeoutError" ? "ETIMEDOUT" : cause instanceof Error && ("code" in cause ? cause.code : cause.message);
  return new Error(`the update feed cannot be reached (${code || message})`, { cause: error });
}
