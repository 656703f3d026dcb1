import { addClientHeader, configuredFetch, readToken } from "../configuration";

export interface SandboxFetchOptions {
  /** Whether to retry once after a 401 if the token has been refreshed in the meantime; true by default. */
  readonly retryOnAuthError?: boolean;
  /** The timeout in milliseconds; 30 seconds by default. It does not apply to the event stream. */
  readonly timeoutMs?: number;
}

/** Sends an authenticated request to a sandbox and returns the raw response, regardless of its status. */
export async function sandboxFetch(
  url: string,
  request: RequestInit = {},
  { retryOnAuthError = true, timeoutMs = 30_000 }: SandboxFetchOptions = {},
): Promise<Response> {
  const token = await readToken();
  if (!token) return Response.json({ error: "Not authenticated" }, { status: 401 });
  const signal = url.includes("/global/event") ? request.signal : withTimeout(timeoutMs, request.signal);
  const sendWith = (bearer: string) =>
    configuredFetch(url, { ...request, headers: headersOf(request, bearer), signal: signal ?? null });
  const response = await sendWith(token);
  if (response.status !== 401 || !retryOnAuthError) return response;
  const renewed = await readToken(2, 200);
  return renewed && renewed !== token ? sendWith(renewed) : response;
}

function withTimeout(timeoutMs: number, signal: AbortSignal | null | undefined): AbortSignal {
  const limit = AbortSignal.timeout(timeoutMs);
  return signal ? AbortSignal.any([limit, signal]) : limit;
}

function headersOf(request: RequestInit, token: string): Headers {
  const headers = new Headers(request.headers);
  if (!headers.has("authorization")) headers.set("authorization", `Bearer ${token}`);
  addClientHeader(headers);
  return headers;
}
