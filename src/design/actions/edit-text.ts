import { applySpanStyle, withRuns } from "@shared/design/span-editing";
import { spansText, textRuns } from "@shared/design/spans";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { offerLostText } from "@/lib/clipboard/copy-text";
import { findNode, updateNode } from "../model/layer-tree";
import type { LayerRef } from "../model/selection";
import { boardTree, type DesignSession } from "../model/session";
import { truncateRuns } from "../model/text/run-edits";
import { rangeLook } from "../model/text/text-range";
import { commitBoard, showMainOnlyHint } from "./commit";

/**
 * Replaces the text of a text layer, as one undo step. If another program has deleted the layer or broken its board
 * while the user was typing, a notice shows the typed text, so that it is not lost.
 */
export function setTextRuns(session: DesignSession, { board, node }: LayerRef, runs: readonly DesignSpan[]): void {
  const current = boardTree(session, board);
  const layer = current && findNode(current, node);
  if (!layer) {
    showLostText("The layer that you were typing in is gone. Your text was:", spansText(runs));
    return;
  }
  const edited = withSharedLook(withRuns(layer, truncateRuns(runs)));
  if (layer.type === "text" && !isDeepEqual(edited, layer)) {
    commitBoard(session, board, (tree) => updateNode(tree, node, () => preserveSpaces(edited)));
  }
  // An instance keeps a text of its own, but not the styles and links of single words.
  const saved = findNode(boardTree(session, board) ?? current, node);
  if (edited.spans && !saved?.spans) showMainOnlyHint(session);
}

/**
 * Moves the styles that all text runs share to the layer. The panel edits the layer's styles, which a run's own styles
 * would override. Underlines, strikethrough and highlights stay on the runs, because a run cannot turn off those of its
 * layer.
 */
function withSharedLook(layer: DesignNode): DesignNode {
  const runs = textRuns(layer);
  const { "text-decoration": _line, "background-color": _mark, ...shared } = rangeLook(runs, 0, Infinity);
  const cleared = Object.fromEntries(Object.keys(shared).map((property) => [property, null]));
  const style = { ...layer.style, ...shared };
  return withRuns({ ...layer, style }, applySpanStyle(runs, 0, Infinity, { style: cleared }));
}

/** Shows a text that could not be saved, so that the user can copy it. */
export function showLostText(title: string, text: string): void {
  if (text.trim()) offerLostText({ title, text }, text);
}

/**
 * Makes a text layer preserve leading and repeated spaces, if it has any. The in-place editor shows them, so the text
 * would otherwise shift when editing ends.
 */
function preserveSpaces(layer: DesignNode): DesignNode {
  const whiteSpace = layer.style["white-space"] ?? "normal";
  const collapses = whiteSpace === "normal" || whiteSpace === "nowrap";
  if (!collapses || !/^ | {2}|\t/m.test(layer.text ?? "")) return layer;
  return { ...layer, style: { ...layer.style, "white-space": whiteSpace === "nowrap" ? "pre" : "pre-wrap" } };
}
