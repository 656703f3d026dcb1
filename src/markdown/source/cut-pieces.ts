import { definitionsIn } from "./definitions";

/**
 * A slice of Markdown that can be parsed on its own, so that streaming re-parses only the last piece. Concatenated, the
 * pieces equal the text. A cut is made only where a new block certainly starts, so no later complete line can
 * invalidate it.
 *
 * For example, "# Tea\n\nBoil water.\n```sh\nls\n```\nDone" has four pieces: the heading with the blank line after it,
 * the paragraph, the code block and "Done".
 */
export type Piece = {
  /** The piece's offset in the text. */
  readonly start: number;
  readonly source: string;
} & (
  | { readonly kind: "text" }
  /** An unindented fenced code block, including its fences. */
  | { readonly kind: "code" }
  /** A display formula, including its "$$" lines. */
  | { readonly kind: "formula" }
  /** Further rows of the table that ends the previous piece. */
  | { readonly kind: "rows"; readonly tableHead: string }
);

export interface CutText {
  readonly pieces: readonly Piece[];
  /** All link and footnote definitions in the text, separated by blank lines. */
  readonly definitions: string;
}

/**
 * Returns a function that splits text into pieces. If the text extends that of the previous call, it resumes from
 * there.
 */
export function createPieceCutter(): (text: string) => CutText {
  let completeLines = "";
  let pieces: readonly Piece[] = [];
  let open = emptyPiece(0);
  /** All link and footnote definitions in `pieces`. */
  let definitions = "";

  return (text) => {
    if (!text.startsWith(completeLines)) {
      completeLines = "";
      pieces = [];
      open = emptyPiece(0);
      definitions = "";
    }
    const settled = [...pieces];
    let lineStart = completeLines.length;
    for (let lineEnd = text.indexOf("\n", lineStart); lineEnd >= 0; lineEnd = text.indexOf("\n", lineStart)) {
      const line = text.slice(lineStart, lineEnd + 1);
      const next = addLine(open, line, lineStart);
      if (next.start > open.start) settled.push(pieceOf(open, text.slice(open.start, next.start)));
      open = next;
      lineStart = lineEnd + 1;
    }
    completeLines = text.slice(0, lineStart);
    definitions += definitionsOf(settled.slice(pieces.length));
    pieces = settled;

    const lastLine = text.slice(lineStart);
    const last = lastLine === "" ? open : addLine(open, lastLine, lineStart);
    const growing = last.start > open.start ? [pieceOf(open, text.slice(open.start, last.start))] : [];
    if (last.start < text.length) growing.push(pieceOf(last, text.slice(last.start)));
    return { pieces: [...settled, ...growing], definitions: definitions + definitionsOf(growing) };
  };
}

function definitionsOf(pieces: readonly Piece[]): string {
  return pieces
    .map(({ kind, source }) => (kind === "code" || kind === "formula" ? "" : definitionsIn(source)))
    .join("");
}

/** The last piece, with the state that decides whether the next line continues it or starts a new piece. */
interface OpenPiece {
  readonly start: number;
  readonly kind: Piece["kind"];
  /** Whether the piece has only blank lines so far. */
  readonly isBlank: boolean;
  readonly isAfterBlankLine: boolean;
  readonly isQuote: boolean;
  /** The last list item, as long as the piece contains only a list. */
  readonly item?: ListItem;
  /** Inside a fence, the pattern of its closing line. */
  readonly closedBy?: RegExp;
  /** The header and delimiter rows of the table that the last line belongs to. */
  readonly tableHead?: string;
  /** For a "rows" piece: the value of `tableHead` at its first line. It is kept after the table ends. */
  readonly firstTableHead?: string;
  readonly rowCount: number;
  readonly previousLine: string;
}

interface ListItem {
  readonly isNumbered: boolean;
  /** The indent of the list item's continuation lines. */
  readonly indent: number;
}

/** List items and table rows are batched, because starting the parser costs more than parsing one of them. */
const LIST_PIECE_LENGTH = 300;
const ROWS_OF_PIECE = 8;

const BLANK_PATTERN = /^[ \t]*\r?\n?$/;
const FENCE_PATTERN = /^( {0,3})(`{3,}(?=[^`]*$)|~{3,})/;
const FORMULA_PATTERN = /^\$\$[ \t]*\r?\n?$/;
const ITEM_PATTERN = /^( {0,3})([-+*]|\d{1,9}[.)])([ \t]+)(?![-+*_ \t]*\r?\n?$)/;
const HEADING_PATTERN = /^#{1,6}[ \t]/;
const DELIMITER_ROW_PATTERN = /^\|(?:[ \t]*:?-+:?[ \t]*\|)+[ \t]*\r?\n$/;

