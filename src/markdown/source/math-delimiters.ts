import { indexOfUnescaped, isEscaped, isPlainText } from "@shared/markdown/dollar-signs";

const CLOSERS: ReadonlyMap<string, string> = new Map([
  ["\\(", "\\)"],
  ["\\[", "\\]"],
  ["$$", "$$"],
]);

const LABEL_END_PATTERN = /^(?:\\.|[^[\]\\\n])*\]\(/;

/**
 * Rewrites `\(…\)`, `\[…\]` and `$$…$$` into the forms that the parser supports: `$…$` inline, and "$$" lines around a
 * display formula.
 */
export function convertMathDelimiters(text: string): string {
  let converted = "";
  let position = 0;
  for (const { 0: opener, index } of text.matchAll(/\\[([]|\$\$/g)) {
    if (index < position || isEscaped(text, index)) continue;
    if (opener === "\\[" && isInOpenBracket(text, index) && LABEL_END_PATTERN.test(text.slice(index))) continue;
    const contentStart = index + opener.length;
    const contentEnd = indexOfUnescaped(text, CLOSERS.get(opener) ?? "", contentStart);
    if (contentEnd === undefined) continue;
    // In prose, "\[" is an escaped bracket, as in "Dear \[Your Name\]" or "\[1\] Smith".
    const inBrackets = opener === "\\[" ? text.slice(contentStart, contentEnd) : "";
    if (isPlainText(inBrackets) || /^\d+$/.test(inBrackets)) continue;
    converted += text.slice(position, index);
    position = contentEnd + 2;
    const content = text.slice(contentStart, contentEnd);
    const line = converted.slice(converted.lastIndexOf("\n") + 1);
    const rest = /.*/.exec(text.slice(position))?.[0] ?? "";
    const isAlone = content.includes("\n") || `${line}${rest}`.trim() === "";
    // A formula that contains a dollar sign, as in "\$5", needs "$$" around it. The parser removes the spaces, which
    // separate the signs.
    if (opener === "\\(") converted += content.includes("$") ? `$$ ${content} $$` : `$${content}$`;
    else if (line.startsWith("|") || (opener === "$$" && !isAlone)) converted += `$$${content}$$`;
    else {
      converted += displayFormulaBlock(content, line);
      if (rest !== "") converted += `\n${blockPrefixOf(line)}`;
    }
  }
  return converted + text.slice(position);
}

/** Whether `position` may be inside a link label, where "\[" is an escaped bracket and not a math delimiter. */
export function isInOpenBracket(text: string, position: number): boolean {
  const line = text.slice(text.lastIndexOf("\n", position) + 1, position).replace(/\\./g, "");
  return line.lastIndexOf("[") > line.lastIndexOf("]");
}

/** Puts the formula on its own lines, inside the same list item or quote as `line`. */
function displayFormulaBlock(content: string, line: string): string {
  const indent = blockPrefixOf(line);
  const opening = line.trim() === "" ? "" : `\n${indent}`;
  return `${opening}$$\n${indent}${content.replace(/^[ \t]*\r?\n[ \t]*|\r?\n[ \t]*$/g, "")}\n${indent}$$`;
}

/** The prefix (indent and quote markers) that continues the block of `line`. */
function blockPrefixOf(line: string): string {
  const containers = /^(?:[ \t]|>|(?:[-+*]|\d{1,9}[.)])(?=[ \t]))*/.exec(line)?.[0] ?? "";
  return containers.replace(/[^\s>]/g, " ");
}
