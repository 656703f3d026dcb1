import { MAX_D } from "@shared/design/limits";
import type { DesignNode } from "@shared/design/types";
import { boxInFrame, findLayerElement, ownTransformOf } from "../canvas/measure";
import { takenIds } from "../model/components/taken-ids";
import { findNode, findParent, removeNodes, uniqueNodeId } from "../model/layer-tree";
import { boardTree, type DesignSession, selectedLayers } from "../model/session";
import { anchorsToPath, type Contour } from "../model/vector/anchors";
import type { BooleanOperation } from "../model/vector/boolean/boolean-paths";
import { isJoinable, joinShapes, type PlacedShape } from "../model/vector/join-shapes";
import { type FittedVector, penVectorNode } from "../model/vector/vector-nodes";
import { commitNewLayers } from "./commit";
import { insertAbsolute } from "./create-layers";
import { showHint } from "./editor";

/**
 * Adds a path that was drawn with the pen as a vector layer. The contour is relative to the inside of the parent's
 * border.
 */
export function addPenPath(session: DesignSession, boardId: string, parentId: string, contour: Contour): void {
  const tree = boardTree(session, boardId);
  const parent = tree && findNode(tree, parentId);
  if (!tree || !parent?.children) return;
  const vector = penVectorNode(uniqueNodeId("vector", takenIds(session, boardId)), anchorsToPath([contour]));
  addVector(session, boardId, tree, parent, parent.children.length, vector);
}

/** Replaces the selected shapes with a single vector layer at the same place. */
export function combineSelection(session: DesignSession, operation: BooleanOperation): void {
  const selected = selectedLayers(session);
  if (!selected || selected.layers.length < 2 || !selected.layers.every(isJoinable)) return;
  const { board, tree, ids } = selected;
  const [parent, otherParent] = new Set(ids.map((id) => findParent(tree, id)?.parent));
  if (!parent?.children || otherParent) {
    showHint(session, "Select shapes in the same frame to combine them");
    return;
  }

  const combined = new Set(ids);
  const shapes = parent.children
    .filter(({ id }) => combined.has(id))
    .map((layer) => measureShape(board, layer, parent));
  const vector = joinShapes(shapes, operation, uniqueNodeId(operation, takenIds(session, board)));
  if (!vector) {
    showHint(session, "Nothing would be left of those shapes");
  } else if (vector.node.paths?.some(({ d }) => d.length > MAX_D)) {
    showHint(session, "Those shapes have too many points to combine");
  } else {
    const index = parent.children.findIndex(({ id }) => combined.has(id));
    addVector(session, board, removeNodes(tree, combined), parent, index, vector);
  }
}

function measureShape(board: string, layer: DesignNode, parent: DesignNode): PlacedShape {
  const [element, frame] = [findLayerElement(board, layer.id), findLayerElement(board, parent.id)];
  if (!element || !frame) return { layer, box: { x: 0, y: 0, width: 0, height: 0 } };
  const matrix = ownTransformOf(element);
  return { layer, box: boxInFrame(element, frame), transform: (point) => matrix.transformPoint(point) };
}

function addVector(
  session: DesignSession,
  board: string,
  tree: DesignNode,
  parent: DesignNode,
  index: number,
  { node, offset }: FittedVector,
): void {
  commitNewLayers(session, { board, nodes: [node.id] }, () =>
    insertAbsolute(board, tree, parent, index, [{ layer: node, at: offset }], 2),
  );
}
