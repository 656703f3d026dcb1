import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { pause } from "../abortable";
import { SdkApiError } from "../errors";
import { textField } from "./responses";
import type { SandboxFetchOptions } from "./sandbox-fetch";

const storedFiles = z.array(z.looseObject({ path: z.string(), size: z.number().optional().catch(undefined) }));

export type StoredFile = z.infer<typeof storedFiles>[number];

/** Sends a request to one runtime. `path` is relative to the runtime's URL. */
export type RuntimeFetch = (path: string, request?: RequestInit, options?: SandboxFetchOptions) => Promise<Response>;

const MIN_TIMEOUT_MS = 30_000;
const MAX_TIMEOUT_MS = 900_000;
const BYTES_PER_MS = 256;

const RETRY_DELAYS_MS = [400, 1200];
const RETRYABLE_STATUSES = [408, 429, 502, 503, 504];

/** Uploads files to a sandbox, retrying transient errors. `makeForm` is called for each attempt. */
export async function uploadWithRetry(
  fetchRuntime: RuntimeFetch,
  size: number,
  makeForm: () => FormData,
): Promise<StoredFile[]> {
  const options = { timeoutMs: uploadTimeoutMs(size) };
  for (let attempt = 0; ; attempt++) {
    const outcome = await fetchRuntime("/file/upload", { method: "POST", body: makeForm() }, options).catch(
      networkError,
    );
    if (outcome instanceof Response && outcome.ok) return storedFiles.parse(await outcome.json());
    const failure = outcome instanceof Response ? await responseError(outcome) : outcome;
    const delay = RETRY_DELAYS_MS[attempt];
    if (delay === undefined || !isRetryable(failure)) throw failure;
    await pause(delay);
  }
}

/** The timeout for an upload: 30 seconds, plus time in proportion to the size in bytes, up to 15 minutes. */
export function uploadTimeoutMs(size: number): number {
  if (!Number.isFinite(size) || size <= 0) return MIN_TIMEOUT_MS;
  return Math.min(MAX_TIMEOUT_MS, Math.round(MIN_TIMEOUT_MS + size / BYTES_PER_MS));
}

function isRetryable({ status, code }: SdkApiError): boolean {
  return status === undefined ? code !== "ABORTED" : RETRYABLE_STATUSES.includes(status);
}

function networkError(error: unknown): SdkApiError {
  const { name, message } = error instanceof Error ? error : new Error(String(error));
  const isAbort = name === "TimeoutError" || name === "AbortError";
  return new SdkApiError(`Upload failed: ${message || "request failed"}`, isAbort ? { code: "ABORTED" } : {});
}

async function responseError(response: Response): Promise<SdkApiError> {
  const { status } = response;
  return new SdkApiError(`Upload failed (${status}): ${await reasonOf(response)}`, { status, response });
}

async function reasonOf(response: Response): Promise<string> {
  const text = await response.text().catch(ignored("the status then describes the error", ""));
  const status = response.statusText || `HTTP ${response.status}`;
  const reason = textField(text, "error") ?? textField(text, "message") ?? textField(text, "data", "message");
  if (reason) return reason;
  const isHtml = response.headers.get("content-type")?.includes("text/html") || /<html/i.test(text);
  if (!isHtml) return text.replace(/\s+/g, " ").trim().slice(0, 500) || status;
  const isGateway = response.status === 502 || /bad gateway/i.test(text);
  return isGateway ? "Bad gateway while reaching the sandbox upload service. Please retry." : status;
}
