import { openContextMenu, select } from "../../actions/editor";
import { pickDeeper } from "../../model/picking";
import type { DesignSelection } from "../../model/selection";
import { boardTree } from "../../model/session";
import { type Canvas, isPanMode } from "../canvas-state";
import { findMarker } from "../gestures/gesture";
import { pickAt, selectedLayersOn } from "../gestures/select";
import { onlySelectedLayer } from "../gestures/selected-layer";
import { editInPlace } from "../in-place-editing";
import { findCanvasElement, targetAtPoint } from "../measure";
import { isBesideDrawing } from "../vector/drawing-hit";

/** Handles a double click: selects a layer one level deeper, or edits the innermost layer in place. */
export function selectDeeper(canvas: Canvas, event: MouseEvent): void {
  const { tool, editing } = canvas.editor.get();
  if (tool !== "select" || editing || isPanMode(canvas) || event.shiftKey) return;
  const target = targetAtPoint({ x: event.clientX, y: event.clientY });
  const tree = boardTree(canvas, target?.board);
  if (!target?.leaf || !tree) return;
  const picked = pickDeeper(tree, target.leaf, selectedLayersOn(canvas, target.board)?.[0]);
  if (!picked) return;
  select(canvas, { board: target.board, nodes: [picked.id] });
  if (picked.id === target.leaf) editInPlace(canvas, target.board, picked);
}

/**
 * Handles a secondary click: selects the layer or board under the pointer and opens the context menu. The Menu key
 * opens it for the selection.
 */
export function openMenuAt(canvas: Canvas, event: MouseEvent): void {
  event.preventDefault();
  const { editing, selection } = canvas.editor.get();
  if (editing) return;
  // When the menu closes, it returns the focus to where it was. Most shortcuts do not work while a button outside the
  // canvas, such as "Present", has the keyboard focus.
  if (!isFromMenuKey(event)) findCanvasElement()?.focus({ preventScroll: true });
  const target = (isFromMenuKey(event) && selection) || menuTargetOf(canvas, event);
  if (target) select(canvas, target);
  openContextMenu(canvas, { at: { x: event.clientX, y: event.clientY }, target });
}

/** Whether a `contextmenu` event comes from the keyboard. Its place is then the middle of the focused element. */
export function isFromMenuKey({ button }: { readonly button: number }): boolean {
  return button < 0;
}

function menuTargetOf(canvas: Canvas, event: MouseEvent): DesignSelection | null {
  const { selection } = canvas.editor.get();
  const client = { x: event.clientX, y: event.clientY };
  const selected = onlySelectedLayer(canvas)?.element;
  // The whole box of a selected drawing belongs to it, as for a drag.
  if (selected && selected === event.target && isBesideDrawing(selected, client)) return selection;
  const label = event.target instanceof Element ? findMarker(event.target, "data-board-label") : undefined;
  const target = label ? { board: label, leaf: null } : targetAtPoint(client);
  if (!target) return null;
  const { board } = target;
  const picked = pickAt(canvas, target, !event.ctrlKey && !event.metaKey);
  if (!picked) return !label && selection?.boards?.includes(board) ? selection : { board, nodes: [] };
  return selectedLayersOn(canvas, board)?.includes(picked.id) ? selection : { board, nodes: [picked.id] };
}
