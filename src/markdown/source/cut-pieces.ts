import { type Definitions, definitionsIn } from "./definitions";

/**
 * A slice of Markdown that can be parsed on its own, so that streaming re-parses only the last piece. Concatenated, the
 * pieces equal the text. A cut is made only where a new block certainly starts, so no later complete line can
 * invalidate it.
 *
 * For example, "# Tea\n\nBoil water.\n```sh\nls\n```\nDone" has four pieces: the heading with the blank line after it,
 * the paragraph, the code block and "Done".
 */
export type Piece = PieceType & {
  /** The piece's offset in the text. */
  readonly start: number;
  readonly source: string;
};

type PieceType =
  | { readonly kind: "text" }
  /** An unindented fenced code block, including its fences. */
  | { readonly kind: "code" }
  /** A display formula, including its "$$" lines. */
  | { readonly kind: "formula" }
  /** Further rows of the table that ends the previous piece. */
  | { readonly kind: "rows"; readonly tableHead: string };

export interface CutText {
  readonly pieces: readonly Piece[];
  /** All link and footnote definitions in the text. */
  readonly definitions: Definitions;
}

/**
 * Returns a function that splits text into pieces. If a text extends that of the previous call, only its new lines are
 * processed.
 */
export function createPieceCutter(): (text: string) => CutText {
  let complete = NO_LINES;
  return (text) => {
    const known = text.startsWith(complete.text) ? complete : NO_LINES;
    complete = addLines(known, text.slice(0, text.lastIndexOf("\n") + 1));
    // The last line may still grow, so it is not kept for the next call.
    const { settled, open } = addLines(complete, text);
    return open.start < text.length ? addPieces(settled, [pieceOf(open, text, text.length)]) : settled;
  };
}

/** A text that has been cut line by line. */
interface CutLines {
  readonly text: string;
  /** The pieces to which no further line can be added. */
  readonly settled: CutText;
  /** The piece after them, which the next line may continue. */
  readonly open: OpenPiece;
}

const NO_LINES: CutLines = { text: "", settled: { pieces: [], definitions: new Map() }, open: emptyPiece(0) };

/** Adds the lines of `text` that come after the known ones. */
function addLines(known: CutLines, text: string): CutLines {
  const pieces: Piece[] = [];
  let { open } = known;
  for (const { 0: line, index } of text.slice(known.text.length).matchAll(/[^\n]*\n|[^\n]+/g)) {
    const next = addLine(open, line, known.text.length + index);
    if (next.start > open.start) pieces.push(pieceOf(open, text, next.start));
    open = next;
  }
  return { text, settled: addPieces(known.settled, pieces), open };
}

function addPieces({ pieces, definitions }: CutText, added: readonly Piece[]): CutText {
  const found = added.flatMap(({ kind, source }) =>
    kind === "code" || kind === "formula" ? [] : definitionsIn(source),
  );
  return {
    pieces: [...pieces, ...added],
    // Reversed, because the first definition of a label wins.
    definitions: found.length === 0 ? definitions : new Map([...found.reverse(), ...definitions]),
  };
}

function pieceOf({ type, start }: OpenPiece, text: string, end: number): Piece {
  return { ...type, start, source: text.slice(start, end) };
}

/** The last piece, with the state that decides whether the next line continues it. */
interface OpenPiece {
  readonly start: number;
  readonly type: PieceType;
  readonly lastLine: string;
  /** The block at the end of the piece. */
  readonly block: Block;
}

type Block =
  /** The piece has only blank lines so far. */
  | { readonly kind: "none" }
  /** Code or a formula, which only a line that matches `end` closes. */
  | { readonly kind: "fenced"; readonly end: RegExp }
  | ListItem
  /** `rowCount` is the number of rows in this piece, without the header. */
  | { readonly kind: "table"; readonly head: string; readonly rowCount: number }
  | { readonly kind: "quote" }
  /** Any other block, such as a paragraph, or a closed fence. */
  | { readonly kind: "other" };

/** The last item of a list. */
interface ListItem {
  readonly kind: "list";
  readonly isNumbered: boolean;
  /** The indent of the item's continuation lines. */
  readonly indent: number;
}

/** List items and table rows are batched, because starting the parser costs more than parsing one of them. */
const LIST_PIECE_LENGTH = 300;
const MAX_PIECE_ROWS = 8;

const BLANK_PATTERN = /^[ \t]*\r?\n?$/;
const FENCE_PATTERN = /^ {0,3}(`{3,}(?=[^`]*$)|~{3,})/;
const FORMULA_PATTERN = /^\$\$[ \t]*\r?\n?$/;
const ITEM_PATTERN = /^( {0,3})([-+*]|\d{1,9}[.)])([ \t]+)(?![ \t]|[-+*_ \t]*\r?\n?$)/;
const HEADING_PATTERN = /^#{1,6}[ \t]/;
const DELIMITER_ROW_PATTERN = /^\|(?:[ \t]*:?-+:?[ \t]*\|)+[ \t]*\r?\n$/;

