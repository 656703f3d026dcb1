import { withRuns, withSharedLook } from "@shared/design/span-editing";
import { spansText } from "@shared/design/spans";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { offerLostText } from "@/lib/clipboard/copy-text";
import { findLayerElement } from "../canvas/measure";
import { pxNumber } from "../model/css-values";
import { findNode, nodesOnPath, setNodeStyle, updateNode } from "../model/layer-tree";
import type { LayerRef } from "../model/selection";
import { boardTree, type DesignSession } from "../model/session";
import { type StylePatch, setStyleEntries } from "../model/style-patch";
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
  const typed = withSharedLook(withRuns(layer, truncateRuns(runs)));
  const edited = { ...typed, style: setStyleEntries(typed.style, roomForText(board, layer, current)) };
  if (layer.type === "text" && !isDeepEqual(edited, layer)) {
    commitBoard(session, board, (tree) => updateNode(tree, node, () => preserveSpaces(edited)));
  }
  // An instance keeps a text of its own, but not the styles and links of single words.
  const saved = findNode(boardTree(session, board) ?? current, node);
  if (edited.spans && !saved?.spans) showMainOnlyHint(session);
}

/** Widens a text that was edited in the panel if it needs more room. Joins the undo step of the typing. */
export function makeRoomForText(session: DesignSession, { board, node }: LayerRef, formerText: string): void {
  const widen = (tree: DesignNode) => {
    const layer = findNode(tree, node);
    return layer && layer.text !== formerText ? setNodeStyle(tree, node, roomForText(board, layer, tree)) : tree;
  };
  commitBoard(session, board, widen, `text:${node}`);
}

/**
 * Returns the style changes for a single-line text with a set width, as imported websites have them, that has become
 * too long for it. Otherwise, the words would extend beyond their background or be cut off by their frame. Without a
 * width, the layer is as wide as its words, and wraps only at the edge of its frame. The layer's element must already
 * show the new text.
 */
function roomForText(board: string, { id, style }: DesignNode, tree: DesignNode): StylePatch {
  if (nodesOnPath(tree, id).some(({ instanceOf }) => instanceOf)) return {}; // The main component sets the size.
  const isOneLine = style["white-space"] === "nowrap" && !style.overflow;
  const hasSetWidth = style.position === "absolute" && pxNumber(style.width) !== null;
  const element = isOneLine && hasSetWidth && findLayerElement(board, id);
  if (!element || element.scrollWidth <= element.clientWidth) return {};
  return { width: null, "white-space": null, height: null, "min-height": style.height ?? null };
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
