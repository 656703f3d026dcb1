/**
 * Makes a text safe to show in a permission request. Collapses runs of blank lines, which could push the end of a
 * command out of view, and escapes bidi controls, which could disguise it.
 */
export function revealHiddenText(text: string): string {
  return text
    .replace(/\n(?:[^\S\n]*\n){3,}/g, "\n⋮\n")
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, (mark) => `\\u${mark.charCodeAt(0).toString(16)}`);
}
