import { statusOf } from "@shared/errors/status";
import { isRecord } from "@shared/values/is-record";
import { failureText } from "../../platform/failure-text";
import { jsonResponse } from "../../router/responses";

/** Responds with the operation's result, or with the platform's error, including its `code`. */
export async function respondWith(operation: () => Promise<unknown>, status = 200): Promise<Response> {
  try {
    return jsonResponse(await operation(), status);
  } catch (failure) {
    return roomsErrorResponse(failure);
  }
}

export function roomsErrorResponse(failure: unknown): Response {
  const code = isRecord(failure) ? failure.code : undefined;
  const given = statusOf(failure);
  const status = given && given >= 400 && given <= 599 ? given : 502;
  const error = (failure instanceof Error && failureText(failure)) || "Orvane did not answer";
  if (given && status >= 500 && status !== 503) console.warn("[orvane rooms] request failed:", error);
  // A numeric code only repeats the HTTP status.
  const isWord = typeof code === "string" && !/^\d+$/.test(code);
  return jsonResponse({ error, ...(isWord && { code }) }, status);
}
