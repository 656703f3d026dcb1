/** Without the plain Greek and Cyrillic letters, for which a search of long texts would take several times as long. */
const ACCENTED = /[\u00c0-\u024f\u0370-\u03b0\u03ca-\u040f\u0419\u0439\u0450-\u052f\u1e00-\u1fff]/g;

/**
 * Removes what searches ignore: case, and the accents of Latin, Greek and Cyrillic letters. The length stays the same,
 * so that a position in the result is one in the text.
 */
export function foldText(text: string): string {
  return text.replace(ACCENTED, (letter) => letter.normalize("NFD").charAt(0)).toLowerCase();
}
