import type { DesignNode } from "@shared/design/types";
import { select } from "../../actions/editor";
import { pickTarget } from "../../model/picking";
import { boardTree, type DesignSession } from "../../model/session";
import type { Canvas } from "../canvas-state";
import { measureBoardAtRest } from "../endless-animations";
import { editInPlace } from "../in-place-editing";
import type { CanvasTarget } from "../measure";
import { isBesideDrawing } from "../vector/drawing-hit";
import { DRAG_THRESHOLD_PX, type Gesture, NO_DRAG, type Press, startAfterTravel } from "./gesture";
import { startBoardMarquee, startLayerMarquee } from "./marquee";
import { startMove } from "./move";
import { onlySelectedLayer } from "./selected-layer";

/**
 * Handles a press with the select tool. It selects immediately; a following drag moves the selection or draws a
 * marquee.
 */
export function startSelect(canvas: Canvas, press: Press): Gesture {
  const selected = onlySelectedLayer(canvas);
  const isBesideSelected = selected?.element === press.element && isBesideDrawing(press.element, press.client);
  if (!selected || !isBesideSelected || press.shift) return startSelectAt(canvas, press);
  // A drag anywhere in the box of the selected drawing moves it, but a click selects the layer below.
  return startAfterTravel(press, DRAG_THRESHOLD_PX, moveLayers(canvas, press, selected.board, [selected.node.id]), () =>
    selectBelow(canvas, press),
  );
}

/** Handles a click on something that reacts only to drags, such as a handle: selects the layer that it covers. */
export function selectBelow(canvas: Canvas, press: Press): void {
  startSelectAt(canvas, press).end?.(press);
}

function startSelectAt(canvas: Canvas, press: Press): Gesture {
  if (!press.target) return startBoardMarquee(canvas, press);
  const { board } = press.target;
  const current = selectedLayersOn(canvas, board);
  const picked = pickAt(canvas, press.target, !press.command);
  const extendsSelection = press.shift && current !== undefined;

  if (!picked) {
    if (!extendsSelection) select(canvas, { board, nodes: [] });
    return startLayerMarquee(canvas, press, board);
  }
  const others = current?.filter((id) => id !== picked.id) ?? [];
  const isSelected = current?.includes(picked.id) ?? false;
  if (extendsSelection) {
    select(canvas, { board, nodes: isSelected ? others : [...others, picked.id] });
    return NO_DRAG;
  }
  if (isSelected && others.length === 0 && picked.type === "text" && editInPlace(canvas, board, picked)) return NO_DRAG;

  const nodes = current && isSelected ? current : [picked.id];
  select(canvas, { board, nodes });
  // A drag moves all selected layers, but a click selects only this one.
  const selectOnly = () => select(canvas, { board, nodes: [picked.id] });
  return startAfterTravel(press, DRAG_THRESHOLD_PX, moveLayers(canvas, press, board, nodes), selectOnly);
}

function moveLayers(canvas: Canvas, press: Press, board: string, nodes: readonly string[]): () => Gesture {
  return () => measureBoardAtRest(board, () => startMove(canvas, press, board, nodes));
}

/** Returns the layer that a press on this target selects. */
export function pickAt(session: DesignSession, { board, leaf }: CanvasTarget, isDirect: boolean): DesignNode | null {
  const tree = boardTree(session, board);
  return tree ? pickTarget(tree, leaf, isDirect, selectedLayersOn(session, board)?.[0]) : null;
}

/** Returns the ids of the selected layers; undefined if the selection is not on this board. */
export function selectedLayersOn({ editor }: DesignSession, board: string): readonly string[] | undefined {
  const { selection } = editor.get();
  return selection?.board === board ? selection.nodes : undefined;
}
