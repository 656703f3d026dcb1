import { withRuns, withSharedLook } from "@shared/design/span-editing";
import { spansText } from "@shared/design/spans";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { offerLostText } from "@/lib/clipboard/copy-text";
import { findNode, updateNode } from "../model/layer-tree";
import type { LayerRef } from "../model/selection";
import { boardTree, type DesignSession } from "../model/session";
import { truncateRuns } from "../model/text/run-edits";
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
