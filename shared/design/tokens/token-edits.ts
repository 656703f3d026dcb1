/* Edits of tokens.css. People write this file too, so an edit changes nothing but the declarations that it concerns. */
import { MODE_NAME } from "../ids";
import { missingClosers } from "../style";
import {
  blankComments,
  blockDeclarations,
  DECLARATION,
  modeSelector,
  parseTokenBlocks,
  type TokenBlock,
  tokenModes,
} from "./token-blocks";

const TOKEN_NAME = /^--[\w\u0080-\uffff-]+$/;

/**
 * Sets a token in a mode; "" is the default mode. Null removes the token; removed from the default mode, it also
 * disappears from every other mode.
 */
export function setTokenValue(text: string, mode: string, name: string, value: string | null): string {
  const cleaned = value === null ? null : sanitizeValue(value);
  if (!TOKEN_NAME.test(name) || (mode && !MODE_NAME.test(mode)) || cleaned === "") return text;

  const blocks = parseTokenBlocks(text);
  const declaring = blocks.filter((block) => blockDeclarations(text.slice(block.bodyStart, block.bodyEnd)).has(name));
  // A token of the default mode may be declared only outside `:root`, for example under `html`. In that case, edit it
  // there.
  const ownMode = mode || (declaring.some((block) => block.mode === "") ? "" : null);
  const own = declaring.filter((block) => block.mode === ownMode);
  const editBlock = (source: string, { bodyStart, bodyEnd }: TokenBlock) =>
    replaceRange(source, bodyStart, bodyEnd, setDeclaration(source.slice(bodyStart, bodyEnd), name, cleaned));
  if (cleaned === null) return (mode ? own : declaring).reduceRight(editBlock, text);

  const target = own.at(-1) ?? blocks.find((block) => block.mode === mode);
  if (target) return editBlock(text, target);
  const body = `{\n  ${name}: ${cleaned};\n}\n`;
  if (mode) return appendBlock(text, `${modeSelector(mode)} ${body}`);
  return text.trim() ? `:root ${body}\n${text.trimStart()}` : `:root ${body}`;
}

/** Adds the former value's unit to a number that was entered without one: "24" instead of "16px" becomes "24px". */
export function withUnitOf(former = "", value: string): string {
  const unit = /^-?[\d.]+([a-z]+|%)$/.exec(former.trim())?.[1];
  return unit && value.trim() && Number.isFinite(Number(value)) ? `${value.trim()}${unit}` : value;
}

/**
 * Removes characters that would end the declaration or start a comment. The value must also be complete, or else it
 * would contain the declarations after it: a text with a single apostrophe, such as `Don't`, becomes a string.
 */
function sanitizeValue(value: string): string {
  const cleaned = value
    .replace(/[;{}<]/g, "")
    .replace(/\/\*+/g, "/")
    .trim();
  const closers = missingClosers(cleaned);
  return /["']/.test(closers) ? `"${cleaned.replace(/["\\]/g, "\\$&")}"` : cleaned + closers;
}

/** Changes the first declaration of the name and removes its repetitions. Null removes all. */
function setDeclaration(body: string, name: string, value: string | null): string {
  const code = blankComments(body);
  const found = [...code.matchAll(DECLARATION)].filter((match) => match[1] === name);
  if (found.length === 0) return value === null ? body : appendDeclaration(body, `${name}: ${value};`);
  return found.reduceRight((edited, { 0: declaration, index: start }, position) => {
    const end = start + declaration.length;
    const hasSemicolon = code[end] === ";";
    const valueEnd = start + declaration.trimEnd().length;
    if (value === null || position > 0) return removeRange(edited, start, hasSemicolon ? end + 1 : valueEnd);
    return replaceRange(edited, start, valueEnd, `${name}: ${value}${hasSemicolon ? "" : ";"}`);
  }, body);
}

function appendDeclaration(body: string, declaration: string): string {
  const code = blankComments(body).trimEnd();
  const closed = code && !code.endsWith(";") ? replaceRange(body, code.length, code.length, ";") : body;
  const content = closed.trimEnd();
  const trailing = closed.slice(content.length);
  const lineBreak = body.includes("\r\n") ? "\r\n" : "\n";
  return `${content}${lineBreak}  ${declaration}${trailing.includes("\n") ? trailing : lineBreak}`;
}

export function addModeBlock(text: string, mode: string): string {
  if (!MODE_NAME.test(mode) || tokenModes(text).includes(mode)) return text;
  return appendBlock(text, `${modeSelector(mode)} {\n}\n`);
}

export function removeModeBlocks(text: string, mode: string): string {
  const blocks = parseTokenBlocks(text).filter((block) => block.mode === mode);
  return blocks.reduceRight((edited, { start, end }) => {
    const removed = removeRange(edited, start, end);
    const before = removed.slice(0, start);
    return before + removed.slice(start).replace(before.endsWith("\n\n") ? /^\n+/ : /^$/, "");
  }, text);
}

/** Renames a token. Longer names that begin with the old one stay unchanged. */
export function renameTokenName(text: string, from: string, to: string): string {
  return TOKEN_NAME.test(to) ? text.replace(/[\w\u0080-\uffff-]+/g, (word) => (word === from ? to : word)) : text;
}

/** Applies a function to the value of every declaration outside comments. */
export function mapTokenValues(text: string, map: (value: string) => string): string {
  return [...blankComments(text).matchAll(DECLARATION)].reduceRight(
    (edited, { 0: declaration, 2: raw = "", index }) => {
      const end = index + declaration.length;
      const value = text.slice(end - raw.length, end);
      const mapped = map(value);
      return mapped === value ? edited : replaceRange(edited, end - raw.length, end, mapped);
    },
    text,
  );
}

function appendBlock(text: string, block: string): string {
  const endsInComment = !blankComments(`${text};`).endsWith(";");
  return text.trim() ? `${text.trimEnd()}${endsInComment ? " */" : ""}\n\n${block}` : block;
}

/** Removes the range together with the spaces after it, or the whole line if nothing else is on it. */
function removeRange(text: string, start: number, end: number): string {
  const lineStart = text.lastIndexOf("\n", start) + 1;
  const [, spaces = "", lineBreak = ""] = /^([ \t]*)(\r?\n)?/.exec(text.slice(end)) ?? [];
  const isWholeLine = lineBreak && !text.slice(lineStart, start).trim();
  return isWholeLine
    ? replaceRange(text, lineStart, end + spaces.length + lineBreak.length, "")
    : replaceRange(text, start, end + spaces.length, "");
}

function replaceRange(text: string, start: number, end: number, inserted: string): string {
  return text.slice(0, start) + inserted + text.slice(end);
}
