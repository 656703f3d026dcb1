/*
 * Prepares texts for code export. The exported code cannot render lists and paragraph spacing, so such texts are
 * replaced by plain layers.
 */
import { withRuns } from "@shared/design/span-editing";
import { hasTextBlocks, lineElement, listStyleOf, PARAGRAPH_SPACING_VAR, textLines } from "@shared/design/text-lines";
import type { DesignNode } from "@shared/design/types";
import { setStyleEntries } from "../style-patch";
import { setListStyle } from "./text-options";

const EMPTY_LINE = [{ text: "\u00a0" }];

/** Replaces lists and texts with paragraph spacing in a whole tree. Unchanged branches keep their objects. */
export function prepareTextBlocks(node: DesignNode, isNative: boolean): DesignNode {
  if (hasTextBlocks(node)) return isNative ? expandListMarkers(node) : splitTextLines(node);
  const children = node.children?.map((child) => prepareTextBlocks(child, isNative));
  return children?.some((child, index) => child !== node.children?.[index]) ? { ...node, children } : node;
}

/** Converts a text to a frame that contains one text layer per line. */
function splitTextLines(node: DesignNode): DesignNode {
  const { text: _text, spans: _spans, ...fields } = node;
  const children = textLines(node).map((runs, index) => {
    const names = { id: `${node.id}-line-${index + 1}`, name: `Line ${index + 1}` };
    return withRuns({ ...names, type: "text", ...lineElement(node, index) }, runs.length > 0 ? runs : EMPTY_LINE);
  });
  const style = setStyleEntries(node.style, { [PARAGRAPH_SPACING_VAR]: null });
  return { ...fields, type: "frame", tag: node.tag ?? "p", style, children };
}

/** Writes the markers of a list into its text. */
function expandListMarkers(node: DesignNode): DesignNode {
  const list = listStyleOf(node);
  const runs = textLines(node).flatMap((line, index) => {
    const listMarker = { none: "", bullet: "• ", number: `${index + 1}. ` }[list];
    return [{ text: (index > 0 ? "\n" : "") + listMarker }, ...line];
  });
  const style = setStyleEntries(setListStyle(node, "none").style, { [PARAGRAPH_SPACING_VAR]: null });
  return withRuns({ ...node, tag: "p", style }, runs);
}
