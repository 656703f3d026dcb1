import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { SdkApiError } from "../errors";

/** The error message in a sandbox's response, falling back to its status. */
export async function responseErrorText(response: Response): Promise<string> {
  const text = await response.text().catch(ignored("the status then describes the error", ""));
  return (
    textField(text, "error") ?? textField(text, "message") ?? (text || response.statusText || `HTTP ${response.status}`)
  );
}

/** Returns the response's JSON, or throws its error message, prefixed with `title`. */
export async function readJson(response: Response, title?: string): Promise<unknown> {
  if (response.ok) return response.json();
  const reason = await responseErrorText(response);
  const message = title ? `${title} (${response.status}): ${reason}` : reason;
  throw new SdkApiError(message, { status: response.status, response });
}

/** Like `readJson`, for services that a sandbox may lack, in which case it responds with an HTML page. */
export async function readSandboxResponse(response: Response, failure: string): Promise<unknown> {
  const text = await response.text().catch(ignored("the status then describes the error", ""));
  const type = response.headers.get("content-type") ?? "";
  const isJson = type.includes("application/json");
  if (!response.ok) {
    const status = `${response.status} ${response.statusText}`.trim();
    const reason = textField(text, "error") ?? textField(text, "message") ?? (response.statusText || failure);
    throw new Error(isJson ? reason : `${failure} (${status})`);
  }
  if (!isJson) throw new Error(`${failure}: expected JSON but received ${type || "an unknown content type"}`);
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(`${failure}: invalid JSON response`);
  }
}

/** The non-blank string at `path` in a JSON text, if any. */
export function textField(json: string, ...path: readonly string[]): string | undefined {
  try {
    const value = path.reduce<unknown>(
      (record, name) => (isRecord(record) ? record[name] : undefined),
      JSON.parse(json),
    );
    return typeof value === "string" && value.trim() ? value.trim() : undefined;
  } catch {
    return undefined;
  }
}
