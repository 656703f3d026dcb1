import type { DesignNode } from "@shared/design/types";
import { commitBoard } from "../../actions/commit";
import { indexOutsideMasks } from "../../actions/create-layers";
import { showHint } from "../../actions/editor";
import { newGestureKey } from "../../model/document/commit-keys";
import { boundsOfBoxes, type Point } from "../../model/geometry";
import { findNode, findParent, insertNode, removeNodes, setNodeStyle } from "../../model/layer-tree";
import { isAbsolute, isLayoutFrame } from "../../model/layout/frame-kinds";
import { outermostLayers } from "../../model/picking";
import { boardTree } from "../../model/session";
import type { Canvas } from "../canvas-state";
import { findLayerElement, pageBoxOf, targetAtPoint, travelConverterOf } from "../measure";
import { snappedTravel, snapTargetsFor } from "./drag-snapping";
import { type Gesture, NO_DRAG, type Press } from "./gesture";
import { createLayerMover } from "./layer-mover";
import { startReorder } from "./reorder";

/** Shown when a layer is dropped on another board. It is then invisible, because a board hides what lies outside it. */
const OTHER_BOARD_HINT = "This is still on its own artboard. To move it to another one, cut and paste it";

/** Moves layers freely, or changes the order of a single layer in a flex or grid frame. */
export function startMove(canvas: Canvas, press: Press, board: string, ids: readonly string[]): Gesture {
  const tree = boardTree(canvas, board);
  const layers = (tree ? outermostLayers(tree, ids) : []).flatMap((node) => {
    const parent = tree && findParent(tree, node.id)?.parent;
    const element = findLayerElement(board, node.id);
    return parent && element ? [{ node, parent, element }] : [];
  });
  const view = canvas.viewport.get();
  const bounds = boundsOfBoxes(layers.map(({ element }) => pageBoxOf(element, view)));
  const [first] = layers;
  if (!tree || !first || !bounds || layers.some(({ node }) => node.locked)) return NO_DRAG;
  if (layers.length === 1 && isLayoutFrame(first.parent) && !isAbsolute(first.node)) {
    return startReorder(canvas, board, first.parent, first.node.id);
  }

  const movedIds = layers.map(({ node }) => node.id);
  const targets = snapTargetsFor(canvas, board, tree, movedIds);
  const movers = layers.map(({ node, parent, element }) => {
    const [moveBy, toParent] = [
      createLayerMover(node, parent, element),
      travelConverterOf(element.parentElement ?? element),
    ];
    return { id: node.id, patchFor: (onScreen: Point) => moveBy(toParent(onScreen)) };
  });
  const key = newGestureKey(`move:${movedIds.join(",")}`);
  return {
    move(pointer) {
      const { travel, feedback } = snappedTravel(canvas, press, pointer, bounds, targets);
      const onScreen = { x: travel.x * view.zoom, y: travel.y * view.zoom };
      const moveAll = (current: DesignNode) => {
        const moved = movers.reduce((tree, { id, patchFor }) => setNodeStyle(tree, id, patchFor(onScreen)), current);
        return layers.length === 1 && !isAbsolute(first.node) ? keepUnmasked(moved, board, first) : moved;
      };
      commitBoard(canvas, board, moveAll, key);
      return feedback;
    },
    end({ client }) {
      const target = targetAtPoint(client);
      if (target && target.board !== board) showHint(canvas, OTHER_BOARD_HINT);
    },
  };
}

/**
 * Moves a layer that has left the flow, such as a pasted text, before the masks that would hide it. Masks clip only
 * absolute layers. `start` has the layer and its parent at the start of the gesture.
 */
function keepUnmasked(
  tree: DesignNode,
  board: string,
  start: { readonly node: DesignNode; readonly parent: DesignNode },
): DesignNode {
  const { node, parent } = start;
  const moved = findNode(tree, node.id);
  if (!moved) return tree;
  const index = indexOutsideMasks(board, parent, parent.children?.indexOf(node) ?? 0, [moved]);
  if (index === findParent(tree, node.id)?.index) return tree;
  return insertNode(removeNodes(tree, new Set([node.id])), parent.id, index, moved);
}
