import { encloseSpacedPaths } from "@shared/links/spaced-paths";
import { codeSpanEnd } from "@shared/markdown/backticks";
import { BARE_URL_PATTERN } from "@shared/markdown/bare-urls";
import {
  couldBecomeFormula,
  dollarFormulaEnd,
  dollarRun,
  indexOfUnescaped,
  isBehindAmount,
} from "@shared/markdown/dollar-signs";
import { isLiteral } from "@shared/markdown/literal-marks";
import { scanLinkDestination } from "@/lib/references/markdown-links";
import { emphasisRoles } from "../source/emphasis";

/**
 * Repairs the inline markup at the end of a streaming paragraph, heading or list item. Open emphasis and code are
 * closed, a link without its URL shows as its label, and a partial formula, image or dangling delimiter is held back.
 */
export function closeStreamingMarkdown(source: string): string {
  const text = encloseSpacedPaths(source);
  const marks: OpenMark[] = [];
  // Keep whitespace after "]": it proves that no link target follows.
  let arrived = /[^\s\]]\s*$/.test(text) ? text.trimEnd() : text;
  let shown = "";
  let position = 0;
  while (position < arrived.length) {
    const special = nextSpecial(arrived, position);
    shown += arrived.slice(position, special);
    position = special;
    const run = markRun(arrived, position);
    if (run) {
      // Drop a trailing delimiter: `closeMarks` closes what is open, and an opener has no content yet.
      if (position + run.length === arrived.length) break;
      applyMarks(marks, run, arrived, position, shown.length);
      shown += run;
      position += run.length;
    } else if (position < arrived.length) {
      const step = readNextStep(arrived, position);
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
  /** The delimiter's offset in the output. */
  readonly start: number;
}

type Step = "wait" | { readonly shown: string; readonly next: number; readonly lastBefore?: number };

/** Real emphasis never nests this deep, so further delimiters are not closed. */
const MAX_MARKS = 10;
const FORMULA_CLOSERS: ReadonlyMap<string, string> = new Map([
  ["(", "\\)"],
  ["[", "\\]"],
]);
const SPECIAL_PATTERN = /[\\`$![<*_~]|https?:\/\/|www\./g;
const MARKS_PATTERN = /\*+|_+|(?<!~)~~(?!~)/y;
const TAG_PATTERN = /<[^\s<>][^<>\n]*>/y;
/** Matches an unfinished link destination. The path of a file may contain spaces. */
const DESTINATION_START_PATTERN =
  /^\s*(?:<[^<>]*>?|\S*)(?:\s+(?:["'(][\s\S]*)?)?$|^(?=.{1,100}$)(?:[^<>"()]|\([^<>"()]*\))*(?:\([^<>"()]*)?$/;

function nextSpecial(text: string, position: number): number {
  SPECIAL_PATTERN.lastIndex = position;
  return SPECIAL_PATTERN.exec(text)?.index ?? text.length;
}

function markRun(text: string, position: number): string | undefined {
  MARKS_PATTERN.lastIndex = position;
  return MARKS_PATTERN.exec(text)?.[0];
}

/** Uses a delimiter run to close open marks, and opens a new mark with any remainder. */
function applyMarks(marks: OpenMark[], run: string, text: string, position: number, start: number): void {
  const character = run[0] ?? "";
  const [before = "", after = ""] = [text[position - 1], text[position + run.length]];
  if (isLiteral(run, before + after)) return;
  // An asterisk inside a later word does not end the emphasis, as in "*for Lehrer*innen".
  const isLaterWord = text.lastIndexOf(" ", position) > text.lastIndexOf("*", position - 1);
  if (run === "*" && isLaterWord && /^[a-zà-ÿ]{2}$/i.test(before + after)) return;
  const { canOpen, canClose } = emphasisRoles(character, text[position - 1], text[position + run.length]);
  let left = run.length;
  while (canClose && left > 0) {
    const index = marks.findLastIndex((mark) => mark.character === character);
    const mark = marks[index];
    if (!mark) break;
    const closed = Math.min(mark.length, left);
    left -= closed;
    marks.splice(index, marks.length, ...(closed < mark.length ? [{ ...mark, length: mark.length - closed }] : []));
  }
  // A delimiter between letters ("a*b") or in a masked number ("****-1234") is rarely emphasis.
  const isText = (/[^\W_]|\*/.test(before) && /\w/.test(after)) || /^[*_]{3}[*_/-]/.test(run + after);
  if (canOpen && left > 0 && (!isText || left < run.length))
    marks.push({ character, length: left, start: start + run.length - left });
}

function closeMarks(shown: string, marks: readonly OpenMark[]): string {
  let text = shown.trimEnd();
  for (const { character, length, start } of marks.slice(-MAX_MARKS).toReversed()) {
    text = start + length >= text.length ? text.slice(0, start).trimEnd() : text + character.repeat(length);
  }
  return text;
}

function readNextStep(text: string, position: number): Step {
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
      // A second "~" may follow.
      return position + 1 === text.length ? "wait" : copyRange(text, position, position + 1);
    default:
      return copyRange(text, position, addressEnd(text, position));
  }
}

/** A step that copies the range unchanged. */
function copyRange(text: string, from: number, to: number): Step {
  return { shown: text.slice(from, to), next: to };
}

function readEscape(text: string, position: number): Step {
  const closer = FORMULA_CLOSERS.get(text[position + 1] ?? "");
  const end = closer && indexOfUnescaped(text, closer, position + 2);
  if (typeof end === "number") return copyRange(text, position, end + 2);
  const mayBeFormula = closer && couldBecomeFormula(text.slice(position + 2));
  return mayBeFormula || position + 1 === text.length ? "wait" : copyRange(text, position, position + 2);
}

function readCode(text: string, position: number): Step {
  const end = codeSpanEnd(text, position);
  if (end !== undefined) return copyRange(text, position, end);
  const [, fence = "", code = ""] = /^(`+)([\s\S]*?)`*$/.exec(text.slice(position)) ?? [];
  return code.trim() === "" ? "wait" : { shown: `${fence}${code}${fence}`, next: text.length };
}

function readDollar(text: string, position: number): Step {
  const end = dollarFormulaEnd(text, position);
  // The next character may still show that the last sign closes no formula, as in "$5/$10" and "$HOME/$USER".
  if (end !== undefined) {
    const isOpen = end === text.length && /^\$(?:\s?\d|[^$]*[/:;,.+*=]\$$)/.test(text.slice(position));
    return isOpen ? "wait" : copyRange(text, position, end);
  }
  const width = dollarRun(text, position);
  const rest = text.slice(position + width);
  return indexOfUnescaped(rest, "$", 0) === undefined && !isBehindAmount(text, position) && couldBecomeFormula(rest)
    ? "wait"
    : copyRange(text, position, position + width);
}

function readExclamation(text: string, position: number): Step {
  const isFirstOfWord = !/\S/.test(text[position - 1] ?? "");
  if (position + 1 === text.length && isFirstOfWord) return "wait";
  if (text[position + 1] !== "[") return copyRange(text, position, position + 1);
  const labelEnd = closingBracket(text, position + 1);
  if (labelEnd === undefined || labelEnd + 1 === text.length) return "wait";
  const linkEnd = targetEnd(text, labelEnd + 1);
  return linkEnd === "open" ? "wait" : copyRange(text, position, linkEnd ?? position + 2);
}

function readLink(text: string, position: number): Step {
  const labelEnd = closingBracket(text, position);
  const label = text.slice(position + 1, labelEnd);
  // "[!NOTE]" is a callout marker, not a link.
  const isWordless = !/\p{L}/u.test(label) || /^![A-Z]*$/.test(label);
  // Cut the label at an escaped bracket, which would open a formula outside the link.
  const [words = ""] = label.split("\\[");
  const labelAlone = { shown: "", next: position + 1, lastBefore: position + 1 + words.length };
  if (labelEnd === undefined) {
    // A footnote or a bracketed number is rarely a link.
    if (label.startsWith("^") || isWordless) return "wait";
    return /^\d+\s*[,)–-]/.test(label) ? copyRange(text, position, position + 1) : labelAlone;
  }
  const linkEnd = labelEnd + 1 === text.length && !isWordless ? "open" : targetEnd(text, labelEnd + 1);
  if (linkEnd === "open") return labelAlone;
  return copyRange(text, position, linkEnd ?? position + 1);
}

/** The end of the `(url)` or `[label]` after a link's text: undefined if there is none, "open" if it is incomplete. */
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
  if (tag) return copyRange(text, position, position + tag.length);
  return /^<[^\s<>]*$/.test(text.slice(position)) ? "wait" : copyRange(text, position, position + 1);
}

function addressEnd(text: string, position: number): number {
  BARE_URL_PATTERN.lastIndex = position;
  return BARE_URL_PATTERN.test(text) ? BARE_URL_PATTERN.lastIndex : position + 1;
}
