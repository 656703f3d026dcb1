import type { CompileContext, Extension } from "mdast-util-from-markdown";
import type { Token } from "micromark-util-types";

/**
 * Preserves backslashes in Windows paths: Markdown would read the one in `C:\#notes` as an escape. In such a path, only
 * backslashes, parentheses and angle brackets can be escaped.
 */
export const pathEscapeExtension: Extension = {
  exit: { resourceDestinationString: keepBackslashes, definitionDestinationString: keepBackslashes },
};

function keepBackslashes(this: CompileContext, token: Token): void {
  const destination = this.resume();
  const written = this.sliceSerialize(token);
  const node = this.stack.at(-1);
  if (!node || !("url" in node)) return;
  node.url = /^[a-z]:(?:[\\/]|$)/i.test(written) ? written.replace(/\\([\\()<>])/g, "$1") : destination;
}
