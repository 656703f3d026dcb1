import { backendUrl } from "../configuration";
import { type SdkRequest, sdkFetch } from "./request";

export interface RestOptions
  extends Pick<SdkRequest, "timeout" | "showErrors" | "errorContext" | "signal" | "headers"> {
  /** Query parameters. Null, undefined and empty values are omitted. */
  readonly query?: Readonly<Record<string, string | number | boolean | null | undefined>>;
  /** The error message if a successful response contains no data. */
  readonly failure?: string | undefined;
}

/** Suppresses reports to `onError`. Use it for calls that handle their own errors. */
export const QUIET = { showErrors: false } as const;

/**
 * REST calls to the platform. Each resolves with the response data, unchanged, or rejects with the platform's error.
 * Bodies are sent as JSON, without undefined fields.
 */
export const sdkRest = {
  get: (path: string, options?: RestOptions) => sendRestRequest("GET", path, {}, options),
  delete: (path: string, options?: RestOptions) => sendRestRequest("DELETE", path, {}, options),
  post: (path: string, body?: object, options?: RestOptions) => sendRestRequest("POST", path, jsonBody(body), options),
  put: (path: string, body?: object, options?: RestOptions) => sendRestRequest("PUT", path, jsonBody(body), options),
  patch: (path: string, body?: object, options?: RestOptions) =>
    sendRestRequest("PATCH", path, jsonBody(body), options),
  /** Sends multipart form data; the browser sets the content type. */
  upload: (path: string, form: FormData, options?: RestOptions) =>
    sendRestRequest("POST", path, { body: form }, options),
};

async function sendRestRequest(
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
