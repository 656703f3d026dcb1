import { selectBoardToDrawOn, setTool, showHint } from "../../actions/editor";
import { addPenPath } from "../../actions/vectors";
import { type Point, vectorBetween } from "../../model/geometry";
import { isLayoutFrame } from "../../model/layout/frame-kinds";
import { containerFrameOf } from "../../model/picking";
import { boardTree } from "../../model/session";
import { type Anchor, distanceBetween, mapContour } from "../../model/vector/anchors";
import { pointBetween } from "../../model/vector/curves";
import type { Canvas, PenPath } from "../canvas-state";
import { type Gesture, NO_DRAG, type Press } from "../gestures/gesture";
import { findLayerElement, pointInFrame, travelConverterOf } from "../measure";

/** The maximum distance in screen pixels between a press and the first anchor at which the press closes the path. */
const PEN_CLOSE_DISTANCE = 8;
/** The distance in screen pixels that a drag must exceed to add handles to the new anchor. */
const MIN_HANDLE_LENGTH = 2;

/**
 * Handles a press with the pen: adds an anchor, whose handles can be dragged out. A press on the first anchor closes
 * the path.
 */
export function startPen(canvas: Canvas, press: Press): Gesture | null {
  if (canvas.editor.get().tool !== "pen") return null;
  if (wouldClosePenPath(canvas, press.page)) {
    finishPenPath(canvas, true);
    setTool(canvas, "select");
    return NO_DRAG;
  }
  const pen = canvas.state.get().pen ?? newPenPath(canvas, press);
  if (!pen) {
    showHint(canvas, "Draw inside an artboard");
    return NO_DRAG;
  }

  const at = press.page;
  const showAnchor = (anchor: Anchor) => canvas.state.set({ pen: { ...pen, anchors: [...pen.anchors, anchor] } });
  showAnchor(at);
  return {
    move({ page }) {
      // The user may have finished the path or removed the anchor with a key during the press.
      if (canvas.state.get().pen?.anchors.length !== pen.anchors.length + 1) return undefined;
      const isPulled = distanceBetween(at, page) * canvas.viewport.get().zoom > MIN_HANDLE_LENGTH;
      showAnchor(isPulled ? { ...at, in: pointBetween(at, page, -1), out: page } : at);
      return undefined;
    },
  };
}

/**
 * Starts a path. Its frame is determined now, because the first anchor may be outside the view or on another page when
 * the path ends.
 */
function newPenPath(canvas: Canvas, { target, client, page }: Press): PenPath | null {
  const tree = boardTree(canvas, target?.board);
  if (!target || !tree) return null;
  const container = containerFrameOf(tree, target.leaf);
  const parent = isLayoutFrame(container) ? tree : container;
  const element = findLayerElement(target.board, parent.id);
  if (!element) return null;

  selectBoardToDrawOn(canvas, target.board);
  const [origin, convert] = [pointInFrame(element, client), travelConverterOf(element)];
  const { zoom } = canvas.viewport.get();
  const toParent = (point: Point) => {
    const { x, y } = convert(vectorBetween(page, point));
    return { x: origin.x + x * zoom, y: origin.y + y * zoom };
  };
  return { board: target.board, parent: parent.id, toParent, anchors: [] };
}

export function wouldClosePenPath({ state, viewport }: Canvas, page: Point): boolean {
  const [first, second] = state.get().pen?.anchors ?? [];
  return !!first && !!second && distanceBetween(first, page) * viewport.get().zoom <= PEN_CLOSE_DISTANCE;
}

/** Creates a layer from the path, if it has at least two anchors. A path with only two is never closed. */
export function finishPenPath(canvas: Canvas, isClosed = false): void {
  const { pen } = canvas.state.get();
  canvas.state.set({ pen: null });
  if (!pen || pen.anchors.length < 2) return;
  const contour = { anchors: pen.anchors, closed: isClosed && pen.anchors.length > 2 };
  addPenPath(canvas, pen.board, pen.parent, mapContour(contour, pen.toParent));
}

export function removeLastPenAnchor({ state }: Canvas): void {
  const { pen } = state.get();
  state.set({ pen: pen && pen.anchors.length > 1 ? { ...pen, anchors: pen.anchors.slice(0, -1) } : null });
}
