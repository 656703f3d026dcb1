import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { tryParseJson } from "@shared/values/try-parse-json";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { currentIdentity, getToken, recoverAuth } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { fetchWhileDataArrives } from "@/orvane/sdk/fetch-while-data-arrives";
import { HttpError } from "../router/responses";
import { NO_ANSWER_IN_TIME } from "./failure-text";

export interface CallOptions {
  readonly timeoutMs?: number;
  /**
   * Set it if the response can be many megabytes long. The request then fails only after `timeoutMs` without new data,
   * instead of `timeoutMs` after its start.
   */
  readonly isLong?: boolean;
}

interface Call extends CallOptions {
  readonly method: string;
  readonly path: string;
  readonly body?: unknown;
  /** Return the response body as text instead of parsing it as JSON. */
  readonly isRaw?: boolean;
}

const DEFAULT_TIMEOUT_MS = 60_000;
const REPEAT_AFTER_MS = 1000;

/**
 * Client for the platform's REST API. Methods return the parsed JSON (undefined for an empty body) and throw an
 * `HttpError` that a route can let propagate.
 */
export const cloudApi = {
  get: <Result = unknown>(path: string, options?: CallOptions) =>
    cloudFetch<Result>({ method: "GET", path, ...options }),
  text: (path: string, options?: CallOptions) => cloudFetch<string>({ method: "GET", path, isRaw: true, ...options }),
  post: <Result = unknown>(path: string, body: unknown = {}, options?: CallOptions) =>
    cloudFetch<Result>({ method: "POST", path, body, ...options }),
  put: <Result = unknown>(path: string, body: unknown = {}) => cloudFetch<Result>({ method: "PUT", path, body }),
  patch: <Result = unknown>(path: string, body: unknown = {}) => cloudFetch<Result>({ method: "PATCH", path, body }),
  /**
   * Repeats the request once if the connection was lost. If the platform had already handled the first request, the
   * second one fails with 404, which callers must treat as success.
   */
  delete: <Result = unknown>(path: string) =>
    repeatIfConnectionLost(() => cloudFetch<Result>({ method: "DELETE", path })),
};

/**
 * Sends a request, and repeats it once if the connection was lost. The platform may have handled the first one, so use
 * this only where a second one does no harm.
 */
export async function repeatIfConnectionLost<Result>(send: () => Promise<Result>): Promise<Result> {
  try {
    return await send();
  } catch (error) {
    if (statusOf(error) !== 502) throw error;
    await new Promise((resolve) => setTimeout(resolve, REPEAT_AFTER_MS));
    return send();
  }
}

async function cloudFetch<Result>(call: Call): Promise<Result> {
  let response = await sendRequest(call);
  if (response.status === 401) {
    if (!(await recoverAuth())) throw tokenRefreshError();
    response = await sendRequest(call);
  }
  if (!response.isOk) throw new HttpError(errorText(response), response.status);
  if (call.isRaw) return response.text as Result;
  if (response.text === "") return undefined as Result;
  if (response.json === undefined) throw new HttpError("Orvane answered with something that is not JSON", 502);
  return response.json as Result;
}

/**
 * The error for a request whose token refresh failed. If the user is still signed in, the failure was temporary and
 * needs no new sign-in.
 */
function tokenRefreshError(): HttpError {
  if (currentIdentity()) return new HttpError(UNREACHABLE, 502);
  return new HttpError("Your Orvane session ended — sign in again", 401);
}

interface ParsedResponse {
  readonly isOk: boolean;
  readonly status: number;
  readonly statusText: string;
  readonly text: string;
  /** The parsed body; undefined if `text` is not valid JSON. */
  readonly json: unknown;
}

async function sendRequest(call: Call): Promise<ParsedResponse> {
  const { method, path, body, timeoutMs = DEFAULT_TIMEOUT_MS, isLong } = call;
  const token = await getToken();
  if (!token) throw new HttpError("Sign in to Orvane to continue", 401);
  const hasBody = body !== undefined;
  const send = (signal: AbortSignal) =>
    fetch(APP_CONFIG.backendUrl + path, {
      method,
      headers: { authorization: `Bearer ${token}`, ...(hasBody && { "content-type": "application/json" }) },
      ...(hasBody && { body: JSON.stringify(body) }),
      signal,
    });
  try {
    const response = await (isLong ? fetchWhileDataArrives(send, timeoutMs) : send(AbortSignal.timeout(timeoutMs)));
    const text = await response.text();
    const { status, statusText, ok: isOk } = response;
    return { isOk, status, statusText, text, json: tryParseJson(text) };
  } catch (error) {
    const isTimeout = error instanceof DOMException && error.name === "TimeoutError";
    if (isTimeout) throw new HttpError(NO_ANSWER_IN_TIME, 504);
    // `fetch` reports a lost connection as a `TypeError` whose message is not helpful to users.
    throw new HttpError(error instanceof TypeError ? UNREACHABLE : reasonOf(error), 502);
  }
}

function errorText({ json, status, statusText }: ParsedResponse): string {
  const { message, error } = (typeof json === "object" && json !== null ? json : {}) as Record<string, unknown>;
  if (typeof message === "string") return message;
  return typeof error === "string" ? error : `${status} ${statusText}`;
}
