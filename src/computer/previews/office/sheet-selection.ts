import type { SheetRows } from "./read-sheets";

/** The index that represents the column headers as a row, and the row headers as a column. */
export const HEADER = -1;

export interface Cell {
  readonly row: number;
  readonly column: number;
}

/** The rectangle between two cells. Extending it moves the focus and keeps the anchor. */
export interface Selection {
  readonly anchor: Cell;
  readonly focus: Cell;
}

const FIRST_CELL: Cell = { row: 0, column: 0 };

/** Selects a cell or, for a header, its column, its row or everything. Pass `anchor` to extend a selection. */
export function selectTarget({ row, column }: Cell, last: Cell, anchor?: Cell): Selection {
  const isCorner = row === HEADER && column === HEADER;
  return {
    anchor: anchor && !isCorner ? anchor : { row: Math.max(0, row), column: Math.max(0, column) },
    focus: { row: row === HEADER ? last.row : row, column: column === HEADER ? last.column : column },
  };
}

/** The selection after a movement key, or undefined if the key does not move. */
export function moveSelection(
  selection: Selection | undefined,
  { key, shiftKey }: Pick<KeyboardEvent, "key" | "shiftKey">,
  last: Cell,
): Selection | undefined {
  // Without a selection, Tab leaves the grid. Otherwise keyboard users would be trapped in it.
  if (key === "Tab" && !selection) return undefined;
  const forward = shiftKey ? -1 : 1;
  const steps: Readonly<Record<string, readonly [rows: number, columns: number]>> = {
    ArrowUp: [-1, 0],
    ArrowDown: [1, 0],
    ArrowLeft: [0, -1],
    ArrowRight: [0, 1],
    Tab: [0, forward],
    Enter: [forward, 0],
  };
  const step = steps[key];
  if (!step) return undefined;
  const from = selection?.focus ?? FIRST_CELL;
  const focus = {
    row: Math.max(0, Math.min(last.row, from.row + step[0])),
    column: Math.max(0, Math.min(last.column, from.column + step[1])),
  };
  return { anchor: selection && shiftKey && key.startsWith("Arrow") ? selection.anchor : focus, focus };
}

export function rangeOf({ anchor, focus }: Selection): { start: Cell; end: Cell } {
  return {
    start: { row: Math.min(anchor.row, focus.row), column: Math.min(anchor.column, focus.column) },
    end: { row: Math.max(anchor.row, focus.row), column: Math.max(anchor.column, focus.column) },
  };
}

/** The selection as a reference: "B2:D4", or "B2" for a single cell. */
export function rangeName(selection: Selection): string {
  const { start, end } = rangeOf(selection);
  const [from, to] = [start, end].map(({ row, column }) => columnLetters(column) + (row + 1));
  return from === to ? `${from}` : `${from}:${to}`;
}

/** Converts a column's index to its letters: 0 gives "A" and 26 gives "AA". */
export function columnLetters(index: number): string {
  const letter = String.fromCharCode(65 + (index % 26));
  return index < 26 ? letter : columnLetters(Math.floor(index / 26) - 1) + letter;
}

/** The range as tab-separated text, which spreadsheet programs can paste. */
export function rangeAsTsv(rows: SheetRows, anchor: Cell, focus: Cell): string {
  const { start, end } = rangeOf({ anchor, focus });
  const quote = (text = "") => (/[\t\n\r"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
  const length = end.column - start.column + 1;
  return rows
    .slice(start.row, end.row + 1)
    .map((row) => Array.from({ length }, (_, offset) => quote(row[start.column + offset])).join("\t"))
    .join("\n");
}
