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
const PATH_PATTERN = /(?:\b[a-z]:|%\w+%)(?:\\[^:*?"<>|\s]*)?$|¯$/i;

/** Keeps the backslash of `C:\Users\me\.ssh` and `¯\_(ツ)_/¯`. Doubled backslashes and those of amounts are still escapes. */
function keepBackslashInText(this: CompileContext, token: Token): void {
  const node = this.stack.at(-1);
  if (node?.type !== "text" || /[\\$]/.test(this.sliceSerialize(token))) return;
  if (PATH_PATTERN.test(node.value.slice(-MAX_PATH_LENGTH))) node.value += "\\";
}

function keepBackslashes(this: CompileContext, token: Token): void {
  const destination = this.resume();
  const written = this.sliceSerialize(token);
  const node = this.stack.at(-1);
  if (!node || !("url" in node)) return;
  node.url = /^[a-z]:(?:[\\/]|$)/i.test(written) ? written.replace(/\\([\\()<>])/g, "$1") : destination;
}
