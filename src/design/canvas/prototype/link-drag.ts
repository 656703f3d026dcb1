import { linkLayer } from "../../actions/prototype";
import { boardAtPoint } from "../../model/prototype/links";
import { currentPage } from "../../model/session";
import type { Canvas } from "../canvas-state";
import {
  DRAG_THRESHOLD_PX,
  findMarker,
  type Gesture,
  type Pointer,
  type Press,
  startAfterTravel,
} from "../gestures/gesture";
import { onlySelectedLayer } from "../gestures/selected-layer";

/** Handles a press on the link handle. Releasing it over another board links the selected layer to that board. */
export function startLinkDrag(canvas: Canvas, press: Press): Gesture | null {
  const source = findMarker(press.element, "data-link-handle") === undefined ? null : onlySelectedLayer(canvas);
  if (!source) return null;
  const targetAt = ({ page }: Pointer) => boardAtPoint(page, currentPage(canvas)?.artboards ?? [], source.board);
  const gesture = startAfterTravel(press, DRAG_THRESHOLD_PX, () => ({
    move: (pointer) => ({ link: { at: pointer.page, target: targetAt(pointer) } }),
    end(pointer) {
      const target = targetAt(pointer);
      if (target && !pointer.isCancelled) linkLayer(canvas, { board: source.board, node: source.node.id }, target.id);
    },
  }));
  return { ...gesture, cursor: "crosshair" };
}
