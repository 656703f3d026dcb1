import { commitBoard } from "../../actions/commit";
import { newGestureKey } from "../../model/document/commit-keys";
import { centerOf } from "../../model/geometry";
import { setNodeStyle } from "../../model/layer-tree";
import { dragRotation, rotationOf, withRotation } from "../../model/rotation";
import type { Canvas } from "../canvas-state";
import { pageBoxOf } from "../measure";
import { findMarker, type Gesture, NO_DRAG, type Press } from "./gesture";
import { onlySelectedLayer } from "./selected-layer";

/** Handles a press just outside a corner of the selected layer, which rotates the layer. Shift rotates in steps. */
export function startRotate(canvas: Canvas, press: Press): Gesture | null {
  if (!findMarker(press.element, "data-rotate-handle")) return null;
  const layer = onlySelectedLayer(canvas);
  if (!layer || layer.node.locked) return NO_DRAG;
  const { board, node, element } = layer;
  const center = centerOf(pageBoxOf(element, canvas.viewport.get()));
  const key = newGestureKey(`rotate:${node.id}`);
  return {
    cursor: getComputedStyle(press.element).cursor,
    move({ page, shift }) {
      const angle = dragRotation(center, press.page, page, rotationOf(node.style.transform), shift);
      const transform = withRotation(node.style.transform, angle);
      commitBoard(canvas, board, (tree) => setNodeStyle(tree, node.id, { transform }), key);
      return { label: { text: `${angle}°`, at: page } };
    },
  };
}
