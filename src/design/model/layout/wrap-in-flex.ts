import type { DesignNode } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { pxText } from "../css-values";
import {
  type Axis,
  type Box,
  boundsOfBoxes,
  CROSS_AXIS,
  DIMENSION_OF,
  DIMENSIONS,
  type Dimension,
  endOf,
  middleOf,
  type Size,
  startOf,
} from "../geometry";
import { findNode, findParent, mapChildren, updateNode, wrapInFrame } from "../layer-tree";
import { type StylePatch, setStyleEntries } from "../style-patch";
import { flowAxisOf, isAbsolute, isFlexFrame, isLayoutFrame, isRowFlex } from "./frame-kinds";
import { gridStyleFrom } from "./grid";
import { type Padding, paddingStyle } from "./padding";
import { intoFlow } from "./placement";
import { actualSizeModeOf, applySizeMode, keepFillingCss, setFrameLayoutStyle } from "./size-modes";

export interface FlexLayout {
  readonly direction: "row" | "column";
  readonly gap: number;
  readonly padding: Padding;
  readonly align: "flex-start" | "center" | "flex-end";
  readonly order: readonly string[];
}

interface FlexItem {
  readonly id: string;
  readonly box: Box;
}

type BoxesById = ReadonlyMap<string, Box>;

/** The distance in pixels up to which two edges count as aligned or touching. */
const TOLERANCE = 1;

/**
 * Returns the flex layout that is closest to the current positions of the items. The padding is determined only if
 * there is a container.
 */
export function inferFlexLayout(items: readonly FlexItem[], container?: Size): FlexLayout {
  const main = inferMainAxis(items.map(({ box }) => box));
  const cross = CROSS_AXIS[main];
  // Measured positions differ by fractions of a pixel, so those of a title and the text below it are rarely equal.
  const isAligned = (a: FlexItem, b: FlexItem) => Math.abs(a.box[main] - b.box[main]) <= TOLERANCE;
  const sorted = items.toSorted((a, b) => {
    const axis = isAligned(a, b) ? cross : main;
    return a.box[axis] - b.box[axis];
  });
  const boxes = sorted.map(({ box }) => box);
  const gaps = gapsAlong(boxes, main);
  const content = boundsOfBoxes(boxes);
  const lengthsAlong = (axis: Axis) => boxes.map((box) => endOf(box, axis) - startOf(box, axis));
  const averageGap = wholeLength(sumOf(gaps) / Math.max(1, gaps.length));
  const lengthWith = (gap: number) => sumOf(lengthsAlong(main)) + gap * gaps.length;
  // With gaps that are rounded up, items that just fit into the container would be too long for it. Gaps that are a
  // pixel smaller avoid this.
  const start = content?.[main] ?? 0;
  const end = Math.max(start, wholeLength(start)) + lengthWith(averageGap);
  const excess = container ? roundTo(end - container[DIMENSION_OF[main]]) : 0;
  const gap = excess > 0 && excess <= gaps.length ? wholeLength(averageGap - 1) : averageGap;
  const needed = { [main]: lengthWith(gap), [cross]: Math.max(...lengthsAlong(cross)) };
  return {
    direction: main === "x" ? "row" : "column",
    gap,
    padding: inferPadding(content, needed, container),
    align: inferAlignment(boxes, cross),
    order: sorted.map(({ id }) => id),
  };
}

function inferMainAxis(boxes: readonly Box[]): Axis {
  const edgeSpread = (axis: Axis) => valueSpread(boxes, startOf, axis) + valueSpread(boxes, endOf, axis);
  // Duplicates have the same distance on both axes, except for measuring errors.
  const spreadDifference = roundTo(edgeSpread("x") - edgeSpread("y"), 0);
  const preference = overlapsAlong(boxes, "y") - overlapsAlong(boxes, "x") || spreadDifference;
  return preference > 0 ? "x" : "y";
}

function overlapsAlong(boxes: readonly Box[], axis: Axis): number {
  const sorted = boxes.toSorted((a, b) => a[axis] - b[axis]);
  return gapsAlong(sorted, axis).filter((gap) => gap < -TOLERANCE).length;
}

function gapsAlong(sorted: readonly Box[], axis: Axis): number[] {
  return sorted.flatMap((box, index) => {
    const previous = sorted[index - 1];
    return previous ? [box[axis] - endOf(previous, axis)] : [];
  });
}

function valueSpread(boxes: readonly Box[], edge: typeof startOf, axis: Axis): number {
  const values = boxes.map((box) => edge(box, axis));
  return values.length === 0 ? 0 : Math.max(...values) - Math.min(...values);
}

