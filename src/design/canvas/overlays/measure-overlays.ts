import type { DesignNode } from "@shared/design/types";
import { type Box, boundsOfBoxes, DIMENSIONS } from "../../model/geometry";
import { sizeModeOf } from "../../model/layout/size-modes";
import { type DesignSelection, selectedBoardIds } from "../../model/selection";
import { boardEntry, selectedBoard } from "../../model/session";
import { type Distances, measureDistances } from "../../model/snapping/marks";
import type { SpacingLayout } from "../../model/spacing/spacing-layout";
import { toScreenBox } from "../../model/viewport";
import type { Canvas } from "../canvas-state";
import { onlySelectedLayer, type SelectedLayer } from "../gestures/selected-layer";
import { findLayerElement, outerSizeOf, pageBoxOf, type TurnedBox, turnedBoxOf } from "../measure";
import { measureSpacingLayout } from "../spacing/measure-spacing";

/** The measurements for all overlays, in surface coordinates unless stated otherwise. */
export interface OverlayBoxes {
  /** The boxes of all selected layers or boards. */
  readonly selected: readonly TurnedBox[];
  readonly hover: TurnedBox | null;
  /** The box of the selected layer's parent; null if several layers are selected or the parent is the root. */
  readonly parent: TurnedBox | null;
  /** The box of the selected layer or board; null if several are selected. */
  readonly handles: { readonly box: TurnedBox; readonly sizeText: string; readonly canRotate: boolean } | null;
  /** The distances that are shown while Alt is held, in page coordinates. */
  readonly distances: Distances | null;
  /** The bounds of the selection, in page coordinates. */
  readonly extent: Box | null;
  readonly spacing: SpacingLayout | null;
}

export const NO_OVERLAY_BOXES: OverlayBoxes = {
  selected: [],
  hover: null,
  parent: null,
  handles: null,
  distances: null,
  extent: null,
  spacing: null,
};

export function measureOverlays(canvas: Canvas): OverlayBoxes {
  const { selection, editing } = canvas.editor.get();
  const selected = selection ? selectedOutlines(canvas, selection) : [];
  const layer = onlySelectedLayer(canvas);
  const parent = layer && layer.parent !== layer.tree ? findLayerElement(layer.board, layer.parent.id) : null;
  const [box] = selected;
  const extent = selection && selectionExtent(canvas, selection);
  const sizeText = selectionSizeText(canvas, layer);
  return {
    selected,
    hover: hoverOutline(canvas),
    parent: parent && turnedBoxOf(parent),
    handles: box && sizeText && !editing ? { box, sizeText, canRotate: layer !== null } : null,
    distances: selection && altDistances(canvas, selection, extent, parent),
    extent,
    spacing: measureSpacingLayout(canvas),
  };
}

function selectedElements({ board, nodes }: DesignSelection): Element[] {
  return nodes.flatMap((id) => findLayerElement(board, id) ?? []);
}

function selectedBoardBoxes(canvas: Canvas, selection: DesignSelection): Box[] {
  return selectedBoardIds(selection).flatMap((id) => boardEntry(canvas, id) ?? []);
}

function selectionExtent(canvas: Canvas, selection: DesignSelection): Box | null {
  if (selection.nodes.length === 0) return boundsOfBoxes(selectedBoardBoxes(canvas, selection));
  return boundsOfBoxes(selectedElements(selection).map((element) => pageBoxOf(element, canvas.viewport.get())));
}

function selectedOutlines(canvas: Canvas, selection: DesignSelection): TurnedBox[] {
  if (selection.nodes.length > 0) return selectedElements(selection).map(turnedBoxOf);
  const view = canvas.viewport.get();
  return selectedBoardBoxes(canvas, selection).map((box) => ({
    ...toScreenBox(box, view),
    angle: 0,
    isMirrored: false,
  }));
}

function hoverOutline({ editor, state }: Canvas): TurnedBox | null {
  const { selection, hover: panelHover } = editor.get();
  const hover = panelHover ?? state.get().hover;
  if (!hover?.node || (selection?.board === hover.board && selection.nodes.includes(hover.node))) return null;
  const element = findLayerElement(hover.board, hover.node);
  return element && turnedBoxOf(element);
}

/** Returns the text of the size label; null unless exactly one layer or board is selected. */
function selectionSizeText(canvas: Canvas, layer: SelectedLayer | null): string | null {
  if (layer) return layerSizeText(layer.node, layer.parent, layer.element);
  const { selection } = canvas.editor.get();
  const board = selection?.nodes.length === 0 && !selection.boards ? selectedBoard(canvas) : undefined;
  return board ? `${board.width} × ${board.height}` : null;
}

function layerSizeText(node: DesignNode, parent: DesignNode, element: Element): string {
  const size = outerSizeOf(element);
  const texts = DIMENSIONS.map(
    (axis) => ({ fill: "Fill", fit: "Fit", fixed: Math.round(size[axis]) })[sizeModeOf(node, parent, axis)],
  );
  return texts.join(" × ");
}

/**
 * Returns the distances from the selection to the layer or board under the pointer. If the pointer is over neither, or
 * over the selection itself, returns the distances to the selection's parent or board.
 */
function altDistances(
  canvas: Canvas,
  selection: DesignSelection,
  from: Box | null,
  parent: Element | null,
): Distances | null {
  const { isAltHeld, gesture, hover } = canvas.state.get();
  if (!isAltHeld || gesture || canvas.editor.get().editing) return null;
  const findPageBox = (element: Element | null) => element && pageBoxOf(element, canvas.viewport.get());
  const hasLayers = selection.nodes.length > 0;
  const container = hasLayers ? (findPageBox(parent) ?? selectedBoard(canvas)) : null;
  const hovered = hover?.node
    ? findPageBox(findLayerElement(hover.board, hover.node))
    : boardEntry(canvas, hover?.board);
  const to = !hover || isInSelection(selection, hover.board, hover.node) ? container : hovered;
  return from && to ? measureDistances(from, to) : null;
}

function isInSelection(selection: DesignSelection, board: string, node: string | null): boolean {
  if (selection.nodes.length === 0) return selectedBoardIds(selection).includes(board);
  return selection.board === board && node !== null && selection.nodes.includes(node);
}
