import { ignored } from "@shared/errors/ignored";
import { abortable, pause } from "../abortable";
import { addClientHeader, backendUrl, configuration, configuredFetch, readToken } from "../configuration";
import { AuthError, SdkApiError } from "../errors";
import { impersonationHeaders } from "./impersonation";
import { readResponseError } from "./response-error";

/** The outcome of a request. `data` is JSON, text or a blob, depending on the response's content type. */
export type SdkResult =
  { readonly success: true; readonly data: unknown } | { readonly success: false; readonly error: Error };

export interface SdkRequest {
  readonly method?: string;
  readonly headers?: HeadersInit | undefined;
  readonly body?: BodyInit | undefined;
  readonly credentials?: RequestCredentials | undefined;
  readonly signal?: AbortSignal | undefined;
  /** The timeout per attempt in milliseconds; 30 seconds by default. */
  readonly timeout?: number | undefined;
  /** Whether to report failures to the configured `onError`; true by default. */
  readonly showErrors?: boolean | undefined;
  /** Additional data that is passed to `onError` with the error. */
  readonly errorContext?: unknown;
}

const TIMEOUT_MS = 30_000;

/** Delays before retrying a GET or HEAD. Writes are never retried: they may have succeeded without a response. */
const RETRY_DELAYS_MS = [250, 500];

const GATEWAY_FAILURES = [502, 503, 504];

/** Sends an authenticated request to the platform. Never rejects: every outcome is an `SdkResult`. */
export async function sdkFetch(url: string, request: SdkRequest = {}): Promise<SdkResult> {
  const { showErrors = true, errorContext, timeout = TIMEOUT_MS, signal, method = "GET" } = request;
  const reportError = (error: Error) => showErrors && configuration().onError?.(error, errorContext);
  let timeoutSignal = AbortSignal.timeout(timeout);
  try {
    const token = await abortable(readToken(), timeoutSignal);
    if (!token) return { success: false, error: new AuthError() };
    const headers = headersOf(url, request, token);
    const sendAttempt = () =>
      configuredFetch(url, requestInit({ ...request, method }, headers, timeoutSignal)).catch(networkFailure);
    let outcome = await sendAttempt();
    for (const delay of isReadMethod(method) ? RETRY_DELAYS_MS : []) {
      if (!(await isRetryable(outcome))) break;
      await pause(delay, signal);
      timeoutSignal = AbortSignal.timeout(timeout);
      outcome = await sendAttempt();
    }
    if (outcome instanceof Error) throw outcome;
    if (outcome.ok) return { success: true, data: await readBody(outcome) };
    const { error, isExpected } = await readResponseError(outcome);
    if (!isExpected) reportError(error);
    return { success: false, error };
  } catch (thrown) {
    if (timeoutSignal.aborted) return { success: false, error: timeoutError(url, timeout) };
    if (isAbortError(thrown)) {
      return { success: false, error: new SdkApiError("Request aborted", { name: "AbortError", code: "ABORTED" }) };
    }
    const { message, name, stack } = thrown instanceof Error ? thrown : new Error(String(thrown));
    const error = new SdkApiError(message, { name, stack });
    reportError(error);
    return { success: false, error };
  }
}

function headersOf(url: string, { headers: given, body }: SdkRequest, token: string): Headers {
  const headers = new Headers(given);
  if (!headers.has("content-type") && !(body instanceof FormData)) headers.set("content-type", "application/json");
  addClientHeader(headers);
  impersonationHeaders(headers, url);
  headers.set("authorization", `Bearer ${token}`);
  return headers;
}

function requestInit(request: SdkRequest, headers: Headers, timeoutSignal: AbortSignal): RequestInit {
  const { method, body, credentials = "omit", signal } = request;
  return {
    method: method ?? "GET",
    headers,
    credentials,
    signal: signal ? AbortSignal.any([timeoutSignal, signal]) : timeoutSignal,
    ...(body !== undefined && { body }),
  };
}

/** Returns a network error so that it can be retried; rethrows an abort. */
function networkFailure(thrown: unknown): Error {
  if (isAbortError(thrown)) throw thrown;
  return thrown instanceof Error ? thrown : new Error(String(thrown));
}

async function isRetryable(outcome: Response | Error): Promise<boolean> {
  if (outcome instanceof Error) return true;
  if (!GATEWAY_FAILURES.includes(outcome.status)) return false;
  await outcome.arrayBuffer().catch(ignored("it is only read to free the connection"));
  return true;
}

function isReadMethod(method: string): boolean {
  return /^(get|head)$/i.test(method);
}

async function readBody(response: Response): Promise<unknown> {
  const type = response.headers.get("content-type") ?? "";
  if (type.includes("application/json")) return response.json();
  return type.includes("text/") ? response.text() : response.blob();
}

function isAbortError(thrown: unknown): boolean {
  return thrown instanceof Error && (/^(AbortError|TimeoutError)$/.test(thrown.name) || /aborted/.test(thrown.message));
}

function timeoutError(url: string, timeout: number): SdkApiError {
  const endpoint = url.replace(backendUrl(), "") || url;
  const message = `Request timed out after ${Math.round(timeout / 1000)}s: ${endpoint}`;
  return new SdkApiError(message, { code: "TIMEOUT", url, endpoint, timeout });
}
