/** The scripts that are written from the right. */
const FROM_THE_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/**
 * The direction of a text, by its first letter. "auto" says the same of each paragraph, but has a browser lay out a long
 * one from its beginning at every key; so it is left to the short ones.
 */
export function textDirection(text: string): "auto" | "ltr" | "rtl" {
  return text.length < SHORT ? "auto" : fieldDirection(text);
}

/** The direction of a field with this text as a whole, which decides the side of its scroll bar. */
export function fieldDirection(text: string): "ltr" | "rtl" {
  return FROM_THE_RIGHT.test(/\p{L}/u.exec(text)?.[0] ?? "") ? "rtl" : "ltr";
}

const SHORT = 5000;
