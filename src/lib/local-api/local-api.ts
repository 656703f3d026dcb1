/** A refusal of the app's own API, with the text that is meant for the person. */
export class ApiError extends Error {
  override readonly name = "ApiError";
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

export interface LocalRequest extends RequestInit {
  /** What the body says. */
  readonly json?: unknown;
  readonly timeoutMs?: number;
}

/**
 * Asks one of the app's own `/api/` routes and answers its JSON; the caller says what it expects there. Fails with an
 * `ApiError` when the route refuses.
 */
export async function fetchLocalApi<Answer = unknown>(path: string, options: LocalRequest = {}): Promise<Answer> {
  const { json, timeoutMs, signal, ...request } = options;
  const limits = [signal, timeoutMs === undefined ? undefined : AbortSignal.timeout(timeoutMs)].filter(
    (limit) => !!limit,
  );
  const response = await fetch(path, {
    headers: { "content-type": "application/json" },
    ...request,
    ...(json !== undefined && { body: JSON.stringify(json) }),
    ...(limits.length > 0 && { signal: AbortSignal.any(limits) }),
  });
  if (response.ok) return (await response.json().catch(() => ({}))) as Answer;
  const status = `${response.status} ${response.statusText}`.trim();
  throw new ApiError((await refusalOf(response)) ?? status, response.status);
}

/** What a route says about why it refuses; nothing when it gives no reason. */
export async function refusalOf(response: Response): Promise<string | undefined> {
  const body: unknown = await response.json().catch(() => undefined);
  const error = typeof body === "object" && body !== null && "error" in body ? body.error : undefined;
  return typeof error === "string" ? error : undefined;
}
