import { countOf } from "@/lib/text/count-of";

const MAX_NAMES = 3;

/** The end of a notice about a file that lacks these pictures. Empty if none is missing. */
export function withoutPictures(missing: readonly string[]): string {
  if (missing.length === 0) return "";
  return `, without ${missing.length > MAX_NAMES ? countOf(missing.length, "picture") : missing.join(", ")}`;
}
