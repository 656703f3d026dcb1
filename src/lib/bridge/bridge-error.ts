import { reasonOf } from "@shared/errors/reason";

/** The message of a failed bridge call, without the prefix that a transport may add. */
export function bridgeErrorText(error: unknown): string {
  return reasonOf(error).replace(/^Error invoking remote method '[^']*': (?:Error: )?/, "");
}
