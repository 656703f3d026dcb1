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
 * The header with the id of an attempt. The backend handles requests with the same id, method and path once, and gives
 * the later ones the first one's response.
 */
export const ATTEMPT_HEADER = "x-orvane-attempt";

export interface LocalRequest extends RequestInit {
  /** Serialised as the request body. */
  readonly json?: unknown;
  readonly timeoutMs?: number;
  /**
   * For a request that creates something: stays the same until it has succeeded, so that trying again never creates a
   * second one. `useAction` provides it.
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
  const body: unknown = await response.json().catch(ignored("the status says enough"));
  const error = typeof body === "object" && body !== null && "error" in body ? body.error : undefined;
  return typeof error === "string" ? error : undefined;
}
