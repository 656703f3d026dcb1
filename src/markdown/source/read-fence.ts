export interface FencedText {
  /** What stands after the opening fence, up to the first blank. */
  readonly language: string;
  readonly content: string;
  readonly isClosed: boolean;
}

/** Reads a block between two fences, or two lines of "$$", that may not be closed yet. */
export function readFence(source: string): FencedText {
  const [opening = "", fence = "", language = ""] = /^\s*(`{3,}|~{3,}|\$\$)[ \t]*(\S*).*(?:\r?\n)?/.exec(source) ?? [];
  const body = source.slice(opening.length);
  const lastLineStart = body.lastIndexOf("\n", body.length - 2) + 1;
  const lastLine = body.slice(lastLineStart).trim();
  const isClosed = lastLine.startsWith(fence) && lastLine === fence[0]?.repeat(lastLine.length);
  const content = isClosed ? body.slice(0, lastLineStart) : body;
  return { language, content: content.replace(/\r?\n$/, ""), isClosed };
}
