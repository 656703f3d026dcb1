const CJK_PUNCTUATION = "\\u3000-\\u303f\\uff01-\\uff0f\\uff1a-\\uff20\\uff3b-\\uff40\\uff5b-\\uff65";
const REST = `[^\\s<>[\\]${CJK_PUNCTUATION}]*[^\\s<>[\\]${CJK_PUNCTUATION}?!.,:*_~"'\`)]`;

/** An address written without any markup; the marks after it belong to the sentence. */
export const BARE_ADDRESS_PATTERN = new RegExp(`(?:https?:\\/\\/|www\\.)${REST}`, "y");

const FOLLOWED_ADDRESS_PATTERN = new RegExp(
  `(?<![\\w<([/])https?:\\/\\/${REST}(?=[.,:;!?]*[[${CJK_PUNCTUATION}])`,
  "g",
);

/**
 * The parser ends an address at a blank. Chinese and Japanese go on without one, and a footnote follows without one in
 * every language. The text holds no code.
 */
export function encloseAddresses(text: string): string {
  return text.replace(FOLLOWED_ADDRESS_PATTERN, "<$&>");
}
