import { withRuns, withSharedLook } from "@shared/design/span-editing";
import { spansText } from "@shared/design/spans";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { offerLostText } from "@/lib/clipboard/copy-text";
import { boxInFrame, findLayerElement, innerSizeOf, outerSizeOf, paddingOf } from "../canvas/measure";
import { pxNumber } from "../model/css-values";
import { findNode, nodesOnPath, setNodeStyle, updateNode } from "../model/layer-tree";
import { isAbsolute } from "../model/layout/frame-kinds";
import { textSizingCss } from "../model/layout/size-modes";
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

/** Gives a text that was edited in the panel the size that it needs. With this key, it joins the undo step of the typing. */
export function makeRoomForText(session: DesignSession, { board, node }: LayerRef, formerText: string): void {
  commitBoard(
    session,
    board,
    (tree) => {
      const layer = findNode(tree, node);
      return layer && layer.text !== formerText ? setNodeStyle(tree, node, roomForText(board, layer, tree)) : tree;
    },
    `text:${node}`,
  );
}

/**
 * Returns the size for a text that has become too long for its only line, as the texts of imported websites have them.
 * It would leave its own background, or be cut off by its frame. The layer's element must already show the new text.
 */
function roomForText(board: string, layer: DesignNode, tree: DesignNode): StylePatch {
  const [parent, ...outer] = nodesOnPath(tree, layer.id).reverse().slice(1);
  if (parent?.instanceOf || outer.some(({ instanceOf }) => instanceOf)) return {}; // The main component sets the size.
  const [element, frame] = [layer, parent].map((node) => node && findLayerElement(board, node.id));
  const isOneLine = layer.style["white-space"] === "nowrap" && !layer.style.overflow;
  const hasSetWidth = isAbsolute(layer) && pxNumber(layer.style.width) !== null;
  if (!isOneLine || !hasSetWidth || !parent || !element || !frame) return {};
  if (element.scrollWidth <= element.clientWidth) return {};
  const end = boxInFrame(element, frame).x + element.scrollWidth + paddingOf(element).right;
  const sizing = end <= innerSizeOf(frame).width ? "auto-width" : "auto-height";
  return textSizingCss(layer, parent, sizing, outerSizeOf(element));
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
