import { z } from "zod";
import { SdkApiError } from "../errors";
import { pause } from "../until-stopped";
import { textField } from "./answers";
import type { SandboxFetchOptions } from "./sandbox-fetch";

const storedFiles = z.array(z.looseObject({ path: z.string(), size: z.number().optional().catch(undefined) }));

export type StoredFile = z.infer<typeof storedFiles>[number];

/** Sends a request to one runtime; `path` is relative to the runtime's URL. */
export type RuntimeFetch = (path: string, request?: RequestInit, options?: SandboxFetchOptions) => Promise<Response>;

const LEAST_MS = 30_000;
const MOST_MS = 900_000;
const BYTES_PER_MS = 256;

const RETRY_PAUSES_MS = [400, 1200];
const PASSING_STATUSES = [408, 429, 502, 503, 504];

/** Uploads files to a sandbox, retrying transient errors. `makeForm` is called for each attempt. */
export async function uploadWithRetry(
  ask: RuntimeFetch,
  size: number,
  makeForm: () => FormData,
): Promise<StoredFile[]> {
  const options = { timeoutMs: uploadTimeoutMs(size) };
  for (let attempt = 0; ; attempt++) {
    const outcome = await ask("/file/upload", { method: "POST", body: makeForm() }, options).catch(unsent);
    if (outcome instanceof Response && outcome.ok) return storedFiles.parse(await outcome.json());
    const failure = outcome instanceof Response ? await refusalOf(outcome) : outcome;
    const delay = RETRY_PAUSES_MS[attempt];
    if (delay === undefined || !mayPass(failure)) throw failure;
    await pause(delay);
  }
}

/** 30 seconds, plus time in proportion to the size in bytes, up to 15 minutes. */
export function uploadTimeoutMs(size: number): number {
  if (!Number.isFinite(size) || size <= 0) return LEAST_MS;
  return Math.min(MOST_MS, Math.round(LEAST_MS + size / BYTES_PER_MS));
}

function mayPass({ status, code }: SdkApiError): boolean {
  return status === undefined ? code !== "ABORTED" : PASSING_STATUSES.includes(status);
}

function unsent(problem: unknown): SdkApiError {
  const { name, message } = problem instanceof Error ? problem : new Error(String(problem));
  const isAbort = name === "TimeoutError" || name === "AbortError";
  return new SdkApiError(`Upload failed: ${message || "request failed"}`, isAbort ? { code: "ABORTED" } : {});
}

async function refusalOf(response: Response): Promise<SdkApiError> {
  const { status } = response;
  return new SdkApiError(`Upload failed (${status}): ${await reasonOf(response)}`, { status, response });
}

async function reasonOf(response: Response): Promise<string> {
  const text = await response.text().catch(() => "");
  const status = response.statusText || `HTTP ${response.status}`;
  const reason = textField(text, "error") ?? textField(text, "message") ?? textField(text, "data", "message");
  if (reason) return reason;
  const isPage = response.headers.get("content-type")?.includes("text/html") || /<html/i.test(text);
  if (!isPage) return text.replace(/\s+/g, " ").trim().slice(0, 500) || status;
  const isGateway = response.status === 502 || /bad gateway/i.test(text);
  return isGateway ? "Bad gateway while reaching the sandbox upload service. Please retry." : status;
}
