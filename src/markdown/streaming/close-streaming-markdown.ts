import { scanLinkDestination } from "@/lib/references/markdown-links";
import { BARE_ADDRESS_PATTERN } from "../source/bare-addresses";
import { codeSpanEnd } from "../source/code-spans";
import { couldBecomeFormula, dollarFormulaEnd, dollarRun } from "../source/dollar-signs";
import { markRoles } from "../source/emphasis";
import { closerPosition } from "../source/math-delimiters";

/**
 * Makes the growing end of a paragraph, heading or list item read as it will once it is whole: emphasis and code that
 * are still open are closed, a link whose address has not arrived is its label, and what makes no sense in part (a
 * formula, an image, a mark with nothing after it) waits.
 */
export function closeStreamingMarkdown(text: string): string {
  const marks: OpenMark[] = [];
  // Nothing goes on with a word behind which a blank stands.
  let arrived = /[^\s\]]\s*$/.test(text) ? text.trimEnd() : text;
  let shown = "";
  let position = 0;
  while (position < arrived.length) {
    const special = nextSpecial(arrived, position);
    shown += arrived.slice(position, special);
    position = special;
    const run = markRun(arrived, position);
    if (run) {
      // At the very end they either close what is closed below or begin what has not arrived.
      if (position + run.length === arrived.length) break;
      applyMarks(marks, run, arrived, position, shown.length);
      shown += run;
      position += run.length;
    } else if (position < arrived.length) {
      const step = readAt(arrived, position);
      if (step === "wait") break;
      shown += step.shown;
      position = step.next;
      arrived = arrived.slice(0, step.lastBefore);
    }
  }
  return closeMarks(shown, marks);
}

interface OpenMark {
  readonly character: string;
  readonly length: number;
  /** Where the mark stands in the shown text. */
  readonly start: number;
}

type Step = "wait" | { readonly shown: string; readonly next: number; readonly lastBefore?: number };

/** Nobody nests emphasis deeper: then the marks are something else. */
const MOST_MARKS = 10;
const FORMULA_CLOSERS: ReadonlyMap<string, string> = new Map([
  ["(", "\\)"],
  ["[", "\\]"],
]);
const SPECIAL_PATTERN = /[\\`$![<*_~]|https?:\/\/|www\./g;
const MARKS_PATTERN = /\*+|_+|(?<!~)~~(?!~)/y;
const TAG_PATTERN = /<[^\s<>][^<>\n]*>/y;
const DESTINATION_START_PATTERN = /^\s*(?:<[^<>]*>?|\S*)(?:\s+(?:["'(][\s\S]*)?)?$/;

function nextSpecial(text: string, position: number): number {
  SPECIAL_PATTERN.lastIndex = position;
  return SPECIAL_PATTERN.exec(text)?.index ?? text.length;
}

function markRun(text: string, position: number): string | undefined {
  MARKS_PATTERN.lastIndex = position;
  return MARKS_PATTERN.exec(text)?.[0];
}

/** Closes open marks with the run as far as it can, and opens with what is left of it. */
function applyMarks(marks: OpenMark[], run: string, text: string, position: number, start: number): void {
  const character = run[0] ?? "";
  const { canOpen, canClose } = markRoles(character, text[position - 1], text[position + run.length]);
  let left = run.length;
  while (canClose && left > 0) {
    const index = marks.findLastIndex((mark) => mark.character === character);
    const mark = marks[index];
    if (!mark) break;
    const closed = Math.min(mark.length, left);
    left -= closed;
    marks.splice(index, marks.length, ...(closed < mark.length ? [{ ...mark, length: mark.length - closed }] : []));
  }
  // Between letters, as in "a*b", or alone in quotes it is seldom emphasis.
  const [before = "", after = ""] = [text[position - 1], text[position + run.length]];
  const isMeant = /[^\W_]|\*/.test(before) ? !/\w/.test(after) : !/^(?:(["'])\1|\(\))$/.test(before + after);
  if (canOpen && left > 0 && (isMeant || left < run.length))
    marks.push({ character, length: left, start: start + run.length - left });
}

function closeMarks(shown: string, marks: readonly OpenMark[]): string {
  let text = shown.trimEnd();
  for (const { character, length, start } of marks.slice(-MOST_MARKS).toReversed()) {
    text = start + length >= text.length ? text.slice(0, start).trimEnd() : text + character.repeat(length);
  }
  return text;
}

function readAt(text: string, position: number): Step {
  switch (text[position]) {
    case "\\":
      return readEscape(text, position);
    case "`":
      return readCode(text, position);
    case "$":
      return readDollar(text, position);
    case "!":
      return readExclamation(text, position);
    case "[":
      return readLink(text, position);
    case "<":
      return readAngle(text, position);
    case "~":
      // Another one may follow.
      return position + 1 === text.length ? "wait" : as(text, position, position + 1);
    default:
      return as(text, position, addressEnd(text, position));
  }
}

