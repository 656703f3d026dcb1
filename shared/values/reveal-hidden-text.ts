/** Matches a character that is drawn as nothing or as a space, such as a control character or the braille blank. */
const BLANK = String.raw`(?!\n)[\s\p{Cc}\p{Cf}\p{Default_Ignorable_Code_Point}\u2800]`;
const BLANK_LINES = new RegExp(`\\n(?:(?:${BLANK})*\\n){3,}`, "gu");
/** In a long run, blanks such as no-break spaces wrap to empty lines of their own. */
const BLANK_RUN = new RegExp(`(?:${BLANK}){200,}`, "gu");

/** Matches a Unicode tag character: an invisible copy of an ASCII character, which language models can read. */
const TAG = /[\u{e0020}-\u{e007e}]/gu;

/**
 * Makes a text safe to show in a permission request. Collapses blank lines and long runs of blanks, which could push
 * the end of a command out of view, escapes bidi controls, which could disguise it, and shows text in tag characters.
 */
export function revealHiddenText(text: string): string {
  return text
    .replace(/\r\n?|[\v\f\u0085\u2028\u2029]/g, "\n")
    .replace(TAG, (tag) => String.fromCharCode((tag.codePointAt(0) ?? 0) - 0xe0000))
    .replace(BLANK_LINES, "\n⋮\n")
    .replace(BLANK_RUN, " ⋮ ")
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, (mark) => `\\u${mark.charCodeAt(0).toString(16)}`);
}
