import { roundTo } from "@shared/design/values";
import { patchBoardEntry } from "../../actions/commit";
import { select } from "../../actions/editor";
import { newGestureKey } from "../../model/document/commit-keys";
import { boardEntry } from "../../model/session";
import type { Canvas } from "../canvas-state";
import { otherBoardTargets, snappedTravel } from "./drag-snapping";
import { DRAG_THRESHOLD_PX, findMarker, type Gesture, type Press, startAfterTravel } from "./gesture";

/** Handles a press on a board's label, which selects the board and moves it. */
export function startBoardMove(canvas: Canvas, press: Press): Gesture | null {
  const board = boardEntry(canvas, findMarker(press.element, "data-board-label"));
  if (!board) return null;
  select(canvas, { board: board.id, nodes: [] });
  const targets = otherBoardTargets(canvas, board.id);
  const key = newGestureKey(`move:${board.id}`);
  return startAfterTravel(press, DRAG_THRESHOLD_PX, () => ({
    move(pointer) {
      const { travel, feedback } = snappedTravel(canvas, press, pointer, board, targets);
      patchBoardEntry(canvas, board.id, { x: roundTo(board.x + travel.x, 0), y: roundTo(board.y + travel.y, 0) }, key);
      return feedback;
    },
  }));
}