function emptyPiece(start: number): OpenPiece {
  return { start, kind: "text", isBlank: true, isAfterBlankLine: true, isQuote: false, rowCount: 0, previousLine: "" };
}

function pieceOf({ start, kind, firstTableHead: tableHead = "" }: OpenPiece, source: string): Piece {
  return kind === "rows" ? { kind, start, source, tableHead } : { kind, start, source };
}

/** Adds a line to the open piece, or returns the new piece that the line starts. */
function addLine(open: OpenPiece, line: string, lineStart: number): OpenPiece {
  if (open.closedBy) {
    if (!open.closedBy.test(line)) return open;
    return open.kind === "text" ? { ...open, closedBy: undefined } : emptyPiece(lineStart + line.length);
  }
  if (BLANK_PATTERN.test(line)) return { ...open, isAfterBlankLine: true, tableHead: undefined };
  if (open.isBlank) return pieceStartingWith(open.start, line);
  if (open.tableHead && open.rowCount >= ROWS_OF_PIECE && line.startsWith("|")) {
    const { tableHead } = open;
    return { ...pieceStartingWith(lineStart, line), kind: "rows", tableHead, firstTableHead: tableHead, rowCount: 1 };
  }
  return startsNewPiece(open, line, lineStart) ? pieceStartingWith(lineStart, line) : continuePieceWith(open, line);
}

function startsNewPiece(open: OpenPiece, line: string, lineStart: number): boolean {
  const item = itemOf(line);
  if (open.item && indentOf(line) < open.item.indent && item?.isNumbered === open.item.isNumbered) {
    return lineStart - open.start >= LIST_PIECE_LENGTH;
  }
  if (/^[ \t]/.test(line)) return false;
  if (open.isAfterBlankLine || HEADING_PATTERN.test(line) || FENCE_PATTERN.test(line)) return true;
  if (line.startsWith(">")) return !open.isQuote;
  // Only a list that starts at 1 can interrupt a paragraph.
  return item ? !item.isNumbered || /^1[.)]/.test(line) : FORMULA_PATTERN.test(line);
}

function pieceStartingWith(start: number, line: string): OpenPiece {
  const piece = { ...emptyPiece(start), isBlank: false, isAfterBlankLine: false, previousLine: line };
  const fence = FENCE_PATTERN.exec(line);
  if (fence) return { ...piece, kind: fence[1] === "" ? "code" : "text", closedBy: fenceEnd(fence[2] ?? "") };
  if (FORMULA_PATTERN.test(line)) return { ...piece, kind: "formula", closedBy: FORMULA_PATTERN };
  return { ...piece, isQuote: /^ {0,3}>/.test(line), item: itemOf(line) };
}

function continuePieceWith(open: OpenPiece, line: string): OpenPiece {
  const next = { ...open, isAfterBlankLine: false, previousLine: line };
  if (open.item && indentOf(line) >= open.item.indent) return next;
  const fence = FENCE_PATTERN.exec(line);
  if (fence) return { ...next, item: undefined, closedBy: fenceEnd(fence[2] ?? "") };
  if (open.tableHead) {
    return line.startsWith("|") ? { ...next, rowCount: open.rowCount + 1 } : { ...next, tableHead: undefined };
  }
  const tableHead = isTableHead(open.previousLine, line) ? open.previousLine + line : undefined;
  // If no list is open, a numbered line here is just paragraph text.
  return { ...next, item: open.item && itemOf(line), tableHead, rowCount: 0 };
}

function indentOf(line: string): number {
  const [indent = ""] = /^[ \t]*/.exec(line) ?? [];
  return indent.replace(/\t/g, "    ").length;
}

function itemOf(line: string): ListItem | undefined {
  const [, before = "", mark, space] = ITEM_PATTERN.exec(line) ?? [];
  if (mark === undefined || space === undefined) return undefined;
  const markEnd = before.length + mark.length;
  return { isNumbered: mark.length > 1, indent: markEnd + (space.length > 4 ? 1 : space.length) };
}

function fenceEnd(fence: string): RegExp {
  return new RegExp(`^ {0,3}${fence[0]}{${fence.length},}[ \\t]*\\r?\\n?$`);
}

function isTableHead(line: string, delimiterRow: string): boolean {
  if (!line.startsWith("|") || /[\\`]/.test(line) || !DELIMITER_ROW_PATTERN.test(delimiterRow)) return false;
  return line.trimEnd().split("|").length === delimiterRow.trimEnd().split("|").length;
}
