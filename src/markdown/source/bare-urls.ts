const CJK_PUNCTUATION = "\\u3000-\\u303f\\uff01-\\uff0f\\uff1a-\\uff20\\uff3b-\\uff40\\uff5b-\\uff65";
const REST = `[^\\s<>[\\]${CJK_PUNCTUATION}]*[^\\s<>[\\]${CJK_PUNCTUATION}?!.,:*_~"'\`)]`;

/** Matches a bare URL, without trailing punctuation. */
export const BARE_URL_PATTERN = new RegExp(`(?:https?:\\/\\/|www\\.)${REST}`, "y");

const UNDELIMITED_URL_PATTERN = new RegExp(`(?<![\\w<([/])https?:\\/\\/${REST}(?=[.,:;!?]*[[${CJK_PUNCTUATION}])`, "g");

/**
 * Wraps a bare URL in <…> if CJK punctuation or a footnote follows it directly, because the parser only ends URLs at
 * whitespace. `text` must not contain code.
 */
export function encloseBareUrls(text: string): string {
  return text.replace(UNDELIMITED_URL_PATTERN, "<$&>");
}
