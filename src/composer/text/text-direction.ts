const RTL_SCRIPT = /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

/**
 * The `dir` attribute for a text. "auto" makes the browser lay out a whole paragraph on every key press, so long texts
 * get a fixed direction from their first letter.
 */
export function textDirection(text: string): "auto" | "ltr" | "rtl" {
  return text.length < MAX_AUTO_LENGTH ? "auto" : fieldDirection(text);
}

/** The direction of the field as a whole, from its first letter. It decides which side the scroll bar is on. */
export function fieldDirection(text: string): "ltr" | "rtl" {
  return RTL_SCRIPT.test(/\p{L}/u.exec(text)?.[0] ?? "") ? "rtl" : "ltr";
}

const MAX_AUTO_LENGTH = 5000;
