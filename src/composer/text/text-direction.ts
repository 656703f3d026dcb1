/** The scripts that are written from the right. */
const FROM_THE_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/**
 * The direction of a text, by its first letter. "auto" says the same of each paragraph, but has a browser lay out a long
 * one from its beginning at every key; so it is left to the short ones.
 */
export function textDirection(text: string): "auto" | "ltr" | "rtl" {
  if (text.length < SHORT) return "auto";
  return FROM_THE_RIGHT.test(/\p{L}/u.exec(text)?.[0] ?? "") ? "rtl" : "ltr";
}

const SHORT = 5000;
