import { parseMarkdown, withDescendants } from "./parse-markdown";

export interface TextPart {
  readonly content: string;
  /** A block or an inline span of code: it stays as it is written. */
  readonly code: boolean;
}

/** Takes code and the text around it apart. Joined, the parts are the text. */
export function splitCodeSpans(text: string): TextPart[] {
  const parts: TextPart[] = [];
  const blockEnds = indentedBlockEnds(text);
  let plainStart = 0;
  let position = 0;
  while (position < text.length) {
    const codeEnd = blockEnds.get(position) ?? fencedBlockEnd(text, position) ?? codeSpanEnd(text, position);
    if (codeEnd === undefined) {
      position += text[position] === "`" ? backtickRun(text, position) : 1;
      continue;
    }
    if (plainStart < position) parts.push({ content: text.slice(plainStart, position), code: false });
    parts.push({ content: text.slice(position, codeEnd), code: true });
    plainStart = codeEnd;
    position = codeEnd;
  }
  if (plainStart < text.length) parts.push({ content: text.slice(plainStart), code: false });
  return parts;
}

/** Where the fenced block that starts at the position ends; a block without an end runs to the end of the text. */
export function fencedBlockEnd(text: string, position: number): number | undefined {
  if (position > 0 && text[position - 1] !== "\n") return undefined;
  OPENING_FENCE_PATTERN.lastIndex = position;
  const fence = OPENING_FENCE_PATTERN.exec(text)?.[1];
  if (!fence) return undefined;
  const closing = new RegExp(`\\n {0,3}${fence[0]}{${fence.length},}[ \\t]*\\r?(?:\\n|$)`, "g");
  closing.lastIndex = position;
  return closing.exec(text) ? closing.lastIndex : text.length;
}

/** Where the span that the backticks at the position open ends, if as many backticks close it. */
export function codeSpanEnd(text: string, position: number): number | undefined {
  if (text[position] !== "`") return undefined;
  const length = backtickRun(text, position);
  let next = text.indexOf("`", position + length);
  while (next >= 0) {
    const closing = backtickRun(text, next);
    if (closing === length) return next + closing;
    next = text.indexOf("`", next + closing);
  }
  return undefined;
}

export function backtickRun(text: string, position: number): number {
  let end = position;
  while (text[end] === "`") end += 1;
  return end - position;
}

const OPENING_FENCE_PATTERN = / {0,3}(`{3,}|~{3,})/y;
const INDENTED_CODE_PATTERN = /^[ >]*(?: {4}|\t)|[ >](?:```|~~~)/m;

/** By where they start. Which lines are code in a list or a quote, or by their indent alone, only the parser can tell. */
function indentedBlockEnds(text: string): ReadonlyMap<number | undefined, number | undefined> {
  const nodes = INDENTED_CODE_PATTERN.test(text) ? parseMarkdown(text).flatMap(withDescendants) : [];
  const blocks = nodes.filter(({ type }) => type === "code");
  return new Map(blocks.map(({ position }) => [position?.start.offset, position?.end.offset]));
}
