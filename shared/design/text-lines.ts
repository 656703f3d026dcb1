import { textRuns } from "./spans";
import type { DesignNode, DesignSpan, DesignStyle } from "./types";

export type ListStyle = "none" | "bullet" | "number";

export const PARAGRAPH_SPACING_VAR = "--paragraph-spacing";

/** Splits a text layer's runs at line feeds. An empty line has no runs, and there is always at least one line. */
export function textLines(node: Pick<DesignNode, "text" | "spans">): DesignSpan[][] {
  const lines: DesignSpan[][] = [[]];
  for (const run of textRuns(node)) {
    for (const [index, text] of run.text.split("\n").entries()) {
      if (index > 0) lines.push([]);
      if (text) lines.at(-1)?.push({ ...run, text });
    }
  }
  return lines;
}

/** Whether each line of the layer is rendered as its own element, as in lists and with paragraph spacing. */
export function hasTextBlocks(node: DesignNode): boolean {
  return node.type === "text" && (listStyleOf(node) !== "none" || PARAGRAPH_SPACING_VAR in node.style);
}

/** Returns the element for one line of a layer for which `hasTextBlocks` is true. */
export function lineElement(node: DesignNode, index: number): { tag: "li" | "span"; style: DesignStyle } {
  const spacing = node.style[PARAGRAPH_SPACING_VAR];
  const margin = spacing && index > 0 ? { "margin-top": spacing } : undefined;
  if (listStyleOf(node) !== "none") return { tag: "li", style: { ...margin } };
  return { tag: "span", style: { display: "block", ...margin } };
}

export function listStyleOf({ type, tag }: DesignNode): ListStyle {
  if (type !== "text") return "none";
  if (tag === "ul") return "bullet";
  return tag === "ol" ? "number" : "none";
}
