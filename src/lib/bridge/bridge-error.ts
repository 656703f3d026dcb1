import { reasonOf } from "@shared/errors/reason";

const TRANSPORT_PREFIX = /^(?:Error invoking remote method (?:'[^'\r\n]*'|"[^"\r\n]*"):\s*)?(?:Error:\s*)?/i;

/** The message of a failed bridge call, without the prefix that a transport may add. */
export function bridgeErrorText(error: unknown): string {
  return reasonOf(error).replace(TRANSPORT_PREFIX, "").trim();
}
