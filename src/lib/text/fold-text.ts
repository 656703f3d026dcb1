import { typedFileName } from "@/lib/files/typed-file-name";

/**
 * Matches accented letters and curly quotes. Plain Greek and Cyrillic letters are excluded, because replacing each of
 * them would make searches of long texts several times slower.
 */
const FOLDED = /[\u00c0-\u024f\u0370-\u03b0\u03ca-\u040f\u0419\u0439\u0450-\u052f\u1e00-\u1fff\u2018-\u201f]/g;

/**
 * Removes what searches ignore: case, the accents of Latin, Greek and Cyrillic letters, and the shape of quotes,
 * because phones insert curly ones. The length stays the same, so that a position in the result is one in the text.
 */
export function foldText(text: string): string {
  return text.replace(FOLDED, foldCharacter).toLowerCase();
}

/** Folds a file name, or a search for one, so that a search finds the name as it is typed. */
export function foldFileName(name: string): string {
  return foldText(typedFileName(name));
}

function foldCharacter(character: string): string {
  if (character < "\u2018") return character.normalize("NFD").charAt(0);
  return character < "\u201c" ? "'" : '"';
}
