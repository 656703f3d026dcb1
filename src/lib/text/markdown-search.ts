import { foldText } from "./fold-text";

/** The first occurrence of a query in a Markdown source. */
export interface MarkdownMatch {
  readonly start: number;
  readonly end: number;
  /** The matched text as it is rendered. */
  readonly text: string;
}

export type MarkdownSearch = (source: string) => MarkdownMatch | undefined;

/**
 * Matches Markdown syntax that is not rendered: emphasis, code marks, escapes, and the brackets and address of a link.
 */
const HIDDEN = /[*~`[]|\\(?=[$#*_%&~])|\]\((?:[^()\n]|\([^()\n]*\)){0,1000}\)/g;

/**
 * Matches the parts of a query between which Markdown syntax may stand: words, white space and other characters. Each
 * Chinese, Japanese, Korean or Thai character is a part, because emphasis often begins between two of them.
 */
const PARTS =
  /(?:(?![\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}])[\p{L}\p{M}\p{N}_])+|\s+|./gsu;

/** Matches an Arabic letter with its vowel marks, which language models write and people leave out. */
const ARABIC_LETTER = /([\u0620-\u064a])[\u064b-\u0652]*/g;

/**
 * Returns a function that finds a query in Markdown as the user sees it: "total: 5" also in "**Total**: 5". Ignores
 * case, accents and Arabic vowel marks. A query that itself contains such syntax is searched as it is.
 */
export function markdownSearch(query: string): MarkdownSearch {
  const isSource = /[*~`[\]]/.test(query);
  const parts = foldText(query).match(isSource ? /.+/gs : PARTS) ?? [];
  const escaped = parts.map((part) => (part.trim() ? part.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&") : "\\s+"));
  const pattern = escaped.join(`(?:${HIDDEN.source})*`).replace(ARABIC_LETTER, "$1[\\u064b-\\u0652]*");
  const search = new RegExp(pattern);
  return (source) => {
    const match = search.exec(foldText(source));
    if (!match) return undefined;
    const end = match.index + match[0].length;
    const found = source.slice(match.index, end);
    return { start: match.index, end, text: isSource ? found : found.replace(HIDDEN, "") };
  };
}
