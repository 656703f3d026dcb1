import { vi } from "vitest";

/** A canned response: a JSON value, a function of the request body, or a number for an error status. */
type FakeResponse = unknown | ((body: Record<string, unknown>) => unknown);

/** A fake platform for tests. It replaces `fetch` with a table of responses keyed by "METHOD /path". */
export interface FakePlatform {
  readonly responses: Record<string, FakeResponse>;
  /** The requests received, each as "METHOD /path" followed by its body. */
  readonly requests: string[];
}

export function startFakePlatform(responses: Record<string, FakeResponse>): FakePlatform {
  const platform: FakePlatform = { responses: { ...responses }, requests: [] };
  vi.stubGlobal("fetch", async (url: string, { method = "GET", body }: RequestInit = {}) => {
    const endpoint = `${method} ${url.replace(/^.*?\/v1/, "")}`;
    platform.requests.push(typeof body === "string" ? `${endpoint} ${body}` : endpoint);
    const response = platform.responses[endpoint] ?? 404;
    const value = typeof response === "function" ? await response(JSON.parse(String(body ?? "{}"))) : response;
    const isError = typeof value === "number";
    return Response.json(isError ? { message: `Refused: ${value}` } : value, { status: isError ? value : 200 });
  });
  return platform;
}
