import { tryParseJson } from "@shared/values/try-parse-json";

export interface PlatformRequest {
  readonly method: "GET" | "POST" | "DELETE";
  /** The path below the API's version path. */
  readonly path: string;
  readonly token: string;
  readonly body?: unknown;
}

const TIMEOUT_MS = 40_000;

export async function requestPlatform(
  apiUrl: string,
  { method, path, token, body }: PlatformRequest,
): Promise<{ readonly status: number; readonly body: unknown }> {
  try {
    const response = await fetch(apiUrl + path, {
      method,
      headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    return { status: response.status, body: tryParseJson(await response.text()) ?? null };
  } catch {
    throw new Error("Orvane is unreachable right now.");
  }
}
