import type { DesignArtboard } from "@shared/design/types";
import { optionOrUndefined, roundTo } from "@shared/design/values";
import { moveGuide } from "../../actions/canvas-aids";
import { AXES, DIMENSION_OF } from "../../model/geometry";
import { RULER_SIZE } from "../../model/ruler-ticks";
import { boardEntry, currentPage, type DesignSession, selectedBoard } from "../../model/session";
import type { Canvas, GuideDrag } from "../canvas-state";
import {
  DRAG_THRESHOLD_PX,
  findMarker,
  type Gesture,
  NO_DRAG,
  type Pointer,
  type Press,
  startAfterTravel,
} from "../gestures/gesture";
import { selectBelow } from "../gestures/select";
import { toSurfacePoint } from "../measure";
import { AXIS_CURSORS } from "../overlays/overlay-props";

/** Returns the board at whose corner the rulers start, and to which new guides belong. */
export function rulerBoard(session: DesignSession): DesignArtboard | undefined {
  return selectedBoard(session) ?? currentPage(session)?.artboards[0];
}

/**
 * Handles a press on a ruler, which creates a new guide, or on a guide, which moves it. A guide is removed if it is
 * released outside its board or on the ruler.
 */
export function startGuideDrag(canvas: Canvas, press: Press): Gesture | null {
  const axis = optionOrUndefined(AXES, findMarker(press.element, "data-guide-axis"));
  if (!axis) return null;
  const boardId = findMarker(press.element, "data-guide-board") ?? rulerBoard(canvas)?.id;
  if (!boardId) return NO_DRAG;
  const pressed = findMarker(press.element, "data-guide");
  const from = pressed === undefined ? null : Number(pressed);

  const dragAt = ({ client, page }: Pointer): GuideDrag | undefined => {
    const board = boardEntry(canvas, boardId);
    if (!board) return undefined;
    const at = roundTo(page[axis] - board[axis], 0);
    const off = toSurfacePoint(client)[axis] < RULER_SIZE || at < 0 || at > board[DIMENSION_OF[axis]];
    return { board, axis, from, at, off };
  };
  const drag: Gesture = {
    move: (pointer) => ({ guide: dragAt(pointer) }),
    end(pointer) {
      const last = dragAt(pointer);
      if (last) moveGuide(canvas, boardId, axis, from, last.off ? null : last.at);
    },
  };
  const onClick = () => from !== null && selectBelow(canvas, press);
  const gesture = startAfterTravel(press, DRAG_THRESHOLD_PX, () => drag, onClick);
  return { ...gesture, cursor: AXIS_CURSORS[axis] };
}
