import { htmlToNodes } from "@shared/design/html/reader";
import type { DesignNodeInput } from "@shared/design/types";

/** Returns the text to insert when the user pastes. Copied layers are HTML, of which only the words are kept. */
export function pastedText(clipboardText: string): string {
  const isLayers = /^<\w+ data-node="/.test(clipboardText);
  return isLayers ? textsOf(htmlToNodes(clipboardText)).join("\n") : clipboardText;
}

function textsOf(layers: readonly DesignNodeInput[]): string[] {
  return layers.flatMap(({ text, children = [] }) => [...(text ? [text] : []), ...textsOf(children)]);
}
