import { separateNestedFences } from "../markdown/nested-fences";

/**
 * Deeper nesting of lists, quotes or emphasis could freeze or crash parsing and rendering. Real text never comes close.
 */
export const MAX_MARKDOWN_NESTING = 60;

const NESTED_START_PATTERN = new RegExp(
  `^(?:[ \\t]*(?:>|(?:[-+*]|\\d{1,9}[.)])(?=[ \\t]))){${MAX_MARKDOWN_NESTING}}`,
  "m",
);

const MAX_PARAGRAPH_LENGTH = 20_000;
const BLANK_LINE_PATTERN = /\n[ \t>]*\r?\n/;
const BULLET_START_PATTERN = /\n(?= {0,3}[-+*][ \t]+\S)/;
const NUMBERED_ITEM_PATTERN = /^\d{1,9}\.[ \t]+\S/;
const TABLE_DELIMITER_PATTERN = /^\|(?:[ \t]*:?-+:?[ \t]*\|)+\s*$/;

/** The parser's time grows with at least the square of the number of brackets and list items. */
const MAX_MARKS = 1000;
const MARK_PATTERN = /\]|^[ \t>]*(?:[-+*]|\d{1,9}[.)])[ \t]/gm;
/** The maximum number of emphasis marks, which the parser handles faster. Underscores inside words are not counted. */
const MAX_EMPHASIS = 3000;
const EMPHASIS_PATTERN = /\*+|(?<!\w)_+|(?<!_)_+(?!\w)/g;
/**
 * The maximum number of addresses after an underscore, as in "_www.a.com_". For each, the parser may read the rest of
 * the word again.
 */
const MAX_ADDRESSES = 100;
const ADDRESS_PATTERN = /_www\./gi;
/**
 * The maximum number of openings such as "<!--", "<?" and "\``" (an escaped backtick, then the start of code). For each
 * one that is never closed, the parser reads the rest of the paragraph.
 */
const MAX_UNCLOSED_STARTS = 200;
const UNCLOSED_START_PATTERN = /<[!?]|\\``/g;

/**
 * Matches an unindented code block, which may be unclosed. The match never includes text after the end that the parser
 * finds. The groups are the block and its fence.
 */
const CODE_BLOCK_PATTERN =
  /^((`{3,20}|~{3,20})(?![`~]|[^\r\n]*`)[\s\S]*?(?:[\r\n] {0,3}\2[`~]*[ \t]*(?=[\r\n]|$)|(?![\s\S])))/m;

/**
 * Splits a Markdown text into parts that the parser reads quickly one by one. Returns undefined if parsing could still
 * take minutes. The caller must then show the text as plain text.
 *
 * In a complex text, each code block becomes a part of its own. The parser reads code of any length quickly, but a
 * hostile line before a code block, such as "<!--", could make it read the code as prose.
 */
export function splitMarkdown(markdown: string): readonly string[] | undefined {
  const text = separateNestedFences(markdown);
  if (!isMarkdownTooComplex(text)) return [text];
  const pieces = text.split(CODE_BLOCK_PATTERN); // prose, block, fence, prose and so on
  const prose = pieces.filter((_, index) => index % 3 === 0).join("\n");
  return isMarkdownTooComplex(prose) ? undefined : pieces.filter((_, index) => index % 3 < 2);
}

/** Whether parsing a Markdown text could take minutes, as with a hostile one of many "]" or "<!--". */
export function isMarkdownTooComplex(text: string): boolean {
  return (
    NESTED_START_PATTERN.test(text) ||
    (text.match(MARK_PATTERN)?.length ?? 0) > MAX_MARKS ||
    (text.match(EMPHASIS_PATTERN)?.length ?? 0) > MAX_EMPHASIS ||
    (text.match(ADDRESS_PATTERN)?.length ?? 0) > MAX_ADDRESSES ||
    (text.match(UNCLOSED_START_PATTERN)?.length ?? 0) > MAX_UNCLOSED_STARTS ||
    (text.length > MAX_PARAGRAPH_LENGTH &&
      text
        .split(BLANK_LINE_PATTERN)
        .flatMap(splitRows)
        .some(({ length }) => length > MAX_PARAGRAPH_LENGTH))
  );
}

/** Splits a list or table into its items or rows, which the parser reads separately. */
function splitRows(block: string): readonly string[] {
  const lines = block.trimEnd().split("\n");
  const isNumberedList = lines.every((line) => NUMBERED_ITEM_PATTERN.test(line));
  return isNumberedList || isTable(lines) ? lines : block.split(BULLET_START_PATTERN);
}

/** Whether the lines are certainly a table. Others that start with "|" are a paragraph. */
function isTable(lines: readonly string[]): boolean {
  const [head = "", delimiter = ""] = lines;
  return (
    TABLE_DELIMITER_PATTERN.test(delimiter) &&
    /^\|[^\\]*\|\s*$/.test(head) &&
    head.split("|").length === delimiter.split("|").length &&
    lines.every((line) => line.startsWith("|"))
  );
}
