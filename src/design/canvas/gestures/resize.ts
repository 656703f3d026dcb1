import type { DesignArtboard } from "@shared/design/types";
import { commitBoard, patchBoardEntry } from "../../actions/commit";
import { pxNumber, pxText } from "../../model/css-values";
import { newGestureKey } from "../../model/document/commit-keys";
import {
  AXES,
  type Axis,
  type Box,
  centerOf,
  DIMENSION_OF,
  DIMENSIONS,
  moveBox,
  type Point,
  roundBox,
  type Size,
  vectorBetween,
} from "../../model/geometry";
import { updateNode } from "../../model/layer-tree";
import { hasConstraints, resizeWithConstraints } from "../../model/layout/constraints";
import { isAbsolute } from "../../model/layout/frame-kinds";
import { setSizeCss, wrappingCss } from "../../model/layout/size-modes";
import { draggedSide, RESIZE_HANDLES, type ResizeHandle, resizeByHandle } from "../../model/resize";
import { selectedBoard } from "../../model/session";
import { snapResizedBox } from "../../model/snapping/snap";
import { type StylePatch, setStyleEntries } from "../../model/style-patch";
import type { Canvas } from "../canvas-state";
import { measureBoardAtRest } from "../endless-animations";
import { ownTransformOf, pageBoxOf, sizeOutsideOf, travelConverterOf } from "../measure";
import { constrainedFrame } from "./constrained-frame";
import { otherBoardTargets, type SnapTargets, snapReach, snapTargetsFor } from "./drag-snapping";
import { DRAG_THRESHOLD_PX, findMarker, type Gesture, NO_DRAG, type Press, startAfterTravel } from "./gesture";
import { selectBelow } from "./select";
import { onlySelectedLayer, type SelectedLayer } from "./selected-layer";

/** A board or layer that is being resized. */
interface Resizable {
  /** The box, in the coordinates in which the position is stored. */
  readonly box: Box;
  /** Whether the position can change, so that Alt can resize from the centre. */
  readonly isFree: boolean;
  /** Converts a distance on the page to the axes of a rotated layer. */
  toOwnAxes(travel: Point): Point;
  /** The snap targets. Add `offset` to the coordinates of `box` to get page coordinates. */
  readonly snap: { readonly targets: SnapTargets; readonly offset: Point } | null;
  commit(box: Box): void;
}

/**
 * Handles a press on a resize handle. Shift keeps the aspect ratio, Alt resizes from the centre, and Ctrl or Cmd turns
 * snapping off. A click edits a selected text at that point. It never selects another layer or the board, although most
 * of a handle lies outside the selected layer: the next key press would change or delete that one.
 */
export function startResize(canvas: Canvas, press: Press): Gesture | null {
  const handle = RESIZE_HANDLES.find((each) => each === findMarker(press.element, "data-resize-handle"));
  if (!handle) return null;
  const resize = () => {
    const subject = measureBoardAtRest(selectedBoard(canvas)?.id, () => selectedResizable(canvas, handle));
    return subject ? createResizeGesture(canvas, press, handle, subject) : NO_DRAG;
  };
  const onClick = () => {
    const selected = onlySelectedLayer(canvas);
    if (selected && selected.node.id === press.target?.leaf) selectBelow(canvas, press);
  };
  const drag = startAfterTravel(press, DRAG_THRESHOLD_PX, resize, onClick);
  return { ...drag, cursor: getComputedStyle(press.element).cursor };
}

function createResizeGesture(canvas: Canvas, press: Press, handle: ResizeHandle, subject: Resizable): Gesture {
  return {
    move({ page, shift, alt, command }) {
      const { x, y } = subject.toOwnAxes(vectorBetween(press.page, page));
      const fromCenter = alt && subject.isFree;
      const box = resizeByHandle(subject.box, handle, x, y, { keepRatio: shift, fromCenter });
      if (!subject.snap || command || shift || fromCenter) {
        subject.commit(roundBox(box));
        return undefined;
      }
      const { targets, offset } = subject.snap;
      const snap = snapResizedBox(moveBox(box, offset), handle, targets.boxes, snapReach(canvas), targets.lines);
      subject.commit(roundBox(moveBox(snap.box, { x: -offset.x, y: -offset.y })));
      return { snapLines: snap.lines };
    },
  };
}

