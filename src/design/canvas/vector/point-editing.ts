import { newGestureKey } from "../../model/document/commit-keys";
import { type Point, vectorBetween } from "../../model/geometry";
import {
  type AnchorRef,
  type Contour,
  distanceBetween,
  type HandleSide,
  insertAnchor,
  moveAnchor,
  nearestOutlinePoint,
  removeAnchor,
  setAnchorHandle,
  toggleSmooth,
} from "../../model/vector/anchors";
import type { Canvas } from "../canvas-state";
import { type Gesture, NO_DRAG, type Press, startAfterTravel } from "../gestures/gesture";
import { toSurfacePoint } from "../measure";
import { type EditedVector, measureEditedVector } from "./edited-vector";

/** The maximum distance in screen pixels at which a press hits an anchor, a handle or the outline. */
const REACH_PX = 6;
/** The distance in screen pixels after which a press counts as a drag. */
const DRAG_START_PX = 2;

/** An anchor or one of its handles. */
interface Mark extends AnchorRef {
  readonly side?: HandleSide;
}

/**
 * Handles a press in the point editor: drags an anchor or handle, adds an anchor on the outline, or closes the editor.
 */
export function startPointEdit(canvas: Canvas, press: Press): Gesture | null {
  const vector = measureEditedVector(canvas);
  if (!vector) return null;
  const at = toSurfacePoint(press.client);
  const mark = findMarkAt(vector.onSurface, at);
  if (mark) {
    canvas.state.set({ selectedAnchor: mark });
    return startAfterTravel(press, DRAG_START_PX, () => dragMark(vector, mark, at));
  }

  const nearest = nearestOutlinePoint(vector.onSurface, at);
  const contour = nearest && nearest.distance <= REACH_PX ? vector.contours[nearest.contour] : undefined;
  if (nearest && contour) {
    const added = insertAnchor(contour, nearest.anchor, nearest.t);
    vector.replaceContour(nearest.contour, added, `points:${vector.id}:add`);
    canvas.state.set({ selectedAnchor: { contour: nearest.contour, anchor: nearest.anchor + 1 } });
  } else {
    canvas.editor.set({ editing: null });
  }
  return NO_DRAG;
}

/** Drags an anchor or handle. With Alt, the opposite handle keeps its direction. */
function dragMark(vector: EditedVector, { contour: number, anchor: index, side }: Mark, pressedAt: Point): Gesture {
  const contour = vector.contours[number];
  const anchor = contour?.anchors[index];
  if (!contour || !anchor) return NO_DRAG;
  const key = newGestureKey(`points:${vector.id}:drag`);
  const handle = (side && anchor[side]) ?? anchor;
  return {
    move({ client, alt }) {
      const by = vectorBetween(vector.fromSurface(pressedAt), vector.fromSurface(toSurfacePoint(client)));
      const moved = side
        ? setAnchorHandle(contour, index, side, { x: handle.x + by.x, y: handle.y + by.y }, !alt)
        : moveAnchor(contour, index, by);
      vector.replaceContour(number, moved, key);
      return undefined;
    },
  };
}

export function toggleSmoothAt(canvas: Canvas, client: Point): void {
  const vector = measureEditedVector(canvas);
  const mark = vector && findMarkAt(vector.onSurface, toSurfacePoint(client));
  const contour = mark && !mark.side && vector.contours[mark.contour];
  if (contour) vector.replaceContour(mark.contour, toggleSmooth(contour, mark.anchor), `points:${vector.id}:smooth`);
}

export function removeSelectedAnchor(canvas: Canvas): void {
  const vector = measureEditedVector(canvas);
  const selected = canvas.state.get().selectedAnchor;
  const contour = selected && vector?.contours[selected.contour];
  if (!vector || !contour || canvas.state.get().gesture) return;
  vector.replaceContour(selected.contour, removeAnchor(contour, selected.anchor), `points:${vector.id}:remove`);
  canvas.state.set({ selectedAnchor: null });
}

function findMarkAt(contours: readonly Contour[], point: Point): Mark | null {
  let nearest: Mark | null = null;
  let reach = REACH_PX;
  for (const [contour, { anchors }] of contours.entries()) {
    for (const [anchor, points] of anchors.entries()) {
      for (const side of [undefined, "in", "out"] as const) {
        const at = side ? points[side] : points;
        if (!at || distanceBetween(at, point) >= reach) continue;
        reach = distanceBetween(at, point);
        nearest = { contour, anchor, side };
      }
    }
  }
  return nearest;
}
