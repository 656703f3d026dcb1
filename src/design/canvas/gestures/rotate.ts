import { commitBoard } from "../../actions/commit";
import { newGestureKey } from "../../model/document/commit-keys";
import { centerOf } from "../../model/geometry";
import { setNodeStyle } from "../../model/layer-tree";
import { dragRotation, rotationOf, withRotation } from "../../model/rotation";
import type { Canvas } from "../canvas-state";
import { pageBoxOf } from "../measure";
import { DRAG_THRESHOLD_PX, findMarker, type Gesture, NO_DRAG, type Press, startAfterTravel } from "./gesture";
import { selectBelow } from "./select";
import { onlySelectedLayer } from "./selected-layer";

/**
 * Handles a press just outside a corner of the selected layer. A drag rotates the layer; Shift rotates in steps. The
 * area is invisible and can cover other layers, so a click selects the one below.
 */
export function startRotate(canvas: Canvas, press: Press): Gesture | null {
  if (!findMarker(press.element, "data-rotate-handle")) return null;
  const rotate = () => createRotateGesture(canvas, press);
  const drag = startAfterTravel(press, DRAG_THRESHOLD_PX, rotate, () => selectBelow(canvas, press));
  return { ...drag, cursor: getComputedStyle(press.element).cursor };
}

function createRotateGesture(canvas: Canvas, press: Press): Gesture {
  const layer = onlySelectedLayer(canvas);
  if (!layer || layer.node.locked) return NO_DRAG;
  const { board, node, element } = layer;
  const center = centerOf(pageBoxOf(element, canvas.viewport.get()));
  const key = newGestureKey(`rotate:${node.id}`);
  return {
    move({ page, shift }) {
      const angle = dragRotation(center, press.page, page, rotationOf(node.style.transform), shift);
      const transform = withRotation(node.style.transform, angle);
      commitBoard(canvas, board, (tree) => setNodeStyle(tree, node.id, { transform }), key);
      return { label: { text: `${angle}°`, at: page } };
    },
  };
}
