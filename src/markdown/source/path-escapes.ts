import type { CompileContext, Extension } from "mdast-util-from-markdown";
import type { Token } from "micromark-util-types";

/**
 * In a link to `C:\#notes` the backslash separates folders, although markdown reads it as an escape of the "#". Inside
 * such a path only what a path cannot say otherwise is an escape.
 */
export const pathEscapes: Extension = {
  exit: { resourceDestinationString: keepBackslashes, definitionDestinationString: keepBackslashes },
};

function keepBackslashes(this: CompileContext, token: Token): void {
  const destination = this.resume();
  const written = this.sliceSerialize(token);
  const node = this.stack.at(-1);
  if (!node || !("url" in node)) return;
  node.url = /^[a-z]:(?:[\\/]|$)/i.test(written) ? written.replace(/\\([\\()<>])/g, "$1") : destination;
}
