/** CJK punctuation and typographic quotation marks. */
const PUNCTUATION = "“”„«»\\u3000-\\u303f\\uff01-\\uff0f\\uff1a-\\uff20\\uff3b-\\uff40\\uff5b-\\uff65";
const REST = `[^\\s<>[\\]${PUNCTUATION}]*[^\\s<>[\\]${PUNCTUATION}?!.,:*_~"'\`)]`;

/** Matches a bare URL, without trailing punctuation. */
export const BARE_URL_PATTERN = new RegExp(`(?:https?:\\/\\/|www\\.)${REST}`, "y");

const UNDELIMITED_URL_PATTERN = new RegExp(`(?<![\\w<([/])https?:\\/\\/${REST}(?=[.,:;!?]*[[${PUNCTUATION}])`, "g");

/**
 * Wraps a bare URL in <…> if CJK punctuation, a quotation mark or a footnote follows it directly, because the parser
 * only ends URLs at whitespace. `text` must not contain code.
 */
export function encloseBareUrls(text: string): string {
  return text.replace(UNDELIMITED_URL_PATTERN, "<$&>");
}
