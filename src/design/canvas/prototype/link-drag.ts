import { linkLayer } from "../../actions/prototype";
import { boardAtPoint } from "../../model/prototype/links";
import { currentPage } from "../../model/session";
import type { Canvas } from "../canvas-state";
import { afterTravel, DRAG_THRESHOLD_PX, type Gesture, markerOf, type Pointer, type Press } from "../gestures/gesture";
import { onlySelectedLayer } from "../gestures/selected-layer";

/** Handles a press on the link handle. Releasing it over another board links the selected layer to that board. */
export function startLinkDrag(canvas: Canvas, press: Press): Gesture | null {
  const source = markerOf(press.element, "data-link-handle") === undefined ? null : onlySelectedLayer(canvas);
  if (!source) return null;
  const targetAt = ({ page }: Pointer) => boardAtPoint(page, currentPage(canvas)?.artboards ?? [], source.board);
  const gesture = afterTravel(press, DRAG_THRESHOLD_PX, () => ({
    move: (pointer) => ({ link: { at: pointer.page, target: targetAt(pointer) } }),
    end(pointer) {
      const target = targetAt(pointer);
      if (target && !pointer.isCancelled) linkLayer(canvas, { board: source.board, node: source.node.id }, target.id);
    },
  }));
  return { ...gesture, cursor: "crosshair" };
}
