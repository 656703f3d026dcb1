import type { DesignNode } from "@shared/design/types";
import { commitBoard } from "../../actions/commit";
import type { Point } from "../../model/geometry";
import { moveNode } from "../../model/layer-tree";
import { type FlowCell, flowDropIndicator, gridDropIndicator } from "../../model/layout/drop-indicator";
import { flowAxisOf, isAbsolute, isGridFrame, isRowFlex } from "../../model/layout/frame-kinds";
import { toPageBox, toScreenBox, toScreenPoint } from "../../model/viewport";
import type { Canvas } from "../canvas-state";
import { findLayerElement, pageBoxOf } from "../measure";
import type { Gesture } from "./gesture";

/** Shows the place of a dragged layer among its siblings, and moves the layer there on release. */
export function startReorder(canvas: Canvas, board: string, parent: DesignNode, id: string): Gesture {
  const cells = flowCellsOf(canvas, board, parent);
  const hasRows = isGridFrame(parent) || (isRowFlex(parent) && parent.style["flex-wrap"]?.startsWith("wrap"));
  // Convert to screen coordinates, so that the line has the same thickness at every zoom.
  const indicatorAt = (page: Point) => {
    const view = canvas.viewport.get();
    const onScreen = cells.map(({ index, box }) => ({ index, box: toScreenBox(box, view) }));
    const point = toScreenPoint(page, view);
    if (hasRows) return gridDropIndicator(onScreen, point);
    return flowDropIndicator(onScreen, point, flowAxisOf(parent), parent.children?.length ?? 0);
  };
  return {
    move({ page }) {
      const indicator = indicatorAt(page);
      return indicator ? { insertionLine: toPageBox(indicator.line, canvas.viewport.get()) } : undefined;
    },
    end({ page }) {
      const indicator = indicatorAt(page);
      if (indicator) commitBoard(canvas, board, (tree) => moveNode(tree, id, parent.id, indicator.index));
    },
  };
}

/** Returns the page boxes of a frame's visible children in the flow. */
export function flowCellsOf(canvas: Canvas, board: string, frame: DesignNode): FlowCell[] {
  return (frame.children ?? []).flatMap((child, index) => {
    const element = isAbsolute(child) ? null : findLayerElement(board, child.id);
    return element ? [{ index, box: pageBoxOf(element, canvas.viewport.get()) }] : [];
  });
}