/** The text stays as it is written. */
function as(text: string, from: number, to: number): Step {
  return { shown: text.slice(from, to), next: to };
}

function readEscape(text: string, position: number): Step {
  const closer = FORMULA_CLOSERS.get(text[position + 1] ?? "");
  const end = closer && closerPosition(text, closer, position + 2);
  if (typeof end === "number") return as(text, position, end + 2);
  const mayBeFormula = closer && couldBecomeFormula(text.slice(position + 2));
  return mayBeFormula || position + 1 === text.length ? "wait" : as(text, position, position + 2);
}

function readCode(text: string, position: number): Step {
  const end = codeSpanEnd(text, position);
  if (end !== undefined) return as(text, position, end);
  const [, fence = "", code = ""] = /^(`+)([\s\S]*?)`*$/.exec(text.slice(position)) ?? [];
  return code.trim() === "" ? "wait" : { shown: `${fence}${code}${fence}`, next: text.length };
}

function readDollar(text: string, position: number): Step {
  const end = dollarFormulaEnd(text, position);
  // An amount may go on after the sign that seems to close it, as in "$5/$10".
  if (end !== undefined)
    return end === text.length && /^\$\d/.test(text.slice(position)) ? "wait" : as(text, position, end);
  const width = dollarRun(text, position);
  const rest = text.slice(position + width);
  return !rest.includes("$") && couldBecomeFormula(rest) ? "wait" : as(text, position, position + width);
}

function readExclamation(text: string, position: number): Step {
  const isFirstOfWord = !/\S/.test(text[position - 1] ?? "");
  if (position + 1 === text.length && isFirstOfWord) return "wait";
  if (text[position + 1] !== "[") return as(text, position, position + 1);
  const labelEnd = closingBracket(text, position + 1);
  if (labelEnd === undefined || labelEnd + 1 === text.length) return "wait";
  const linkEnd = targetEnd(text, labelEnd + 1);
  return linkEnd === "open" ? "wait" : as(text, position, linkEnd ?? position + 2);
}

function readLink(text: string, position: number): Step {
  const labelEnd = closingBracket(text, position);
  const label = text.slice(position + 1, labelEnd);
  // "[!NOTE]" heads a quote.
  const isWordless = !/\p{L}/u.test(label) || /^![A-Z]*$/.test(label);
  // Outside its link, an escaped bracket would open a formula.
  const [words = ""] = label.split("\\[");
  const labelAlone = { shown: "", next: position + 1, lastBefore: position + 1 + words.length };
  if (labelEnd === undefined) {
    // A footnote, or a number in brackets, which seldom is a link.
    if (label.startsWith("^") || isWordless) return "wait";
    return /^\d+\s*[,)–-]/.test(label) ? as(text, position, position + 1) : labelAlone;
  }
  const linkEnd = labelEnd + 1 === text.length && !isWordless ? "open" : targetEnd(text, labelEnd + 1);
  if (linkEnd === "open") return labelAlone;
  return as(text, position, linkEnd ?? position + 1);
}

/** Where the address or label after a link's "]" ends; nothing when there is none, "open" when it has not all arrived. */
function targetEnd(text: string, position: number): number | "open" | undefined {
  if (text[position] === "(") {
    const scanned = scanLinkDestination(text, position + 1);
    if (scanned) return position + 1 + scanned.tail;
    return DESTINATION_START_PATTERN.test(text.slice(position + 1)) ? "open" : undefined;
  }
  if (text[position] !== "[") return undefined;
  const end = text.indexOf("]", position);
  return end < 0 ? "open" : end + 1;
}

function closingBracket(text: string, opening: number): number | undefined {
  let depth = 0;
  for (let position = opening; position < text.length; position += 1) {
    const character = text[position];
    if (character === "\\") position += 1;
    else if (character === "`") position = (codeSpanEnd(text, position) ?? position + 1) - 1;
    else if (character === "[") depth += 1;
    else if (character === "]") depth -= 1;
    if (depth === 0) return position;
  }
  return undefined;
}

function readAngle(text: string, position: number): Step {
  TAG_PATTERN.lastIndex = position;
  const tag = TAG_PATTERN.exec(text)?.[0];
  if (tag) return as(text, position, position + tag.length);
  return /^<[^\s<>]*$/.test(text.slice(position)) ? "wait" : as(text, position, position + 1);
}

function addressEnd(text: string, position: number): number {
  BARE_ADDRESS_PATTERN.lastIndex = position;
  return BARE_ADDRESS_PATTERN.test(text) ? BARE_ADDRESS_PATTERN.lastIndex : position + 1;
}
