import { fromMarkdown } from "mdast-util-from-markdown";
import { codeSpanEnd } from "./backticks";
import { dollarFormulaEnd, isEscaped } from "./dollar-signs";

/** Disables the inline syntax that is slow to parse. Only the positions of the paragraphs are needed. */
const blocksOnly = { disable: { null: ["attention", "codeText", "labelStartLink", "labelStartImage", "labelEnd"] } };

/**
 * Repairs the malformed tables that bots write: all on one line, directly under a sentence, with a delimiter row that
 * does not match the header, or with unescaped bars in code and formulas. Only top-level paragraphs are checked.
 */
export function repairTables(text: string): string {
  if (!DELIMITER_PATTERN.test(text)) return text;
  let repaired = "";
  let position = 0;
  for (const [start, end] of findParagraphs(text)) {
    const paragraph = text.slice(start, end);
    const table = escapeBarsInRows(paragraph);
    repaired += text.slice(position, start) + (/[`\\]/.test(paragraph) ? table : repairTableParagraph(table));
    position = end;
  }
  return repaired + text.slice(position);
}

/** The start and end offsets of the top-level paragraphs and tables, which CommonMark reads as paragraphs. */
function findParagraphs(text: string): (readonly [start: number, end: number])[] {
  const end = text.trimEnd().length;
  // Most calls pass a single table. Its lines all start with a bar, so the parser is not needed.
  const isOne = text
    .slice(0, end)
    .split("\n")
    .every((line) => line.startsWith("|"));
  if (isOne) return [[0, end]];
  return fromMarkdown(text, { extensions: [blocksOnly] }).children.flatMap(({ type, position }) => {
    const { start, end } = position ?? {};
    return type === "paragraph" && start?.offset !== undefined && end?.offset !== undefined
      ? [[start.offset, end.offset] as const]
      : [];
  });
}

/** Matches a bar beside a hyphen. Every delimiter row contains one. */
const DELIMITER_PATTERN = /-:?\s*\||\|\s*:?-/;
const DELIMITER_CELL = "[ \\t]*:?-+:?[ \\t]*";
const GLUED_DELIMITER_PATTERN = new RegExp(`\\|(?:${DELIMITER_CELL}\\|)+`);
const DELIMITER_CELL_PATTERN = /^:?-+:?$/;

/** Escapes the bars inside code and formulas, which would split a cell. Changes only rows with too many cells. */
function escapeBarsInRows(paragraph: string): string {
  const lines = paragraph.split("\n");
  const delimiterRow = lines.findIndex(isDelimiterRow);
  if (delimiterRow < 1) return paragraph;
  const repairRow = (row: string, width: number) => {
    if (cellCount(row) <= width) return row;
    const escaped = escapeBars(row);
    return cellCount(escaped) === width ? escaped : row;
  };
  const header = repairRow(lines[delimiterRow - 1] ?? "", cellCount(lines[delimiterRow] ?? ""));
  const rows = lines.slice(delimiterRow + 1).map((row) => repairRow(row, cellCount(header)));
  return [...lines.slice(0, delimiterRow - 1), header, lines[delimiterRow], ...rows].join("\n");
}

function cellCount(row: string): number {
  return tableCells(row.replaceAll("\\|", "")).length;
}

/** Escapes the bars in a table row's code and formulas. */
export function escapeBars(row: string): string {
  let escaped = "";
  let position = 0;
  const lastClosing = row.lastIndexOf("\\)");
  for (const { 0: mark, index } of row.matchAll(/`+|\$|\\\(/g)) {
    // Skip marks that cannot start a formula. Searching for the end of each would take seconds in a hostile row.
    const isText =
      mark === "$" ? isEscaped(row, index) || row.startsWith("$$$", index) : mark === "\\(" && index > lastClosing;
    const end = index < position || isText ? undefined : spanEnd(row, index);
    if (end === undefined) continue;
    // In TeX, "\|" is a double bar.
    const bar = mark.startsWith("`") ? "\\|" : "\\vert{}";
    escaped += row.slice(position, index) + row.slice(index, end).replace(/(?<!\\)\|/g, bar);
    position = end;
  }
  return escaped + row.slice(position);
}

function spanEnd(row: string, start: number): number | undefined {
  if (row[start] === "`") return codeSpanEnd(row, start);
  if (row[start] === "$") return dollarFormulaEnd(row, start);
  const closing = row.indexOf("\\)", start);
  return closing < 0 ? undefined : closing + 2;
}

function repairTableParagraph(paragraph: string): string {
  const lines = paragraph.split("\n");
  const repaired: string[] = [];
  let isInTable = false;
  for (const [index, line] of lines.entries()) {
    if (isInTable && line.includes("|")) {
      repaired.push(line);
      continue;
    }
    isInTable = false;
    const gluedRows =
      isDelimiterRow(line) || isDelimiterRow(lines[index + 1] ?? "") ? undefined : splitGluedTableRow(line);
    const header = repaired.at(-1) ?? "";
    if (gluedRows) {
      if (isText(repaired.at(-1))) repaired.push("");
      repaired.push(...gluedRows);
    } else if (isDelimiterRow(line) && isTableRow(header)) {
      isInTable = true;
      if (isText(repaired.at(-2))) repaired.splice(-1, 0, "");
      const width = tableCells(header).length;
      repaired.push(tableCells(line).length === width ? line : delimiterRowFor(line, width));
    } else repaired.push(line);
  }
  return repaired.join("\n");
}

/** Splits a table written on one line into rows. Returns undefined for any other line. */
function splitGluedTableRow(line: string): string[] | undefined {
  const delimiter = /^ {0,3}\|/.test(line) ? GLUED_DELIMITER_PATTERN.exec(line) : null;
  if (!delimiter) return undefined;
  const head = line.slice(0, delimiter.index);
  const body = line.slice(delimiter.index + delimiter[0].length);
  const header = tableCells(head);
  if (header.length < 2 || !/\|\s*$/.test(head) || !/^\s*(?:\||$)/.test(body)) return undefined;
  return [tableRow(header), delimiterRowFor(delimiter[0], header.length), ...gluedBodyRows(body, header.length)];
}

function gluedBodyRows(body: string, width: number): string[] {
  const cells = tableCells(body);
  const rows: string[] = [];
  let position = 0;
  while (position < cells.length) {
    const row = cells.slice(position, position + width);
    rows.push(tableRow([...row, ...Array<string>(width - row.length).fill("")]));
    position += width;
    // Skip the empty cell between one row's closing bar and the next row's opening bar.
    if (cells[position] === "") position += 1;
  }
  return rows;
}

function tableCells(line: string): string[] {
  const cells = line.split("|").map((cell) => cell.trim());
  if (cells[0] === "") cells.shift();
  if (cells.at(-1) === "") cells.pop();
  return cells;
}

function tableRow(cells: readonly string[]): string {
  return `| ${cells.join(" | ")} |`;
}

function delimiterRowFor(row: string, width: number): string {
  const cells = tableCells(row);
  return tableRow(Array.from({ length: width }, (_, index) => cells[index] ?? "---"));
}

function isDelimiterRow(line: string): boolean {
  const cells = tableCells(line);
  return line.includes("|") && cells.length > 0 && cells.every((cell) => DELIMITER_CELL_PATTERN.test(cell));
}

function isTableRow(line: string): boolean {
  return line.includes("|") && tableCells(line).length >= 2;
}

function isText(line: string | undefined): boolean {
  return line !== undefined && line.trim() !== "" && !isTableRow(line);
}
