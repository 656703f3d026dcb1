/* Replaces layouts that SwiftUI and Compose do not support, such as rows that wrap, by positions, sizes and stacks. */
import type { DesignNode } from "@shared/design/types";
import { filterStyle } from "../../model/components/instance-styles";
import { isSetLength, pxNumber, pxText } from "../../model/css-values";
import { type Box, DIMENSIONS, type Dimension } from "../../model/geometry";
import { mapChildren } from "../../model/layer-tree";
import { hasConstraints } from "../../model/layout/constraints";
import { flexGaps } from "../../model/layout/flex";
import { isAbsolute, isGridFrame, isLayoutFrame, isRowFlex } from "../../model/layout/frame-kinds";
import { actualSizeModeOf, sizeModeOf } from "../../model/layout/size-modes";
import { type StylePatch, setStyleEntries } from "../../model/style-patch";
import { FLOW_ID_END, paddingSides } from "./native-style";

const LAYOUT_PROPERTY =
  /^(?:display|flex-(?:direction|wrap|flow)|(?:align|justify|place)-(?:content|items)|(?:row-|column-)?gap|padding|grid-(?:template|auto))\b/;

const ROW_PROPERTY = /^(?:display|flex-direction|justify-content|align-items)$/;

const NO_OFFSETS: StylePatch = { left: null, top: null, right: null, bottom: null };

type BoxReader = (layerId: string) => Box | null;

/**
 * Replaces constraints, percentages, aspect ratios and wrapping rows by the positions and sizes on the canvas, because
 * native code does not support them. Layers inside instances are not changed, so that they still equal those of the
 * main component.
 */
export function withMeasuredBoxes(frame: DesignNode, boxOf: BoxReader): DesignNode {
  const measured = mapChildren(frame, (child) => {
    const placed = withMeasuredBox(child, frame, boxOf);
    return child.instanceOf || placed.hidden ? placed : withMeasuredBoxes(placed, boxOf);
  });
  return splitLines(measured, boxOf);
}

/** Like `withMeasuredBoxes`, but changes only the layer itself, not its children. `frame` is the frame around it. */
export function withMeasuredBox(layer: DesignNode, frame: DesignNode, boxOf: BoxReader): DesignNode {
  // Hidden layers cannot be measured. Remove their constraints, which would make `separateFlow` skip the whole frame.
  if (layer.hidden && isAbsolute(layer)) return { ...layer, style: setStyleEntries(layer.style, NO_OFFSETS) };
  const isPinned = isAbsolute(layer) && hasConstraints(layer.style);
  const sizes = DIMENSIONS.filter((side) =>
    isPinned ? sizeModeOf(layer, frame, side) !== "fit" : needsMeasuredSize(layer, frame, side),
  );
  const box = isPinned || sizes.length > 0 ? boxOf(layer.id) : null;
  const patch = box && {
    ...(isPinned && { left: pxText(box.x), top: pxText(box.y), right: null, bottom: null }),
    ...Object.fromEntries(sizes.map((side) => [side, pxText(box[side])])),
  };
  return patch ? { ...layer, style: setStyleEntries(layer.style, patch) } : layer;
}

/** Replaces a row that wraps, such as a list of tags, by a column with one row for each line on the canvas. */
function splitLines(frame: DesignNode, boxOf: BoxReader): DesignNode {
  const { id, style, children = [] } = frame;
  if (!isRowFlex(frame) || !style["flex-wrap"]?.startsWith("wrap")) return frame;
  const lines: DesignNode[][] = [];
  let bottom = Number.NEGATIVE_INFINITY;
  for (const child of children) {
    if (child.hidden || isAbsolute(child)) continue;
    const box = boxOf(child.id);
    if (!box) return frame;
    if (box.y > bottom - 0.5) lines.push([]); // On a zoomed canvas, the boxes of two lines can overlap slightly.
    lines.at(-1)?.push(child);
    bottom = Math.max(bottom, box.y + box.height);
  }
  if (lines.length < 2) return frame;
  const { items = "0px", lines: lineGap = null } = flexGaps(style);
  const row = filterStyle(style, (property) => ROW_PROPERTY.test(property));
  const rows = lines.map((line, index): DesignNode => {
    const names = { id: `${id}/line-${index + 1}`, name: `Line ${index + 1}` };
    return { ...names, type: "frame", style: { ...row, gap: items }, children: line };
  });
  const column = { "flex-direction": "column", gap: lineGap, "flex-wrap": null };
  const alignment = { "justify-content": null, "align-items": null };
  return {
    ...frame,
    style: setStyleEntries(style, { ...column, ...alignment }),
    children: [...rows, ...children.filter(isAbsolute)],
  };
}