function inferAlignment(boxes: readonly Box[], cross: Axis): FlexLayout["align"] {
  const isAligned = (edge: typeof startOf) => valueSpread(boxes, edge, cross) <= TOLERANCE;
  if (isAligned(startOf)) return "flex-start";
  if (isAligned(middleOf)) return "center";
  return isAligned(endOf) ? "flex-end" : "flex-start";
}

/**
 * Returns the padding around the items. It leaves them the length that they need: a text that lacks a fraction of a
 * pixel would break into two lines.
 */
function inferPadding(
  content: Box | null,
  needed: Readonly<Record<string, number>>,
  container: Size | undefined,
): Padding {
  if (!content || !container) return [0, 0, 0, 0];
  const [left, top] = [wholeLength(content.x), wholeLength(content.y)];
  const paddingAfter = (axis: Axis, length: number, before: number) =>
    Math.min(
      wholeLength(length - endOf(content, axis)),
      Math.max(0, Math.floor(length - before - (needed[axis] ?? 0))),
    );
  return [top, paddingAfter("x", container.width, left), paddingAfter("y", container.height, top), left];
}

function sumOf(lengths: readonly number[]): number {
  return lengths.reduce((sum, length) => sum + length, 0);
}

function wholeLength(value: number): number {
  return Math.max(0, Math.round(value));
}

function flexLayoutStyle({ direction, gap, align, padding }: FlexLayout): StylePatch {
  return {
    display: "flex",
    "flex-direction": direction,
    gap: gap === 0 ? null : pxText(gap),
    "align-items": align,
    "flex-wrap": null,
    "justify-content": null,
    ...paddingStyle(padding),
  };
}

export function canWrapInFlex(frame: DesignNode): boolean {
  const hasVisibleChild = frame.children?.some((child) => !child.hidden) ?? false;
  return frame.type === "frame" && hasVisibleChild && !isLayoutFrame(frame) && !frame.instanceOf;
}

/** Turns a frame into a flex frame. Boxes and `container` are measured relative to the inside of its border. */
export function applyFlexLayout(tree: DesignNode, frameId: string, boxes: BoxesById, container: Size): DesignNode {
  return updateNode(tree, frameId, (frame) => {
    const children = frame.children ?? [];
    const visibleIds = children.filter((child) => !child.hidden).map(({ id }) => id);
    const inferred = inferFlexLayout(itemsOf(visibleIds, boxes), container);
    const layout = frameId === tree.id ? withEvenPadding(inferred) : inferred;
    const flexFrame = { ...frame, style: setStyleEntries(frame.style, flexLayoutStyle(layout)) };
    function intoFlex(child: DesignNode): DesignNode {
      const box = boxes.get(child.id);
      if (!box) return child;
      const placed = intoFlow(child, flexFrame, box);
      const isStretched = !isAbsolute(child) && actualSizeModeOf(child, frame, "width") === "fill";
      return isStretched && !isRowFlex(flexFrame) ? fill(placed, flexFrame, "width") : placed;
    }
    return { ...flexFrame, children: orderByIds(children, layout.order).map(intoFlex) };
  });
}

/**
 * Whether the layers would stay inside the board after `applyFlexLayout`. Those of a page with a side bar would not:
 * they are beside and below each other, and would become one long column.
 */
export function fitsInLine(artboard: DesignNode, boxes: BoxesById, container: Size): boolean {
  const visibleIds = artboard.children?.filter((child) => !child.hidden).map(({ id }) => id) ?? [];
  const items = itemsOf(visibleIds, boxes);
  const { direction, gap } = inferFlexLayout(items, container);
  const axis = direction === "row" ? "x" : "y";
  const bounds = boundsOfBoxes(items.map(({ box }) => box));
  if (!bounds) return true;
  // Subtract the tolerance from each gap, because the gap is rounded.
  const length = sumOf(items.map(({ box }) => box[DIMENSION_OF[axis]] + gap - TOLERANCE)) - gap;
  return bounds[axis] + length <= Math.max(container[DIMENSION_OF[axis]], endOf(bounds, axis));
}

/**
 * Limits the padding after the layers to that before them. A board is usually much larger than its first layers, and
 * its padding would leave no space in which they could be centred.
 */
function withEvenPadding(layout: FlexLayout): FlexLayout {
  const [top, right, bottom, left] = layout.padding;
  if (layout.align !== "flex-start") return layout; // Less padding would move the layers.
  return { ...layout, padding: [top, Math.min(right, left), Math.min(bottom, top), left] };
}

function fill(node: DesignNode, container: DesignNode, axis: Dimension): DesignNode {
  return { ...node, style: setStyleEntries(node.style, applySizeMode(node, container, axis, "fill")) };
}

