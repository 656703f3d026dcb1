import { reasonOf } from "@shared/problems/reason";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { currentIdentity, getToken, recoverAuth } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { HttpError } from "../router/responses";

export interface CallOptions {
  readonly timeoutMs?: number;
}

interface Call extends CallOptions {
  readonly method: string;
  readonly path: string;
  readonly body?: unknown;
  /** Answers the body as text. */
  readonly isRaw?: boolean;
}

const USUAL_TIMEOUT_MS = 60_000;

/**
 * The platform's REST API as the backend's routes call it. Answers the parsed JSON, nothing for an empty body, and
 * fails with an `HttpError` that a route may pass straight on.
 */
export const cloudApi = {
  get: <Answer = unknown>(path: string, options?: CallOptions) => ask<Answer>({ method: "GET", path, ...options }),
  text: (path: string, options?: CallOptions) => ask<string>({ method: "GET", path, isRaw: true, ...options }),
  post: <Answer = unknown>(path: string, body: unknown = {}, options?: CallOptions) =>
    ask<Answer>({ method: "POST", path, body, ...options }),
  put: <Answer = unknown>(path: string, body: unknown = {}) => ask<Answer>({ method: "PUT", path, body }),
  patch: <Answer = unknown>(path: string, body: unknown = {}) => ask<Answer>({ method: "PATCH", path, body }),
  delete: <Answer = unknown>(path: string) => ask<Answer>({ method: "DELETE", path }),
};

async function ask<Answer>(call: Call): Promise<Answer> {
  let response = await send(call);
  if (response.status === 401) {
    if (!(await recoverAuth())) throw lostSession();
    response = await send(call);
  }
  if (!response.isOk) throw new HttpError(refusalText(response), response.status);
  if (call.isRaw) return response.text as Answer;
  if (response.text === "") return undefined as Answer;
  if (response.json === undefined) throw new HttpError("Orvane answered with something that is not JSON", 502);
  return response.json as Answer;
}

/** Who is still signed in could not renew the session for now, and need not sign in again. */
function lostSession(): HttpError {
  if (currentIdentity()) return new HttpError(UNREACHABLE, 502);
  return new HttpError("Your Orvane session ended — sign in again", 401);
}

interface Answered {
  readonly isOk: boolean;
  readonly status: number;
  readonly statusText: string;
  readonly text: string;
  /** Nothing when the text is not JSON. */
  readonly json: unknown;
}

async function send({ method, path, body, timeoutMs = USUAL_TIMEOUT_MS }: Call): Promise<Answered> {
  const token = await getToken();
  if (!token) throw new HttpError("Sign in to Orvane to continue", 401);
  const hasBody = body !== undefined;
  try {
    const response = await fetch(APP_CONFIG.backendUrl + path, {
      method,
      headers: { authorization: `Bearer ${token}`, ...(hasBody && { "content-type": "application/json" }) },
      ...(hasBody && { body: JSON.stringify(body) }),
      signal: AbortSignal.timeout(timeoutMs),
    });
    const text = await response.text();
    const { status, statusText, ok: isOk } = response;
    return { isOk, status, statusText, text, json: parse(text) };
  } catch (problem) {
    const isLate = problem instanceof DOMException && problem.name === "TimeoutError";
    if (isLate) throw new HttpError("Orvane did not answer in time", 504);
    throw new HttpError(reasonOf(problem), 502);
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function refusalText({ json, status, statusText }: Answered): string {
  const { message, error } = (typeof json === "object" && json !== null ? json : {}) as Record<string, unknown>;
  if (typeof message === "string") return message;
  return typeof error === "string" ? error : `${status} ${statusText}`;
}
