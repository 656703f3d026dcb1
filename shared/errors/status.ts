import { isRecord } from "../values/is-record";

/** Returns the HTTP status that an error carries, if any. */
export function statusOf(error: unknown): number | undefined {
  return isRecord(error) && typeof error.status === "number" ? error.status : undefined;
}
