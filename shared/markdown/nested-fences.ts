/** Matches the fence of a code block, or backticks at the end of a line. The group is what follows: the language. */
const FENCE_PATTERN = /(?<!`)`{3,}([^`\n]*)$/gm;
const LINE_START_PATTERN = /^[ \t>]*(?:(?:[-+*]|\d{1,9}[.)])[ \t]+)*$/;
const LANGUAGE_PATTERN = /^[\w+#.-]+\s*$/;
const MARKDOWN_PATTERN = /^(?:markdown|mdx?)\s*$/i;
const DIFF_PATTERN = /^(?:diff|patch)\s*$/i;

interface OuterBlock {
  readonly index: number;
  readonly length: number;
  readonly isMarkdown: boolean;
  /** False for an indented diff, because its closing fence looks like a line of the changed file. */
  readonly isDiff: boolean;
}

/**
 * Lengthens the fences of a code block that contains code blocks itself, such as a readme. Bots often write all fences
 * with three backticks, so that the outer block would end at the first inner one. Set `isGrowing` while the text
 * streams, because its last fence may not have arrived.
 */
export function separateNestedFences(text: string, isGrowing = false): string {
  const outerFences: number[] = [];
  let outer: OuterBlock | undefined;
  let hasCode = false;
  let isInCode = false;
  for (const { 0: line, 1: language = "", index } of text.matchAll(FENCE_PATTERN)) {
    const lineStart = text.lastIndexOf("\n", index) + 1;
    const lineBeginning = text.slice(lineStart, index);
    const length = line.length - language.length;
    if (length < (outer?.length ?? 0) || !LINE_START_PATTERN.test(lineBeginning)) continue;
    // In a code block, a line that begins with an asterisk is part of a comment, such as an example in JSDoc.
    if (outer && lineBeginning.includes("*")) continue;
    if (!outer) {
      const isDiff = lineBeginning === "" && DIFF_PATTERN.test(language);
      outer = { index, length, isMarkdown: MARKDOWN_PATTERN.test(language), isDiff };
      hasCode = false;
    } else if (outer.isDiff && lineBeginning !== "") {
      // Each line of a diff begins with a sign or a space, so an indented fence is part of the changed file.
      hasCode = true;
    } else if (language.trim()) {
      if (LANGUAGE_PATTERN.test(language)) hasCode = isInCode = true;
      // Quotation marks after a fence end a string, such as a prompt in Python, so the fence closes an inner block.
      else if (/^["']/.test(language)) isInCode = false;
    } else if (isInCode) isInCode = false;
    else if ((hasCode || outer.isMarkdown) && opensBlock(text, lineStart, index + line.length, hasCode))
      hasCode = isInCode = true;
    else {
      if (hasCode) outerFences.push(outer.index, index);
      outer = undefined;
    }
  }
  if (isGrowing && outer && hasCode) outerFences.push(outer.index);
  let result = "";
  let position = 0;
  for (const index of outerFences) {
    result += `${text.slice(position, index)}\`\`\``;
    position = index;
  }
  return result + text.slice(position);
}

/**
 * Whether a fence without a language opens a block, instead of ending the outer one: it follows a blank line or a
 * colon, and its code begins on the next line. It may also follow a heading, but only if `hasCode`, because a short
 * example can end with one.
 */
function opensBlock(text: string, lineStart: number, lineEnd: number, hasCode: boolean): boolean {
  const lineBefore = text.slice(text.lastIndexOf("\n", lineStart - 2) + 1, lineStart - 1).trim();
  const nextLineEnd = text.indexOf("\n", lineEnd + 1);
  const lineAfter = text.slice(lineEnd + 1, nextLineEnd < 0 ? undefined : nextLineEnd).trim();
  const mayPrecedeBlock = !lineBefore || lineBefore.endsWith(":") || (hasCode && /^#+ /.test(lineBefore));
  return mayPrecedeBlock && lineAfter !== "";
}
