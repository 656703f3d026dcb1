import type { DesignNode } from "@shared/design/types";
import { layoutGridsShown, rulersShown } from "../../model/canvas-aids";
import { type Box, moveBox, type Point, vectorBetween } from "../../model/geometry";
import { findParent } from "../../model/layer-tree";
import { type Lines, snapLinesOf } from "../../model/layout/layout-grid";
import { boardEntry, currentPage } from "../../model/session";
import { constrainTo45, SNAP_TOLERANCE_PX, snapMovedBox } from "../../model/snapping/snap";
import type { Canvas, GestureFeedback } from "../canvas-state";
import { findLayerElement, pageBoxOf, pageContentBoxOf } from "../measure";
import type { Pointer, Press } from "./gesture";

/** The targets to which a drag snaps, in page coordinates. */
export interface SnapTargets {
  readonly boxes: readonly Box[];
  readonly lines?: Lines;
}

/**
 * Returns the snap targets for dragged layers: their parent, the area inside its padding, its other children, and the
 * board's grids and guides.
 */
export function snapTargetsFor(canvas: Canvas, board: string, tree: DesignNode, ids: readonly string[]): SnapTargets {
  const view = canvas.viewport.get();
  const parent = findParent(tree, ids[0] ?? "")?.parent ?? tree;
  const dragged = new Set(ids);
  const siblings = (parent.children ?? []).filter(({ id }) => !dragged.has(id));
  const parentElement = findLayerElement(board, parent.id);
  const content = parentElement && pageContentBoxOf(parentElement, view);
  const [parentBox, ...siblingBoxes] = [parent, ...siblings].map(({ id }) => {
    const element = findLayerElement(board, id);
    return element && pageBoxOf(element, view);
  });
  const isInset = content?.width !== parentBox?.width || content?.height !== parentBox?.height;
  const entry = boardEntry(canvas, board);
  const lines = entry && snapLinesOf(entry, layoutGridsShown.isOn(), rulersShown.isOn());
  return { lines, boxes: [parentBox, isInset && content, ...siblingBoxes].filter((box): box is Box => !!box) };
}

export function otherBoardTargets(canvas: Canvas, board: string): SnapTargets {
  return { boxes: currentPage(canvas)?.artboards.filter(({ id }) => id !== board) ?? [] };
}

export function snapReach({ viewport }: Canvas): number {
  return SNAP_TOLERANCE_PX / viewport.get().zoom;
}

/**
 * Returns the distance that a dragged box moves on the page. Shift restricts it to a horizontal, vertical or diagonal
 * line; Ctrl or Cmd turns snapping off.
 */
export function snappedTravel(
  canvas: Canvas,
  press: Press,
  pointer: Pointer,
  box: Box,
  targets: SnapTargets,
): { travel: Point; feedback?: GestureFeedback } {
  const free = vectorBetween(press.page, pointer.page);
  const travel = pointer.shift ? constrainTo45(free.x, free.y) : free;
  const isDiagonal = pointer.shift && travel.x !== 0 && travel.y !== 0;
  if (pointer.command || isDiagonal) return { travel };

  const snap = snapMovedBox(moveBox(box, travel), targets.boxes, snapReach(canvas), targets.lines);
  const snapped = vectorBetween(box, snap.box);
  const travelAlong = (axis: keyof Point) => (pointer.shift && travel[axis] === 0 ? 0 : snapped[axis]);
  return {
    travel: { x: travelAlong("x"), y: travelAlong("y") },
    feedback: { snapLines: snap.lines, gapMarks: snap.marks },
  };
}
