/** Matches characters that look like a space but cannot be typed. */
const BLANKS_PATTERN = /[\u00a0\u2000-\u200a\u202f]/g;

/**
 * Converts a file name to the form in which users and bots type it, so that they can find the file. macOS stores
 * accents as separate characters, and uses a special space before the "AM" in the name of a screenshot.
 */
export function typedFileName(name: string): string {
  return name.normalize("NFC").replace(BLANKS_PATTERN, " ");
}
