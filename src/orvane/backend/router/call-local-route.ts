import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { createWithRetry } from "./attempts";
import { HttpError } from "./responses";
import { dispatchLocalRoute } from "./router";

/**
 * Posts to an `/api/` route that creates something. It creates only one record, even if the platform's response is
 * lost.
 */
export function createByLocalRoute<Result>(path: string, body: object): Promise<Result> {
  return createWithRetry(({ id }) => callLocalRoute<Result>("POST", path, body, id));
}

/**
 * Calls an `/api/` route from within the backend, for operations that combine several steps of the UI. The result is
 * not validated against the type argument.
 */
export async function callLocalRoute<Result = unknown>(
  method: string,
  path: string,
  body?: object,
  attemptId?: string,
): Promise<Result> {
  const response = await dispatchLocalRoute(
    new Request(`http://local.invalid${path}`, {
      method,
      headers: { "content-type": "application/json", ...(attemptId && { [ATTEMPT_HEADER]: attemptId }) },
      ...(body && { body: JSON.stringify(body) }),
    }),
  );
  if (!response) throw new Error(`${method} ${path} has no handler`);
  const result: unknown = await response.json().catch(ignored("not every response has a body", {}));
  if (response.ok) return result as Result;
  const error = isRecord(result) && typeof result.error === "string" ? result.error : "";
  throw new HttpError(error || `${method} ${path} failed (${response.status})`, response.status);
}
