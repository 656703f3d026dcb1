import { addClientHeader, backendUrl, readToken } from "../configuration";
import { impersonationHeaders } from "./impersonation";

export interface EventStreamOptions {
  /** How long to wait for the response headers, in milliseconds. The stream itself has no timeout. */
  readonly timeout?: number;
  readonly fetch?: typeof fetch;
}

/** Posts to an endpoint that responds with server-sent events, and returns the raw response. */
export async function sdkEventStreamPost(
  path: string,
  body: object,
  { timeout = 30_000, fetch: send = fetch }: EventStreamOptions = {},
): Promise<Response> {
  const headers = new Headers({ accept: "text/event-stream", "content-type": "application/json" });
  addClientHeader(headers);
  impersonationHeaders(headers, path);
  const token = await readToken();
  if (token) headers.set("authorization", `Bearer ${token}`);
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), timeout);
  try {
    const request = { method: "POST", headers, body: JSON.stringify(body), credentials: "omit" } as const;
    return await send(backendUrl() + path, { ...request, signal: limit.signal });
  } finally {
    clearTimeout(timer);
  }
}