/**
 * Turns a frame into a grid. If all of its layers are absolute, as drawn ones are, they join the flow: the grid would
 * arrange nothing otherwise.
 */
export function applyGridLayout(frame: DesignNode, boxes?: BoxesById): DesignNode {
  const isDrawn = frame.children?.every(isAbsolute);
  return setFrameLayoutStyle(
    isDrawn ? mapChildren(frame, (child) => intoFlow(child, frame, boxes?.get(child.id))) : frame,
    gridStyleFrom(frame.style),
  );
}

/**
 * Wraps sibling layers in a new flex frame. Boxes are measured relative to the layers' positioning parent, whose inner
 * size is `container`.
 */
export function wrapInFlex(
  tree: DesignNode,
  ids: readonly string[],
  boxes: BoxesById,
  container?: Size,
  taken?: ReadonlySet<string>,
): ReturnType<typeof wrapInFrame> {
  const items = itemsOf(ids, boxes);
  const layout: FlexLayout = { ...inferFlexLayout(items, container), padding: [0, 0, 0, 0] };
  const wrapped = wrapInFrame(tree, ids, { name: "Flex", style: setStyleEntries({}, flexLayoutStyle(layout)) }, taken);
  if (!wrapped.id) return wrapped;
  const bounds = boundsOfBoxes(items.map(({ box }) => box));
  const place: StylePatch = bounds ? { left: pxText(bounds.x), top: pxText(bounds.y) } : {};
  const arrangeChildren = (frame: DesignNode): DesignNode => ({
    ...frame,
    style: isAbsolute(frame) ? setStyleEntries(frame.style, place) : frame.style,
    children: orderByIds(frame.children ?? [], layout.order).map((child) => {
      const [original, box] = [findNode(tree, child.id), boxes.get(child.id)];
      if (!original || !isAbsolute(original)) return child;
      const placed = intoFlow(original, frame, box);
      return box && isAbsolute(frame) ? withSizesInPixels(placed, box) : placed;
    }),
  });
  const parent = findParent(tree, ids[0] ?? "")?.parent ?? tree;
  const arrange = (frame: DesignNode) => keepFilling(arrangeChildren(frame), tree, parent);
  return { ...wrapped, tree: updateNode(wrapped.tree, wrapped.id, arrange) };
}

/** Converts sizes in percent to pixels. Percentages have no effect in a wrapper that fits its content. */
function withSizesInPixels(node: DesignNode, box: Box): DesignNode {
  const relative = DIMENSIONS.filter((axis) => node.style[axis]?.endsWith("%"));
  const sizes = Object.fromEntries(relative.map((axis) => [axis, pxText(Math.round(box[axis]))]));
  return { ...node, style: setStyleEntries(node.style, sizes) };
}

/** Lets the layers that filled their frame fill the wrapper, which fills that frame in their place. */
function keepFilling(wrapper: DesignNode, tree: DesignNode, parent: DesignNode): DesignNode {
  // In a wrapper with another direction, a layer that grew in width would grow in height instead of keeping its own.
  const rigid = (child: DesignNode) => ({
    ...child,
    style: setStyleEntries(child.style, { flex: null, "flex-grow": null }),
  });
  const turned = flowAxisOf(parent) === flowAxisOf(wrapper) ? wrapper : mapChildren(wrapper, rigid);
  return DIMENSIONS.reduce((frame, axis) => {
    // A parent that is not a flex frame gives the wrapper no height, so layers that fill its height would collapse.
    if (axis === "height" && !isRowFlex(frame) && !isFlexFrame(parent)) return frame;
    const fills = ({ id }: DesignNode) => {
      const layer = findNode(tree, id);
      return layer && !isAbsolute(layer) && actualSizeModeOf(layer, parent, axis) === "fill";
    };
    if (!frame.children?.some(fills)) return frame;
    return fill(
      mapChildren(frame, (child) =>
        fills(child) ? { ...child, style: setStyleEntries(child.style, keepFillingCss(child, frame, axis)) } : child,
      ),
      parent,
      axis,
    );
  }, turned);
}

function itemsOf(ids: readonly string[], boxes: BoxesById): FlexItem[] {
  return ids.flatMap((id) => {
    const box = boxes.get(id);
    return box ? [{ id, box }] : [];
  });
}

/** Sorts nodes by a list of ids. Nodes that are not in the list follow in their previous order. */
function orderByIds(nodes: readonly DesignNode[], order: readonly string[]): DesignNode[] {
  const ranks = new Map(order.map((id, index) => [id, index]));
  const rankOf = ({ id }: DesignNode) => ranks.get(id) ?? order.length;
  return nodes.toSorted((a, b) => rankOf(a) - rankOf(b));
}