function emptyPiece(start: number): OpenPiece {
  return { start, type: { kind: "text" }, lastLine: "", block: { kind: "none" } };
}

/** Adds a line to the open piece, or returns the new piece that the line starts. */
function addLine(open: OpenPiece, line: string, lineStart: number): OpenPiece {
  const continued = { ...open, lastLine: line };
  if (open.block.kind === "fenced") {
    if (!open.block.end.test(line)) return continued;
    return open.type.kind === "text" ? { ...continued, block: { kind: "other" } } : emptyPiece(lineStart + line.length);
  }
  if (BLANK_PATTERN.test(line)) return continued;
  if (open.block.kind === "none") return pieceStartingWith(open.start, line);
  if (startsNewPiece(open, line, lineStart)) return pieceStartingWith(lineStart, line);

  const block = continuedBlock(open, line);
  // The header is parsed again with each piece, so a wide one needs more rows per piece.
  if (block.kind === "table" && block.rowCount > MAX_PIECE_ROWS && lineStart - open.start >= block.head.length) {
    const type = { kind: "rows", tableHead: block.head } as const;
    return { start: lineStart, type, lastLine: line, block: { ...block, rowCount: 1 } };
  }
  return { ...continued, block };
}

function pieceStartingWith(start: number, line: string): OpenPiece {
  const piece = { ...emptyPiece(start), lastLine: line };
  if (FORMULA_PATTERN.test(line)) {
    return { ...piece, type: { kind: "formula" }, block: { kind: "fenced", end: FORMULA_PATTERN } };
  }
  const fence = codeFenceOf(line);
  if (fence) return { ...piece, type: { kind: line.startsWith(" ") ? "text" : "code" }, block: fence };
  return { ...piece, block: /^ {0,3}>/.test(line) ? { kind: "quote" } : (itemOf(line) ?? { kind: "other" }) };
}

function startsNewPiece({ start, lastLine, block }: OpenPiece, line: string, lineStart: number): boolean {
  const item = itemOf(line);
  if (block.kind === "list" && indentOf(line) < block.indent && item?.isNumbered === block.isNumbered) {
    return lineStart - start >= LIST_PIECE_LENGTH;
  }
  if (/^[ \t]/.test(line)) return false;
  if (BLANK_PATTERN.test(lastLine) || HEADING_PATTERN.test(line) || FENCE_PATTERN.test(line)) return true;
  if (line.startsWith(">")) return block.kind !== "quote";
  // Only a list that starts at 1 can interrupt a paragraph.
  return item ? !item.isNumbered || /^1[.)]/.test(line) : FORMULA_PATTERN.test(line);
}

/**
 * Returns the block that contains a line of the open piece. The line may begin a new block, such as a table below a
 * sentence.
 */
function continuedBlock({ lastLine, block }: OpenPiece, line: string): Block {
  if (block.kind === "list" && indentOf(line) >= block.indent) return block;
  const fence = codeFenceOf(line);
  if (fence) return fence;
  if (block.kind === "quote") return block;
  if (block.kind === "table" && line.startsWith("|")) return { ...block, rowCount: block.rowCount + 1 };
  if (isTableHead(lastLine, line)) return { kind: "table", head: lastLine + line, rowCount: 0 };
  // If no list is open, a numbered line here is just paragraph text.
  return (block.kind === "list" && itemOf(line)) || { kind: "other" };
}

function codeFenceOf(line: string): Block | undefined {
  const [, fence] = FENCE_PATTERN.exec(line) ?? [];
  if (!fence) return undefined;
  return { kind: "fenced", end: new RegExp(`^ {0,3}${fence[0]}{${fence.length},}[ \\t]*\\r?\\n?$`) };
}

function itemOf(line: string): ListItem | undefined {
  const [, before = "", mark, space] = ITEM_PATTERN.exec(line) ?? [];
  if (mark === undefined || space === undefined) return undefined;
  const markEnd = before.length + mark.length;
  return { kind: "list", isNumbered: mark.length > 1, indent: markEnd + (space.length > 4 ? 1 : space.length) };
}

function indentOf(line: string): number {
  const [indent = ""] = /^[ \t]*/.exec(line) ?? [];
  return indent.replace(/\t/g, "    ").length;
}

function isTableHead(line: string, delimiterRow: string): boolean {
  if (!line.startsWith("|") || /[\\`]/.test(line) || !DELIMITER_ROW_PATTERN.test(delimiterRow)) return false;
  return line.trimEnd().split("|").length === delimiterRow.trimEnd().split("|").length;
}
