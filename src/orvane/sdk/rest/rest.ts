import { backendUrl } from "../configuration";
import { type SdkRequest, sdkFetch } from "./request";

export interface RestOptions
  extends Pick<SdkRequest, "timeout" | "showErrors" | "errorContext" | "signal" | "headers"> {
  /** Added to the path; what is missing or empty is left out. */
  readonly query?: Readonly<Record<string, string | number | boolean | null | undefined>>;
  /** What the failure says when the platform gives no reason. */
  readonly failure?: string | undefined;
}

/** For calls whose callers expect failures: `onError` does not hear of them. */
export const QUIET = { showErrors: false } as const;

/**
 * The platform's operations: each answers the data of a successful answer, unchanged, and fails with the platform's
 * reason. A body is sent as JSON; fields that are undefined are not sent.
 */
export const sdkRest = {
  get: (path: string, options?: RestOptions) => call("GET", path, {}, options),
  delete: (path: string, options?: RestOptions) => call("DELETE", path, {}, options),
  post: (path: string, body?: object, options?: RestOptions) => call("POST", path, jsonBody(body), options),
  put: (path: string, body?: object, options?: RestOptions) => call("PUT", path, jsonBody(body), options),
  patch: (path: string, body?: object, options?: RestOptions) => call("PATCH", path, jsonBody(body), options),
  /** Sends the form as it is; the browser names its type. */
  upload: (path: string, form: FormData, options?: RestOptions) => call("POST", path, { body: form }, options),
};

async function call(
  method: string,
  path: string,
  request: Pick<SdkRequest, "body">,
  { query, failure = "Project request failed", ...options }: RestOptions = {},
): Promise<unknown> {
  const result = await sdkFetch(backendUrl() + withQuery(path, query), { ...options, ...request, method });
  if (!result.success) throw result.error;
  if (result.data === undefined || result.data === null) throw new Error(failure);
  return result.data;
}

function jsonBody(body: object | undefined): Pick<SdkRequest, "body"> {
  return body ? { body: JSON.stringify(body) } : {};
}

function withQuery(path: string, query: RestOptions["query"] = {}): string {
  const values = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined && value !== null && value !== "") values.set(name, String(value));
  }
  return values.size > 0 ? `${path}?${values}` : path;
}
