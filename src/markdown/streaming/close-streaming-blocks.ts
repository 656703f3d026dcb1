import { codeSpanEnd } from "@shared/markdown/backticks";
import { couldBecomeFormula, indexOfUnescaped, isEscaped } from "@shared/markdown/dollar-signs";
import { escapeBars } from "@shared/markdown/repair-tables";
import { isInOpenBracket } from "../source/math-delimiters";
import { closeStreamingMarkdown } from "./close-streaming-markdown";

/**
 * Repairs the last piece of a streaming text: what has arrived renders as it finally will, and anything still ambiguous
 * is held back. `tableHead` gives the column count for a piece that continues a table.
 */
export function closeStreamingBlocks(piece: string, tableHead = ""): string {
  if (isInFence(piece)) return withoutIncompleteFence(piece);
  const { text: whole, formulaEnd } = withoutIncompleteFormula(piece);
  const text = withoutIncompleteMarkers(withoutIncompleteTable(whole, tableHead));
  const growing = Math.max(lastParagraphStart(text), Math.min(formulaEnd, text.length));
  return text.slice(0, growing) + closeStreamingMarkdown(text.slice(growing));
}

/** Removes the last line of streaming code if it may be an incomplete opening or closing fence. */
export function withoutIncompleteFence(piece: string): string {
  const lineStart = piece.lastIndexOf("\n") + 1;
  const line = piece.slice(lineStart);
  return /^[ \t>]*(?:`+|~+)[ \t]*$/.test(line) || FENCE_LINE_PATTERN.test(line) ? piece.slice(0, lineStart) : piece;
}

const FENCE_LINE_PATTERN = /^[ \t]*(?:(?:[-+*]|\d{1,9}[.)]|>)[ \t]+)*(`{3,}|~{3,})/;
const CONTAINERS = "^[ \\t]*(?:(?:[-+*]|\\d{1,9}[.)]|>+|#{1,6})[ \\t]+)*";
/** Incomplete lines whose meaning is still ambiguous. */
const HALF_LINES = [
  "[-+*]|\\d{1,9}[.)]?|>+|#{1,6}|\\|", // a marker with no text yet
  "-+|=+|`{1,2}|~{1,2}|[*_]+", // part of a rule, a fence or emphasis
  "\\[[ xX]?\\]?|\\[\\^?\\d*\\]?", // a task checkbox or a footnote number
  "\\[(?!\\^)[^\\]]*\\]:[ \\t]*\\S*(?:[ \\t]+[\"'(].*)?", // a link definition, which is never shown
];
const DANGLING_MARKER_PATTERN = new RegExp(`${CONTAINERS}(?:${HALF_LINES.join("|")})?[ \\t]*$`);
const EMPTY_ITEM_PATTERN = new RegExp(`${CONTAINERS}(?:[-+*]|\\d{1,9}[.)]|>+|#{1,6})[ \\t]*$`);
const ROW_PATTERN = /^[ \t>]*\|/;
const PARAGRAPH_START_PATTERN = /^(?:[ \t]|>)*(?:(?:[-+*]|\d{1,9}[.)]|#{1,6})[ \t]+)+/;

function isInFence(text: string): boolean {
  let open = "";
  for (const line of text.split("\n")) {
    const fence = FENCE_LINE_PATTERN.exec(line)?.[1];
    if (!fence) continue;
    if (open === "") open = fence;
    else if (fence.startsWith(open) && line.trim() === fence) open = "";
  }
  return open !== "";
}

/** Removes an unclosed display formula. Also returns the end offset of the last closed one. */
function withoutIncompleteFormula(text: string): { text: string; formulaEnd: number } {
  let formulaEnd = 0;
  const special = /\\\[|\$\$|`+/g;
  for (let found = special.exec(text); found; found = special.exec(text)) {
    const [delimiter] = found;
    const contentStart = found.index + delimiter.length;
    if (delimiter.startsWith("`")) {
      special.lastIndex = codeSpanEnd(text, found.index) ?? contentStart;
      continue;
    }
    if (isEscaped(text, found.index) || (delimiter === "\\[" && isInOpenBracket(text, found.index))) continue;
    const end = indexOfUnescaped(text, delimiter === "$$" ? "$$" : "\\]", contentStart);
    if (end !== undefined) {
      formulaEnd = end + 2;
      special.lastIndex = formulaEnd;
    } else if (couldBecomeFormula(text.slice(contentStart))) {
      return { text: text.slice(0, found.index), formulaEnd };
    }
  }
  return { text, formulaEnd };
}

/** Holds back a table until its delimiter row is complete, and each row until it is complete. */
function withoutIncompleteTable(text: string, tableHead: string): string {
  const lines = text
    .trimEnd()
    .replace(/\n[ \t>]*$/, "")
    .split("\n");
  const firstRow = lines.findLastIndex((line) => !ROW_PATTERN.test(line)) + 1;
  const rows = lines.slice(firstRow);
  if (rows.length === 0) return text;
  const lineIsOpen = !text.endsWith("\n");
  const textBefore = (index: number) => lines.slice(0, index).join("\n");
  const [head = "", delimiters] = tableHead === "" ? rows : [tableHead.split("\n")[0], ""];
  const lastRow = rows.at(-1) ?? "";
  const isLastRowOpen = lineIsOpen && barCount(lastRow) < barCount(head);
  if (delimiters === undefined) return textBefore(firstRow);
  const isInDelimiters = tableHead === "" && rows.length === 2 && /^[>|:\- \t]*$/.test(delimiters);
  if (isInDelimiters && isLastRowOpen) return textBefore(firstRow);
  return isLastRowOpen ? textBefore(lines.length - 1) : text;
}

function barCount(row: string): number {
  return escapeBars(row).replace(/\\\|/g, "").split("|").length - 1;
}

function withoutIncompleteMarkers(text: string): string {
  const lines = text.split("\n");
  if (lines.at(-1)?.trim() && DANGLING_MARKER_PATTERN.test(lines.at(-1) ?? "")) lines.pop();
  while (EMPTY_ITEM_PATTERN.test(lines.at(-1) ?? "")) lines.pop();
  return lines.join("\n");
}

/** The offset of the last paragraph, heading or list item. Emphasis cannot start before it. */
function lastParagraphStart(text: string): number {
  let lineEnd = text.length;
  while (lineEnd > 0) {
    const lineStart = text.lastIndexOf("\n", lineEnd - 1) + 1;
    const line = text.slice(lineStart, lineEnd);
    if (ROW_PATTERN.test(line)) return lineEnd;
    const marker = PARAGRAPH_START_PATTERN.exec(line);
    if (marker) return lineStart + marker[0].length;
    if (line.trim() === "" && lineEnd < text.length) return lineEnd + 1;
    lineEnd = lineStart - 1;
  }
  return 0;
}
