import type { DesignArtboard } from "@shared/design/types";
import { optionOrUndefined, roundTo } from "@shared/design/values";
import { moveGuide } from "../../actions/canvas-aids";
import { AXES, DIMENSION_OF } from "../../model/geometry";
import { RULER_SIZE } from "../../model/ruler-ticks";
import { boardEntry, currentPage, type DesignSession, selectedBoard } from "../../model/session";
import type { Canvas, GuideDrag } from "../canvas-state";
import { afterTravel, type Gesture, markerOf, NO_DRAG, type Pointer, type Press } from "../gestures/gesture";
import { toSurfacePoint } from "../measure";
import { AXIS_CURSORS } from "../overlays/overlay-props";

/** The board that the rulers count from, and that new guides belong to. */
export function rulerBoard(session: DesignSession): DesignArtboard | undefined {
  return selectedBoard(session) ?? currentPage(session)?.artboards[0];
}

/** A press on a ruler pulls out a new guide; a press on a guide moves it. Off its board or on the ruler, it is removed. */
export function startGuideDrag(canvas: Canvas, press: Press): Gesture | null {
  const axis = optionOrUndefined(AXES, markerOf(press.element, "data-guide-axis"));
  if (!axis) return null;
  const boardId = markerOf(press.element, "data-guide-board") ?? rulerBoard(canvas)?.id;
  if (!boardId) return NO_DRAG;
  const pressed = markerOf(press.element, "data-guide");
  const from = pressed === undefined ? null : Number(pressed);

  const dragAt = ({ client, page }: Pointer): GuideDrag | undefined => {
    const board = boardEntry(canvas, boardId);
    if (!board) return undefined;
    const at = roundTo(page[axis] - board[axis], 0);
    const off = toSurfacePoint(client)[axis] < RULER_SIZE || at < 0 || at > board[DIMENSION_OF[axis]];
    return { board, axis, from, at, off };
  };
  const gesture = afterTravel(press, 1, () => ({
    move: (pointer) => ({ guide: dragAt(pointer) }),
    end(pointer) {
      const drag = dragAt(pointer);
      if (drag) moveGuide(canvas, boardId, axis, from, drag.off ? null : drag.at);
    },
  }));
  return { ...gesture, cursor: AXIS_CURSORS[axis] };
}
