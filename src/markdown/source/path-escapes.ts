import type { CompileContext, Extension } from "mdast-util-from-markdown";
import type { Token } from "micromark-util-types";

/**
 * Preserves backslashes in Windows paths: Markdown would read the one in `C:\#notes` as an escape. In such a path, only
 * backslashes, parentheses and angle brackets can be escaped.
 */
export const pathEscapeExtension: Extension = {
  enter: { characterEscapeValue: keepBackslashInText },
  exit: { resourceDestinationString: keepBackslashes, definitionDestinationString: keepBackslashes },
};

const MAX_PATH_LENGTH = 260;
const PATH_PATTERN = /(?:\b[a-z]:|%\w+%|(?<![\w\\])\\\\[\w.-]+)(?:\\[^:*?"<>|\s]*)?$|¯$/i;

/** Matches `\server\share`, the rest of a network path after its first backslash. */
const SHARE_PATTERN = /^\\[\w.-]+\\[\p{L}\p{N}_]/u;

/**
 * Keeps the backslashes of `C:\Users\me\.ssh` and `¯\_(ツ)_/¯`, and both at the start of `\\server\share`. Other
 * doubled backslashes, and the one in `\$5`, are still escapes.
 */
function keepBackslashInText(this: CompileContext, token: Token): void {
  const node = this.stack.at(-1);
  const escaped = this.sliceSerialize(token);
  if (node?.type !== "text" || escaped === "$") return;
  const isInPath =
    escaped === "\\"
      ? !/[\w\\]/.test(node.value.slice(-1)) && SHARE_PATTERN.test(textFrom(this, token))
      : PATH_PATTERN.test(node.value.slice(-MAX_PATH_LENGTH));
  if (isInPath) node.value += "\\";
}

/** Returns the text from the start of the token to the end of its line, or as much of it as a path can have. */
function textFrom(context: CompileContext, { start }: Token): string {
  return context.sliceSerialize({ start, end: { ...start, _bufferIndex: start._bufferIndex + MAX_PATH_LENGTH } });
}

function keepBackslashes(this: CompileContext, token: Token): void {
  const destination = this.resume();
  const written = this.sliceSerialize(token);
  const node = this.stack.at(-1);
  if (!node || !("url" in node)) return;
  node.url = /^[a-z]:(?:[\\/]|$)/i.test(written) ? written.replace(/\\([\\()<>])/g, "$1") : destination;
}
