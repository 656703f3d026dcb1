import { select } from "../../actions/editor";
import { type Box, boxBetween, boxesMeet } from "../../model/geometry";
import { layersInArea } from "../../model/picking";
import { boardsSelection, selectedBoardIds } from "../../model/selection";
import { boardTree, currentPage } from "../../model/session";
import type { Canvas } from "../canvas-state";
import { findLayerElement, pageBoxOf } from "../measure";
import { type Gesture, type Press, startAfterTravel } from "./gesture";

const MARQUEE_THRESHOLD_PX = 4;

/**
 * Handles a drag that starts on the empty canvas: selects the boards that the marquee touches. A click clears the
 * selection.
 */
export function startBoardMarquee(canvas: Canvas, press: Press): Gesture {
  const selectBoards = (area: Box) => {
    const { selection } = canvas.editor.get();
    const kept = press.shift && selection?.nodes.length === 0 ? selectedBoardIds(selection) : [];
    const touched = (currentPage(canvas)?.artboards ?? []).filter((board) => boxesMeet(area, board));
    select(canvas, boardsSelection([...new Set([...kept, ...touched.map(({ id }) => id)])]));
  };
  return createMarqueeGesture(press, selectBoards, () => select(canvas, null));
}

/** Handles a drag that starts on a board: selects the layers that the marquee encloses. */
export function startLayerMarquee(canvas: Canvas, press: Press, board: string): Gesture {
  const findLayerBox = (id: string) => {
    const element = findLayerElement(board, id);
    return element && pageBoxOf(element, canvas.viewport.get());
  };
  return createMarqueeGesture(press, (area) => {
    const tree = boardTree(canvas, board);
    const { selection } = canvas.editor.get();
    const kept = press.shift && selection?.board === board ? selection.nodes : [];
    const enclosed = tree ? layersInArea(tree, area, press.command, findLayerBox) : [];
    select(canvas, { board, nodes: [...new Set([...kept, ...enclosed])] });
  });
}

function createMarqueeGesture(press: Press, onRelease: (area: Box) => void, onClick?: () => void): Gesture {
  const drag: Gesture = {
    move: ({ page }) => ({ area: boxBetween(press.page, page) }),
    end: ({ page }) => onRelease(boxBetween(press.page, page)),
  };
  return startAfterTravel(press, MARQUEE_THRESHOLD_PX, () => drag, onClick);
}
