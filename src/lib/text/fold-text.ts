import { typedFileName } from "@/lib/files/typed-file-name";

/**
 * Matches accented letters, Arabic letters with a hamza, curly quotes, dashes, and the full-width letters, digits and
 * spaces of Japanese and Chinese keyboards. Plain Greek, Cyrillic and Arabic letters are excluded, because replacing
 * each of them would make searches of long texts several times slower.
 */
const FOLDED =
  /[\u00c0-\u024f\u0370-\u03b0\u03ca-\u040f\u0419\u0439\u0450-\u052f\u0622-\u0626\u1e00-\u1fff\u2010-\u201f\u2212\u3000\uff10-\uff19\uff21-\uff3a\uff41-\uff5a]/g;

/**
 * Removes what searches ignore: case, the accents of Latin, Greek and Cyrillic letters, the hamza of Arabic ones, full
 * width, and the shape of quotes and hyphens. Phones insert curly quotes, and language models write non-breaking
 * hyphens. The length stays the same, so that a position in the result is also one in the text.
 */
export function foldText(text: string): string {
  return text.replace(FOLDED, foldCharacter).toLowerCase();
}

/** Folds a file name, or a search for one, so that a search finds the name as it is typed. */
export function foldFileName(name: string): string {
  return foldText(typedFileName(name));
}

function foldCharacter(character: string): string {
  if (character === "ı") return "i"; // The Turkish “I” in lower case. Unicode does not treat it as an accented letter.
  if (character < "\u2010") return character.normalize("NFD").charAt(0);
  if (character >= "\u3000") return character.normalize("NFKC");
  if (character < "\u2018" || character === "\u2212") return "-";
  return character < "\u201c" ? "'" : '"';
}
