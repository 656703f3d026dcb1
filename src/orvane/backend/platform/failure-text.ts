import { reasonOf } from "@shared/errors/reason";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { SdkApiError } from "@/orvane/sdk/errors";

export const NO_ANSWER_IN_TIME = "Orvane did not answer in time";

/** The message of a failure for the user. The SDK's own texts for a lost connection and a timeout are technical. */
export function failureText(error: unknown): string {
  if (!(error instanceof SdkApiError)) return reasonOf(error);
  if (error.code === "TIMEOUT") return NO_ANSWER_IN_TIME;
  return error.name === "TypeError" ? UNREACHABLE : error.message;
}
