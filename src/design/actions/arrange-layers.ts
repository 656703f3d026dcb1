import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { createLayerMover } from "../canvas/gestures/layer-mover";
import { boxesInFrame, containingBlockOf, findLayerElement, innerSizeOf, outerSizeOf } from "../canvas/measure";
import { mainsByRef } from "../model/components/component-graph";
import { withNewLayerNames } from "../model/components/edit-main";
import { withInstancesOfMains } from "../model/components/resolve-instance";
import { takenIds } from "../model/components/taken-ids";
import { pxNumber, pxText } from "../model/css-values";
import { duplicateNodes, shiftOffsets } from "../model/duplicate";
import { DIMENSIONS, type Point } from "../model/geometry";
import { findParent, setNodeStyle, updateNode, wrapInFrame } from "../model/layer-tree";
import { hasConstraints } from "../model/layout/constraints";
import { isAbsolute, isLayoutFrame } from "../model/layout/frame-kinds";
import { aboveDrawnLayer, raiseAboveDrawnLayers } from "../model/layout/placement";
import { keepSetSizes, setSizeCss } from "../model/layout/size-modes";
import { applyFlexLayout, canWrapInFlex, fitsInLine, wrapInFlex } from "../model/layout/wrap-in-flex";
import { type BoardFields, patchBoard } from "../model/pages";
import { outermostLayers } from "../model/picking";
import { selectedBoardIds } from "../model/selection";
import {
  boardEntry,
  boardTree,
  type DesignSession,
  type SelectedLayers,
  selectedLayers,
  selectedTree,
} from "../model/session";
import type { StylePatch } from "../model/style-patch";
import { commitBoard, commitManifest, commitNewLayers } from "./commit";
import { showHint } from "./editor";

export function duplicateSelection(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (!selected) return;
  const { board, tree } = selected;
  const ids = outermostLayers(tree, selected.ids).map(({ id }) => id);
  const mains = mainsByRef(session.document.get().snapshot?.artboards ?? new Map());
  const copies = duplicateNodes(tree, ids, {
    taken: takenIds(session, board),
    move: (layer, by) => movePatch(selected, layer, by),
    copy: (layer) => {
      const parent = findParent(tree, layer.id)?.parent ?? tree;
      return withNewLayerNames(tree, parent.id, withInstancesOfMains(layer, board, mains));
    },
  });
  commitNewLayers(session, { board, nodes: copies.ids }, () => raiseAboveDrawnLayers(copies.tree, copies.ids));
}

/**
 * Moves the selected layers by a number of pixels. A layer in the flow of a flex or grid frame changes places with a
 * sibling instead.
 */
export function nudgeSelection(session: DesignSession, dx: number, dy: number): void {
  const selected = selectedLayers(session);
  if (!selected) {
    patchSelectedBoards(session, "nudge", ({ x, y }) => ({ x: x + dx, y: y + dy }));
    return;
  }
  const { board, tree, ids } = selected;
  const inFlow: string[] = [];
  let nudged = tree;
  for (const layer of outermostLayers(tree, ids).filter(({ locked }) => !locked)) {
    const parent = findParent(tree, layer.id)?.parent;
    if (parent && isLayoutFrame(parent) && !isAbsolute(layer)) inFlow.push(layer.id);
    else nudged = setNodeStyle(nudged, layer.id, movePatch(selected, layer, { x: dx, y: dy }));
  }
  commitBoard(session, board, () => stepAmongSiblings(nudged, inFlow, dx + dy > 0 ? 1 : -1), `nudge:${ids.join(",")}`);
}

/**
 * Returns the patch that moves a layer and keeps its constraints. A layer in normal flow becomes absolute, starting
 * from its current position.
 */
function movePatch({ board, tree }: SelectedLayers, layer: DesignNode, by: Point): StylePatch {
  const parent = findParent(tree, layer.id)?.parent;
  const element = findLayerElement(board, layer.id);
  if (parent && element) return createLayerMover(layer, parent, element)(by);
  // A hidden or off-screen layer cannot be measured. Only offsets without constraints can then be changed.
  return isAbsolute(layer) && !hasConstraints(layer.style) ? shiftOffsets(layer, by) : {};
}

export function growSelection(session: DesignSession, dw: number, dh: number): void {
  const selected = selectedLayers(session);
  if (!selected) {
    patchSelectedBoards(session, "grow", ({ width, height }) => ({ width: width + dw, height: height + dh }));
    return;
  }
  const { board, tree, ids, layers } = selected;
  const growth = { width: dw, height: dh };
  let grown = tree;
  for (const layer of layers.filter(({ locked }) => !locked)) {
    const { id, style } = layer;
    const parent = findParent(tree, id)?.parent;
    const element = findLayerElement(board, id);
    if (!element) continue;
    for (const side of DIMENSIONS.filter((dimension) => growth[dimension] !== 0)) {
      const length = (pxNumber(style[side]) ?? outerSizeOf(element)[side]) + growth[side];
      grown = setNodeStyle(grown, id, setSizeCss(layer, parent, side, pxText(Math.max(1, Math.round(length)))));
    }
  }
  commitBoard(session, board, () => grown, `grow:${ids.join(",")}`);
}