function selectedResizable(canvas: Canvas, handle: ResizeHandle): Resizable | null {
  const board = selectedBoard(canvas);
  if (board && canvas.editor.get().selection?.nodes.length === 0) return resizableBoard(canvas, board);
  const layer = onlySelectedLayer(canvas);
  return layer && !layer.node.locked ? resizableLayer(canvas, layer, handle) : null;
}

function resizableBoard(canvas: Canvas, board: DesignArtboard): Resizable {
  const key = newGestureKey(`resize:${board.id}`);
  return {
    box: board,
    isFree: true,
    toOwnAxes: (travel) => travel,
    snap: { targets: otherBoardTargets(canvas, board.id), offset: { x: 0, y: 0 } },
    commit: (box) => patchBoardEntry(canvas, board.id, box, key),
  };
}

function resizableLayer(canvas: Canvas, layer: SelectedLayer, handle: ResizeHandle): Resizable {
  const { board, tree, node, element } = layer;
  const view = canvas.viewport.get();
  const { box: start, parentSize } = constrainedFrame(node, element);
  const onPage = pageBoxOf(element, view);
  const isUpright = DIMENSIONS.every((size) => Math.abs(onPage[size] - start[size]) < 0.5);
  const transform = ownTransformOf(element);
  const outside = sizeOutsideOf(element);
  const fromScreen = travelConverterOf(element);
  const key = newGestureKey(`resize:${node.id}`);
  return {
    box: start,
    isFree: isAbsolute(node),
    toOwnAxes: ({ x, y }) => fromScreen({ x: x * view.zoom, y: y * view.zoom }),
    snap:
      isAbsolute(node) && isUpright && transform.a > 0 && transform.b === 0
        ? { targets: snapTargetsFor(canvas, board, tree, [node.id]), offset: vectorBetween(start, onPage) }
        : null,
    commit(resized) {
      const box = keepOppositeEdge(start, resized, transform);
      const patch = withoutOutside(resizeCss(layer, handle, start, box, parentSize), outside);
      // Apply the patch to the style from the start of the gesture, so that an edge that is dragged back leaves no
      // change.
      const style = setStyleEntries(node.style, patch);
      commitBoard(canvas, board, (current) => updateNode(current, node.id, (each) => ({ ...each, style })), key);
    },
  };
}

/**
 * Adjusts the position of a rotated layer so that the edge opposite the handle stays in place. That edge would
 * otherwise move, because the layer rotates around its centre, and resizing moves the centre.
 */
function keepOppositeEdge(start: Box, box: Box, { a, b, c, d }: DOMMatrix): Box {
  const shift = vectorBetween(centerOf(start), centerOf(box));
  return moveBox(box, vectorBetween(shift, { x: a * shift.x + c * shift.y, y: b * shift.x + d * shift.y }));
}

function resizeCss({ node, parent }: SelectedLayer, handle: ResizeHandle, start: Box, box: Box, parentSize: Size) {
  const isResized = (axis: Axis) =>
    draggedSide(handle, axis) !== 0 || Math.abs(box[DIMENSION_OF[axis]] - start[DIMENSION_OF[axis]]) >= 1;
  if (isAbsolute(node) && hasConstraints(node.style)) {
    const resized = { width: isResized("x"), height: isResized("y") };
    const wrapping = resized.width ? wrappingCss(node, parent) : {};
    return { ...resizeWithConstraints(node.style, box, parentSize, resized), ...wrapping };
  }
  const patch: Record<string, string | null> = {};
  for (const size of AXES.filter(isResized).map((axis) => DIMENSION_OF[axis])) {
    Object.assign(patch, setSizeCss(node, parent, size, pxText(box[size])));
  }
  const hasMoved = box.x !== start.x || box.y !== start.y;
  return isAbsolute(node) && hasMoved ? { ...patch, left: pxText(box.x), top: pxText(box.y) } : patch;
}

/** Converts outer sizes to values of `width` and `height`, for layers with `box-sizing: content-box`. */
function withoutOutside(patch: StylePatch, outside: Size): StylePatch {
  const sizes = DIMENSIONS.flatMap((size) => {
    const outer = pxNumber(patch[size] ?? undefined);
    return outer === null ? [] : [[size, pxText(Math.max(0, outer - outside[size]))]];
  });
  return { ...patch, ...Object.fromEntries(sizes) };
}