/** Whether a layer has a size that native code cannot express, such as the width of a progress bar at 40 %. */
function needsMeasuredSize(layer: DesignNode, frame: DesignNode, side: Dimension): boolean {
  const { type, style } = layer;
  const mode = actualSizeModeOf(layer, frame, side);
  if (mode === "fixed") return pxNumber(style[side]) === null;
  // A stretched layer needs its measured height, because the height of a row or grid often depends on its content.
  const isStretched = side === "height" && !isSetLength(style.height) && (isRowFlex(frame) || isGridFrame(frame));
  return (mode === "fit" || isStretched) && (type === "image" || style["aspect-ratio"] !== undefined);
}

/** Removes masks, which native code does not support. The masked layers keep their positions. */
export function withoutMasks(frame: DesignNode): DesignNode {
  const children = frame.children?.filter(({ mask, style }) => !mask || style.position !== "absolute");
  return children ? { ...frame, children: children.map(withoutMasks) } : frame;
}

/**
 * If a frame has both absolute layers and layers in its flow, wraps the latter in a frame of their own. A native stack
 * would otherwise lay out the absolute layers too. A frame stays as it is if an absolute layer still has constraints:
 * its offsets are unknown, and a layer at the right would cover the start of the flow.
 */
export function separateFlow(layer: DesignNode): DesignNode {
  const frame = mapChildren(layer, separateFlow);
  const { id, children = [], style } = frame;
  const inFlow = children.filter((child) => !isAbsolute(child));
  if (children.some((child) => isAbsolute(child) && hasConstraints(child.style))) return frame;
  if (inFlow.length === children.length) return frame;
  // The exported code has a single view for all layers in the flow. Put this view above an absolute layer if the canvas
  // paints one of them above it, unless the view would then hide the absolute layer, such as a badge on a picture.
  const below = children.filter((child, index) => {
    if (!isAbsolute(child)) return false;
    const covered = children.filter(
      (other, place) => !isAbsolute(other) && isPaintedAbove(child, other, place < index),
    );
    return covered.length < inFlow.length && covered.every(({ type }) => type === "text");
  });
  const above = children.filter((child) => isAbsolute(child) && !below.includes(child));
  const hasLayout = isLayoutFrame(frame) || inFlow.length > 1 || paddingSides(style) !== undefined;
  if (!hasLayout) return { ...frame, children: [...below, ...inFlow, ...above] };
  const isLayoutProperty = (property: string) => LAYOUT_PROPERTY.test(property);
  const flow: DesignNode = {
    ...{ id: id + FLOW_ID_END, type: "frame", name: "Flow", children: inFlow },
    style: filterStyle(style, isLayoutProperty),
  };
  return {
    ...frame,
    style: filterStyle(style, (property) => !isLayoutProperty(property)),
    children: [...below, ...(inFlow.length > 0 ? [flow] : []), ...above],
  };
}

/**
 * Whether browsers paint an absolute layer above a sibling in the flow. `isLater` tells whether it follows the sibling.
 */
function isPaintedAbove(absolute: DesignNode, sibling: DesignNode, isLater: boolean): boolean {
  const levelOf = ({ style }: DesignNode) => Number(style["z-index"]) || 0;
  const difference = levelOf(absolute) - levelOf(sibling);
  return difference === 0 ? isLater || !/relative|sticky/.test(sibling.style.position ?? "") : difference > 0;
}
