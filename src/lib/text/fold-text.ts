/**
 * Removes what searches ignore: case, and the accents of Latin, Greek and Cyrillic letters. The length stays the same,
 * so that a position in the result is one in the text.
 */
export function foldText(text: string): string {
  return text
    .replace(/[\u00c0-\u024f\u0370-\u052f\u1e00-\u1fff]/g, (letter) => letter.normalize("NFD").charAt(0))
    .toLowerCase();
}
