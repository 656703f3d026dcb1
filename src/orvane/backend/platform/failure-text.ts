import { reasonOf } from "@shared/errors/reason";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { SdkApiError } from "@/orvane/sdk/errors";

export const NO_ANSWER_IN_TIME = "Orvane did not answer in time";

/** Matches the end of the message with which a browser's `fetch` reports a lost connection. */
const LOST_CONNECTION = /(?:Failed to fetch|NetworkError when attempting to fetch resource\.|Load failed)$/;

/** A user-facing message for an error. It replaces the SDK's technical messages for a lost connection and a timeout. */
export function failureText(error: unknown): string {
  if (LOST_CONNECTION.test(reasonOf(error))) return UNREACHABLE;
  if (!(error instanceof SdkApiError)) return reasonOf(error);
  if (error.code === "TIMEOUT") return NO_ANSWER_IN_TIME;
  return error.name === "TypeError" ? UNREACHABLE : error.message;
}
