import { nameClient, readToken, send } from "../configuration";

export interface SandboxFetchOptions {
  /** After a 401, asks once more when the person's bearer has been renewed meanwhile; so it does when absent. */
  readonly retryOnAuthError?: boolean;
  /** Half a minute when absent. The event stream has no limit. */
  readonly timeoutMs?: number;
}

/** Sends a signed-in request to a thread's computer and gives the answer as it came, whatever its status. */
export async function sandboxFetch(
  url: string,
  request: RequestInit = {},
  { retryOnAuthError = true, timeoutMs = 30_000 }: SandboxFetchOptions = {},
): Promise<Response> {
  const token = await readToken();
  if (!token) return Response.json({ error: "Not authenticated" }, { status: 401 });
  const signal = url.includes("/global/event") ? request.signal : limited(timeoutMs, request.signal);
  const ask = (bearer: string) =>
    send(url, { ...request, headers: headersOf(request, bearer), signal: signal ?? null });
  const response = await ask(token);
  if (response.status !== 401 || !retryOnAuthError) return response;
  const renewed = await readToken(2, 200);
  return renewed && renewed !== token ? ask(renewed) : response;
}

function limited(timeoutMs: number, signal: AbortSignal | null | undefined): AbortSignal {
  const limit = AbortSignal.timeout(timeoutMs);
  return signal ? AbortSignal.any([limit, signal]) : limit;
}

function headersOf(request: RequestInit, token: string): Headers {
  const headers = new Headers(request.headers);
  if (!headers.has("authorization")) headers.set("authorization", `Bearer ${token}`);
  nameClient(headers);
  return headers;
}
