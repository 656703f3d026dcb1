import { ignored } from "@shared/errors/ignored";

/** An error response from an `/api/` route. The message is user-facing. */
export class ApiError extends Error {
  override readonly name = "ApiError";
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

/**
 * The header with an attempt's id. The backend handles requests with the same id, method and path only once, and
 * repeats the first response for the others.
 */
export const ATTEMPT_HEADER = "x-orvane-attempt";

export interface LocalRequest extends RequestInit {
  /** The request body, sent as JSON. */
  readonly json?: unknown;
  readonly timeoutMs?: number;
  /**
   * Identifies an attempt to create something. It stays the same until the request has succeeded, so that a retry never
   * creates a duplicate. `useAction` provides it.
   */
  readonly attemptId?: string;
  /** The message for an error response without an `error` text; by default, its HTTP status. */
  readonly errorText?: (status: number) => string;
}

/**
 * Calls an `/api/` route and returns its JSON, which is not validated against the type argument. Throws an `ApiError`
 * for an error status.
 */
export async function fetchLocalApi<Result = unknown>(path: string, options: LocalRequest = {}): Promise<Result> {
  const { json, timeoutMs, attemptId, errorText, signal, ...request } = options;
  const limits = [signal, timeoutMs === undefined ? undefined : AbortSignal.timeout(timeoutMs)].filter(
    (limit) => !!limit,
  );
  const response = await fetch(path, {
    headers: { "content-type": "application/json", ...(attemptId && { [ATTEMPT_HEADER]: attemptId }) },
    ...request,
    ...(json !== undefined && { body: JSON.stringify(json) }),
    ...(limits.length > 0 && { signal: AbortSignal.any(limits) }),
  });
  if (response.ok) return (await response.json().catch(ignored("an empty body is a success too", {}))) as Result;
  const { status, statusText } = response;
  const fallback = errorText?.(status) ?? `${status} ${statusText}`.trim();
  throw new ApiError((await responseErrorText(response)) ?? fallback, status);
}

/** The `error` text in a response body, if there is one. */
export async function responseErrorText(response: Response): Promise<string | undefined> {
  const body: unknown = await response.json().catch(ignored("the HTTP status is sufficient"));
  const error = typeof body === "object" && body !== null && "error" in body ? body.error : undefined;
  return typeof error === "string" ? error : undefined;
}
