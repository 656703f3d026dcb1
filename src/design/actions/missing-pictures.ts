import { countOf } from "@/lib/text/count-of";

const MAX_NAMES = 3;

/**
 * Returns the end of a notice about an exported or imported file: the names of the pictures that it lacks. Empty if
 * none is missing.
 */
export function missingPicturesText(missing: readonly string[]): string {
  if (missing.length === 0) return "";
  return `, without ${missing.length > MAX_NAMES ? countOf(missing.length, "picture") : missing.join(", ")}`;
}
