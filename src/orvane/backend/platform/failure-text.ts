import { reasonOf } from "@shared/errors/reason";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { SdkApiError } from "@/orvane/sdk/errors";

export const NO_ANSWER_IN_TIME = "Orvane did not answer in time";

/** A user-facing message for an error. It replaces the SDK's technical messages for a lost connection and a timeout. */
export function failureText(error: unknown): string {
  if (!(error instanceof SdkApiError)) return reasonOf(error);
  if (error.code === "TIMEOUT") return NO_ANSWER_IN_TIME;
  return error.name === "TypeError" ? UNREACHABLE : error.message;
}
