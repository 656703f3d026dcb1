import type { DesignNode } from "@shared/design/types";
import { commitBoard } from "../../actions/commit";
import { isSetLength, pxText } from "../../model/css-values";
import { newGestureKey } from "../../model/document/commit-keys";
import { boundsOfBoxes, DIMENSIONS, type Point, roundTo, type Size } from "../../model/geometry";
import { findParent, setNodeStyle } from "../../model/layer-tree";
import { applyConstraints, hasConstraints } from "../../model/layout/constraints";
import { isAbsolute, isLayoutFrame } from "../../model/layout/frame-kinds";
import { sizeModeOf } from "../../model/layout/size-modes";
import { outermostLayers } from "../../model/picking";
import { boardTree } from "../../model/session";
import type { StylePatch } from "../../model/style-patch";
import type { Canvas } from "../canvas-state";
import { findLayerElement, pageBoxOf, travelConverterOf } from "../measure";
import { constrainedFrame } from "./constrained-frame";
import { snappedTravel, snapTargetsFor } from "./drag-snapping";
import { type Gesture, NO_DRAG, type Press } from "./gesture";
import { startReorder } from "./reorder";

/** Moves layers freely, or reorders a single layer within a flex or grid frame. */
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
  const movers = layers.map(({ node, parent, element }) => ({ id: node.id, patchFor: moverOf(node, parent, element) }));
  const key = newGestureKey(`move:${movedIds.join(",")}`);
  return {
    move(pointer) {
      const { travel, feedback } = snappedTravel(canvas, press, pointer, bounds, targets);
      const onScreen = { x: travel.x * view.zoom, y: travel.y * view.zoom };
      const moveAll = (current: DesignNode) =>
        movers.reduce((moved, { id, patchFor }) => setNodeStyle(moved, id, patchFor(onScreen)), current);
      commitBoard(canvas, board, moveAll, key);
      return feedback;
    },
  };
}

/** Measures a layer, and returns a function from a distance on screen to the CSS that moves it there. */
function moverOf(node: DesignNode, parent: DesignNode, element: Element): (travel: Point) => StylePatch {
  const { box, parentSize } = constrainedFrame(node, element);
  const toParent = travelConverterOf(element.parentElement ?? element);
  const outOfFlow = isAbsolute(node) ? {} : { position: "absolute", ...sizeGivenByParent(node, parent, box) };
  return (travel) => {
    const delta = toParent(travel);
    const at = { x: roundTo(box.x + delta.x, 0), y: roundTo(box.y + delta.y, 0) };
    if (isAbsolute(node) && hasConstraints(node.style)) {
      return applyConstraints(node.style, { ...box, ...at }, parentSize, true);
    }
    return { ...outOfFlow, left: pxText(at.x), top: pxText(at.y) };
  };
}

/** A frame that its parent stretched would collapse when it leaves the flow, so it keeps its measured size. */
function sizeGivenByParent(node: DesignNode, parent: DesignNode, size: Size): StylePatch {
  const stretched = DIMENSIONS.filter((axis) => {
    if (node.type !== "frame" || isSetLength(node.style[axis])) return false;
    return isLayoutFrame(parent) ? sizeModeOf(node, parent, axis) === "fill" : axis === "width";
  });
  return Object.fromEntries(stretched.map((axis) => [axis, pxText(size[axis])]));
}
