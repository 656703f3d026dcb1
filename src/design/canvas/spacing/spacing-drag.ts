import type { DesignNode } from "@shared/design/types";
import { optionOrUndefined } from "@shared/design/values";
import { commitBoard } from "../../actions/commit";
import { newGestureKey } from "../../model/document/commit-keys";
import { AXES, type Axis, vectorBetween } from "../../model/geometry";
import { findNode, findParent, setNodeStyle } from "../../model/layer-tree";
import { type SelectedLayers, selectedLayers } from "../../model/session";
import { gridPositions, reflowPositions, reorderByDrop, reorderByPointer } from "../../model/spacing/even-spacing";
import {
  dragPadding,
  type FrameSpacing,
  gapCss,
  paddingCss,
  roundStep,
  SIDES,
} from "../../model/spacing/frame-spacing";
import { type EvenLayers, spacedLayersOf } from "../../model/spacing/spacing-layout";
import type { StylePatch } from "../../model/style-patch";
import type { Canvas } from "../canvas-state";
import { measureBoardAtRest } from "../endless-animations";
import {
  DRAG_THRESHOLD_PX,
  findMarker,
  type Gesture,
  NO_DRAG,
  type Pointer,
  type Press,
  startAfterTravel,
} from "../gestures/gesture";
import { createLayerMover } from "../gestures/layer-mover";
import { pickAt, selectBelow } from "../gestures/select";
import { findLayerElement } from "../measure";
import { measureSpacingLayout } from "./measure-spacing";

const SIDE_NAMES = { top: "Top", right: "Right", bottom: "Bottom", left: "Left" };

interface SpacingPress {
  readonly canvas: Canvas;
  readonly press: Press;
  readonly selected: SelectedLayers;
  /** The kind of handle: the axis of a gap, the side of a padding, or "swap". */
  readonly handle: string;
  readonly key: string;
}

/**
 * Handles a press on a spacing handle or a swap dot. Shift changes the value in steps of 10, and Alt changes the
 * padding of all sides.
 */
export function startSpacingDrag(canvas: Canvas, press: Press): Gesture | null {
  const handle = findMarker(press.element, "data-spacing-handle");
  if (!handle) return null;
  const selected = selectedLayers(canvas);
  const layout = measureBoardAtRest(selected?.board, () => measureSpacingLayout(canvas));
  if (!layout || !selected) return NO_DRAG;
  const context = { canvas, press, selected, handle, key: newGestureKey(`spacing:${handle}`) };
  const gesture = layout.kind === "frame" ? dragFrameSpacing(context, layout) : dragLayerSpacing(context, layout);
  return { ...gesture, cursor: handle === "swap" ? "grabbing" : getComputedStyle(press.element).cursor };
}

function draggedGap(gap: number, axis: Axis, press: Press, { page, shift }: Pointer): number {
  return roundStep(gap + page[axis] - press.page[axis], shift);
}

function dragFrameSpacing({ canvas, press, selected, handle, key }: SpacingPress, layout: FrameSpacing): Gesture {
  const commit = (patch: StylePatch) =>
    commitBoard(canvas, selected.board, (tree) => setNodeStyle(tree, layout.id, patch), key);
  const [side, axis = layout.axis] = [optionOrUndefined(SIDES, handle), optionOrUndefined(AXES, handle)];

  function spacingChange(pointer: Pointer): { patch: StylePatch; text: string } {
    if (side) {
      const padding = dragPadding(
        layout.padding,
        side,
        vectorBetween(press.page, pointer.page),
        pointer.alt,
        pointer.shift,
      );
      return { patch: paddingCss(padding), text: `${pointer.alt ? "Padding" : SIDE_NAMES[side]} ${padding[side]}` };
    }
    const [field, name] = axis === layout.axis ? (["gap", "Gap"] as const) : (["lineGap", "Line gap"] as const);
    const value = draggedGap(layout[field], axis, press, pointer);
    return { patch: gapCss({ ...layout, [field]: value }), text: `${name} ${value}` };
  }
  function move(pointer: Pointer) {
    const { patch, text } = spacingChange(pointer);
    commit(patch);
    return { spacing: { handle, label: { text, at: pointer.page } } };
  }
  const onClick = () => (layout.isAuto && handle === layout.axis ? commit(gapCss(layout)) : selectBelow(canvas, press));
  return startAfterTravel(press, DRAG_THRESHOLD_PX, () => ({ move }), onClick);
}

function dragLayerSpacing(context: SpacingPress, layout: EvenLayers): Gesture {
  const { canvas, press, selected, handle, key } = context;
  const { board, tree, layers } = selected;
  const before = new Map(spacedLayersOf(layout).map((box) => [box.id, box]));
  const movers = new Map(
    layers.map((layer) => {
      const [element, parent] = [findLayerElement(board, layer.id), findParent(tree, layer.id)?.parent];
      return [layer.id, element && parent && createLayerMover(layer, parent, element)];
    }),
  );
  function move(pointer: Pointer) {
    const { next, text } = rearrangeLayers(context, layout, pointer);
    const placeLayer = (current: DesignNode) =>
      spacedLayersOf(next).reduce((moved, box) => {
        const patch = movers.get(box.id)?.(vectorBetween(before.get(box.id) ?? box, box));
        return patch ? setNodeStyle(moved, box.id, patch) : moved;
      }, current);
    commitBoard(canvas, board, placeLayer, key);
    return { spacing: { handle, layout: next, label: text === undefined ? undefined : { text, at: pointer.page } } };
  }
  // A click between the selected layers selects a layer that lies there, but never the frame or board around them: the
  // next key press could delete or move that frame.
  const onClick = () => {
    const below = press.target && pickAt(canvas, press.target, !press.command);
    const isAround = below && layers.some(({ id }) => id !== below.id && findNode(below, id));
    if (below && !isAround) selectBelow(canvas, press);
  };
  return startAfterTravel(press, DRAG_THRESHOLD_PX, () => ({ move }), onClick);
}

function rearrangeLayers(
  { press, handle }: SpacingPress,
  layout: EvenLayers,
  pointer: Pointer,
): { next: EvenLayers; text?: string } {
  const dragged = spacedLayersOf(layout).find(({ id }) => id === findMarker(press.element, "data-swap"));
  if (layout.kind === "run") {
    const gap = dragged ? layout.gap : draggedGap(layout.gap, layout.axis, press, pointer);
    const order = dragged ? reorderByPointer(layout, dragged, pointer.page) : layout.items;
    return {
      next: { ...layout, gap, items: reflowPositions(order, layout.axis, gap) },
      text: dragged ? undefined : `Gap ${gap}`,
    };
  }
  if (dragged) return { next: { ...layout, rows: reorderByDrop(layout, dragged, pointer.page) } };
  const axis = optionOrUndefined(AXES, handle) ?? "x";
  const gaps = { ...layout.gaps, [axis]: draggedGap(layout.gaps[axis], axis, press, pointer) };
  return {
    next: { ...layout, gaps, rows: gridPositions(layout.rows, gaps) },
    text: `${axis === "x" ? "Gap" : "Row gap"} ${gaps[axis]}`,
  };
}
