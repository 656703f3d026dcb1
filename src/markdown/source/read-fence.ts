export interface FencedText {
  /** The first word after the opening fence. */
  readonly language: string;
  readonly content: string;
  readonly isClosed: boolean;
}

/** Parses a fenced block or "$$" block, which may still be unclosed. */
export function readFence(source: string): FencedText {
  const [opening = "", fence = "", language = ""] = /^\s*(`{3,}|~{3,}|\$\$)[ \t]*(\S*).*(?:\r?\n)?/.exec(source) ?? [];
  const body = source.slice(opening.length);
  const lastLineStart = body.lastIndexOf("\n", body.length - 2) + 1;
  const lastLine = body
    .slice(lastLineStart)
    .replace(/^ {0,3}/, "")
    .trimEnd();
  const isClosed = lastLine.startsWith(fence) && lastLine === fence[0]?.repeat(lastLine.length);
  const content = isClosed ? body.slice(0, lastLineStart) : body;
  return { language, content: content.replace(/\r?\n$/, ""), isClosed };
}