function patchSelectedBoards(
  session: DesignSession,
  kind: "nudge" | "grow",
  fieldsOf: (board: DesignArtboard) => BoardFields,
): void {
  const { selection } = session.editor.get();
  if (!selection || selection.isVacated) return;
  const ids = selectedBoardIds(selection);
  const boards = ids.flatMap((id) => boardEntry(session, id) ?? []);
  commitManifest(
    session,
    (manifest) => boards.reduce((patched, board) => patchBoard(patched, board.id, fieldsOf(board)), manifest),
    `${kind}:${ids.join(",")}`,
  );
}

/** Moves each selected layer one place later (1) or earlier (-1) among its siblings. */
export function reorderSelection(session: DesignSession, direction: 1 | -1): void {
  const selected = selectedLayers(session);
  if (selected) commitBoard(session, selected.board, (tree) => stepAmongSiblings(tree, selected.ids, direction));
}

/**
 * Moves each layer past the next sibling that does not move itself, so that selected neighbours never swap with each
 * other.
 */
function stepAmongSiblings(tree: DesignNode, ids: readonly string[], direction: 1 | -1): DesignNode {
  const moving = new Set(ids);
  function stepChildren(parent: DesignNode): DesignNode {
    const leaderFirst = direction === 1 ? (parent.children?.toReversed() ?? []) : (parent.children ?? []);
    const stepped: DesignNode[] = [];
    for (const child of leaderFirst) {
      const ahead = stepped.at(-1);
      const passes = ahead && moving.has(child.id) && !moving.has(ahead.id);
      if (!passes) stepped.push(child);
      else if (direction === 1) stepped.splice(-1, 1, aboveDrawnLayer(child, ahead), ahead);
      else stepped.splice(-1, 1, child, aboveDrawnLayer(ahead, child));
    }
    if (isShallowEqual(stepped, leaderFirst)) return parent;
    return { ...parent, children: direction === 1 ? stepped.reverse() : stepped };
  }
  const parentIds = new Set(ids.flatMap((id) => findParent(tree, id)?.parent.id ?? []));
  return [...parentIds].reduce((result, id) => updateNode(result, id, stepChildren), tree);
}

/**
 * Turns a single selected plain frame, or a selected board with drawn layers, into a flex frame; otherwise wraps the
 * selected siblings in a new flex frame.
 */
export function wrapSelection(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (!selected) {
    const { selection } = session.editor.get();
    const tree = selectedTree(session);
    const isBoard = selection && !selection.boards && !selection.isVacated;
    if (isBoard && tree?.children?.every(isAbsolute)) applyFlexTo(session, selection.board, tree);
    return;
  }
  const { board, layers } = selected;
  const [frame] = layers;
  if (frame && layers.length === 1 && applyFlexTo(session, board, frame)) return;

  const { tree, id } = wrapInNewFrame(selected, takenIds(session, board));
  if (!id) {
    showHint(session, "Select layers in the same frame to wrap them");
    return;
  }
  commitNewLayers(session, { board, nodes: [id] }, () => keepSetSizes(tree, selected.ids));
}

/**
 * Gives a plain frame a flex layout that keeps its layers in their places. Returns false if it cannot have one, or if
 * the layout would move layers out of a board.
 */
export function applyFlexTo(session: DesignSession, board: string, frame: DesignNode): boolean {
  const element = canWrapInFlex(frame) && findLayerElement(board, frame.id);
  if (!element) return false;
  const boxes = boxesInFrame(board, frame.children ?? [], element);
  const container = innerSizeOf(element);
  if (frame.id === boardTree(session, board)?.id && !fitsInLine(frame, boxes, container)) return false;
  const applyFlex = (tree: DesignNode) =>
    keepSetSizes(applyFlexLayout(tree, frame.id, boxes, container), [...boxes.keys()]);
  commitBoard(session, board, applyFlex, `layout:${frame.id}`);
  return true;
}

function wrapInNewFrame({ board, tree, ids, layers }: SelectedLayers, taken: ReadonlySet<string>) {
  const visible = layers.filter(({ hidden }) => !hidden);
  const parent = findLayerElement(board, visible[0]?.id ?? "")?.parentElement;
  const container = parent && containingBlockOf(parent);
  const boxes = container && boxesInFrame(board, visible, container);
  if (container && boxes?.size === visible.length) {
    return wrapInFlex(tree, ids, boxes, innerSizeOf(container), taken);
  }
  const column = { display: "flex", "flex-direction": "column", gap: "12px" };
  return wrapInFrame(tree, ids, { name: "Flex", style: column }, taken);
}
