import { backtickRun, codeSpanEnd } from "@shared/markdown/backticks";
import { parseMarkdown, withDescendants } from "./parse-markdown";

export interface TextPart {
  readonly content: string;
  /** Whether this is a code block or inline code, which must not be rewritten. */
  readonly code: boolean;
}

/** Splits text into code and non-code parts. Concatenated, they equal the input. */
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

/**
 * The end of the fenced block that starts at `position`, if one does. An unclosed block runs to the end of the text.
 */
function fencedBlockEnd(text: string, position: number): number | undefined {
  if (position > 0 && text[position - 1] !== "\n") return undefined;
  OPENING_FENCE_PATTERN.lastIndex = position;
  const fence = OPENING_FENCE_PATTERN.exec(text)?.[1];
  if (!fence) return undefined;
  const closing = new RegExp(`\\n {0,3}${fence[0]}{${fence.length},}[ \\t]*\\r?(?:\\n|$)`, "g");
  closing.lastIndex = position;
  return closing.exec(text) ? closing.lastIndex : text.length;
}

const OPENING_FENCE_PATTERN = / {0,3}(`{3,}|~{3,})/y;
const INDENTED_CODE_PATTERN = /^[ >]*(?: {4}|\t)|[ >](?:```|~~~)/m;

/**
 * Maps each code block's start offset to its end. Only the parser can find indented code, and fences in lists or
 * quotes.
 */
function indentedBlockEnds(text: string): ReadonlyMap<number | undefined, number | undefined> {
  const nodes = INDENTED_CODE_PATTERN.test(text) ? parseMarkdown(text).flatMap(withDescendants) : [];
  const blocks = nodes.filter(({ type }) => type === "code");
  return new Map(blocks.map(({ position }) => [position?.start.offset, position?.end.offset]));
}
