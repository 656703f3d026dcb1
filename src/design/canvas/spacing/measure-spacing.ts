import type { DesignNode } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { CROSS_AXIS, DIMENSION_OF } from "../../model/geometry";
import { findParent } from "../../model/layer-tree";
import { flowAxisOf, isAbsolute, isFlexFrame } from "../../model/layout/frame-kinds";
import { selectedLayers } from "../../model/session";
import {
  detectEvenGrid,
  detectEvenRun,
  gapsAlongAxis,
  groupIntoRows,
  sortAlong,
} from "../../model/spacing/even-spacing";
import type { FrameSpacing } from "../../model/spacing/frame-spacing";
import type { SpacedLayer, SpacingLayout } from "../../model/spacing/spacing-layout";
import { type Canvas, isPanMode } from "../canvas-state";
import { bordersOf, findLayerElement, gapsOf, innerSizeOf, paddingOf, pageBoxOf, turnedBoxOf } from "../measure";

/**
 * The minimum size of a frame on the screen, in pixels, for which handles are shown. They would cover a smaller frame.
 */
const MIN_FRAME_PX = 28;

/**
 * Measures the spacing that can be dragged: the gaps and padding of the selected flex frame, or the gaps between evenly
 * spaced absolute siblings.
 */
export function measureSpacingLayout(canvas: Canvas): SpacingLayout | null {
  const { tool, editing } = canvas.editor.get();
  const selected = selectedLayers(canvas);
  if (!selected || tool !== "select" || editing || isPanMode(canvas)) return null;
  const { board, tree, layers } = selected;
  const [first] = layers;
  if (!first || layers.some(({ locked }) => locked)) return null;
  if (layers.length === 1) return measureFrame(canvas, board, first);

  const [parent, otherParent] = new Set(layers.map(({ id }) => findParent(tree, id)?.parent));
  if (!parent || otherParent || !layers.every(isAbsolute) || !uprightElement(board, parent)) return null;
  const boxes = pageBoxesOf(canvas, board, layers);
  return boxes.length === layers.length ? (detectEvenRun(boxes) ?? detectEvenGrid(boxes)) : null;
}

function measureFrame(canvas: Canvas, board: string, node: DesignNode): FrameSpacing | null {
  const element = node.type === "frame" && isFlexFrame(node) ? uprightElement(board, node) : null;
  if (!element) return null;
  const view = canvas.viewport.get();
  const box = pageBoxOf(element, view);
  if (Math.min(box.width, box.height) * view.zoom < MIN_FRAME_PX) return null;

  const axis = flowAxisOf(node);
  const items = pageBoxesOf(canvas, board, node.children?.filter((child) => !isAbsolute(child)) ?? []);
  const lines = node.style["flex-wrap"]?.startsWith("wrap") ? groupIntoRows(items, axis) : [sortAlong(items, axis)];
  const isAuto = node.style["justify-content"]?.startsWith("space-") ?? false;
  const [firstGap] = isAuto ? gapsAlongAxis(lines[0] ?? [], axis) : [];
  const [gaps, border] = [gapsOf(element), bordersOf(element)];
  return {
    kind: "frame",
    id: node.id,
    frame: { x: box.x + border.left, y: box.y + border.top, ...innerSizeOf(element) },
    padding: paddingOf(element),
    axis,
    lines,
    gap: firstGap ? roundTo(firstGap[DIMENSION_OF[axis]]) : gaps[axis],
    lineGap: gaps[CROSS_AXIS[axis]],
    isAuto,
  };
}

/**
 * Returns a layer's element; null if it is rotated. Spacing is measured along the axes of the page, so a rotated frame
 * has no handles.
 */
function uprightElement(board: string, { id }: DesignNode): Element | null {
  const element = findLayerElement(board, id);
  const box = element && turnedBoxOf(element);
  return box?.angle === 0 && !box.isMirrored ? element : null;
}

function pageBoxesOf({ viewport }: Canvas, board: string, layers: readonly DesignNode[]): SpacedLayer[] {
  return layers.flatMap(({ id }) => {
    const element = findLayerElement(board, id);
    return element ? { id, ...pageBoxOf(element, viewport.get()) } : [];
  });
}
