import { canvasBox, findLayerElement, freeCanvasArea, isUncovered, pageBoxOf } from "../canvas/measure";
import {
  type Axis,
  type Box,
  boxContains,
  boxesMeet,
  centerOf,
  endOf,
  growBox,
  moveBox,
  type Point,
  startOf,
} from "../model/geometry";
import { type DesignSelection, selectedBoardIds } from "../model/selection";
import { boardEntry, currentPage, type DesignSession } from "../model/session";
import { FIT_MARGIN, fitToView, toScreenBox, zoomAbout } from "../model/viewport";

export function fitBoxes({ viewport }: DesignSession, boxes: readonly Box[]): void {
  const { x, y, width, height } = freeCanvasArea();
  const margin = Math.min(FIT_MARGIN, Math.min(width, height) / 8);
  const view = fitToView(boxes, width, height, margin);
  viewport.set({ ...view, x: view.x + x, y: view.y + y });
}

export function fitPage(session: DesignSession): void {
  fitBoxes(session, currentPage(session)?.artboards ?? []);
}

/**
 * Fits the view to the page if none of its boards is in it, because the user would believe that they are lost. The view
 * then contains `formerBoards` too, so that the canvas is not empty after an undo either.
 */
export function revealBoards(session: DesignSession, formerBoards: readonly Box[]): void {
  const boards = currentPage(session)?.artboards ?? [];
  const area = growBox(freeCanvasArea(), -REVEAL_MARGIN_PX);
  const view = session.viewport.get();
  if (boards.length === 0 || boards.some((board) => boxesMeet(area, toScreenBox(board, view)))) return;
  fitBoxes(session, [...boards, ...formerBoards]);
}

function zoomAroundCentre({ viewport }: DesignSession, factor: number): void {
  const { width, height } = canvasBox();
  viewport.set((current) => zoomAbout(current, factor, width / 2, height / 2));
}

export function zoomIn(session: DesignSession): void {
  zoomAroundCentre(session, 1.25);
}

export function zoomOut(session: DesignSession): void {
  zoomAroundCentre(session, 0.8);
}

export function zoomToActualSize(session: DesignSession): void {
  zoomAroundCentre(session, 1 / session.viewport.get().zoom);
}

/** Fits the view to the first selected layer, or to the selected boards. */
export function zoomToSelection(session: DesignSession): void {
  const { selection } = session.editor.get();
  if (!selection) return;
  const [layerId] = selection.nodes;
  if (layerId === undefined) {
    const boards = selectedBoardIds(selection).flatMap((id) => boardEntry(session, id) ?? []);
    fitBoxes(session, boards);
    return;
  }
  const element = findLayerElement(selection.board, layerId);
  if (element) fitBoxes(session, [pageBoxOf(element, session.viewport.get())]);
}

/**
 * Moves the view so that a page point is in the centre of the unobstructed part of the canvas. The zoom does not
 * change.
 */
export function panTo({ viewport }: DesignSession, point: Point): void {
  const { x, y } = centerOf(freeCanvasArea());
  viewport.set(({ zoom }) => ({ x: x - point.x * zoom, y: y - point.y * zoom, zoom }));
}

const REVEAL_MARGIN_PX = 48;
const CARET_MARGIN_PX = 16;

/** Moves the view just far enough to show a small box, such as the caret's, which is given in window coordinates. */
export function panIntoView({ viewport }: DesignSession, box: Box): void {
  if (isUncovered(growBox(box, CARET_MARGIN_PX))) return;
  const area = growBox(moveBox(freeCanvasArea(), canvasBox()), -CARET_MARGIN_PX);
  const offsetOn = (axis: Axis) =>
    Math.max(startOf(area, axis) - startOf(box, axis), Math.min(0, endOf(area, axis) - endOf(box, axis)));
  const [dx, dy] = [offsetOn("x"), offsetOn("y")];
  if (dx !== 0 || dy !== 0) viewport.set(({ x, y, zoom }) => ({ x: x + dx, y: y + dy, zoom }));
}

/**
 * Centres the first selected layer, or the selected board, unless it is already clearly visible. Zooms out if it does
 * not fit. `isVisible` compares the visible area with the selection's box.
 */
export function revealSelection(
  session: DesignSession,
  { board, nodes: [layerId] }: DesignSelection,
  isVisible = isClearlyVisible,
): void {
  // Wait for a frame, because a board far outside the view is mounted only once it is selected.
  requestAnimationFrame(() => {
    const view = session.viewport.get();
    const element = layerId === undefined ? null : findLayerElement(board, layerId);
    const box = layerId === undefined ? boardEntry(session, board) : element && pageBoxOf(element, view);
    if (!box) return;
    const area = growBox(freeCanvasArea(), -REVEAL_MARGIN_PX);
    const onScreen = toScreenBox(box, view);
    if (isVisible(area, onScreen)) return;
    panTo(session, centerOf(box));
    const factor = Math.min(1, area.width / onScreen.width, area.height / onScreen.height);
    const { x, y } = centerOf(area);
    if (factor > 0) session.viewport.set((current) => zoomAbout(current, factor, x, y));
  });
}

function isClearlyVisible(area: Box, onScreen: Box): boolean {
  return boxContains(area, onScreen) && isUncovered(moveBox(onScreen, canvasBox()));
}

/** Moves the view to newly added layers, unless the first one is already partly visible. */
export function revealAddedLayers(session: DesignSession, selection: DesignSelection): void {
  revealSelection(session, selection, boxesMeet);
}
