import type { DesignNode, DesignStyle } from "@shared/design/types";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { isSetLength, pxNumber, pxText } from "../css-values";
import { AXES, type Box, DIMENSION_OF, DIMENSIONS, type Dimension, type Size } from "../geometry";
import { findNode, findParent, mapChildren, setNodeStyle } from "../layer-tree";
import { type StylePatch, setStyleEntries, withSides } from "../style-patch";
import { constraintOf } from "./constraints";
import { flowAxisOf, isAbsolute, isFlexFrame, isGridFrame, isLayoutFrame, isRowFlex } from "./frame-kinds";
import { paddingValues } from "./padding";

/**
 * How a layer gets its width or height: "fixed" is a size of its own, "fit" is the size of its content, and "fill" is
 * the space in its parent. The mode is not stored: `sizeModeOf` derives it from the CSS of the layer and its parent.
 */
export type SizeMode = "fixed" | "fit" | "fill";
export type TextSizing = "auto-width" | "auto-height" | "fixed";

type Parent = DesignNode | null | undefined;

const OFFSETS = { width: ["left", "right"], height: ["top", "bottom"] } as const;

export function sizeModeOf(node: DesignNode, parent: Parent, axis: Dimension): SizeMode {
  const layout = layoutParentOf(node, parent);
  if (layout && isGridFrame(layout)) return gridChildSizeMode(node, layout, axis);
  const value = node.style[axis];
  const isMainAxis = layout !== null && mainDimensionOf(layout) === axis;
  if (value === "100%" || (isMainAxis && isGrowing(node))) return "fill";
  if (isSetLength(value)) return value === "fit-content" || value === "max-content" ? "fit" : "fixed";
  if (layout && !isMainAxis && stretchesAcross(node, layout)) return "fill";
  const sides = withSides(node.style);
  return isAbsolute(node) && OFFSETS[axis].every((offset) => isSetLength(sides[offset])) ? "fixed" : "fit";
}

/**
 * Like `sizeModeOf`, but also returns "fill" for a block without a width in a frame without a layout. Browsers make
 * such a block as wide as the frame.
 */
export function actualSizeModeOf(node: DesignNode, parent: Parent, axis: Dimension): SizeMode {
  const isStretched = axis === "width" && !isSetLength(node.style.width) && isBlock(node, parent);
  return isStretched ? "fill" : sizeModeOf(node, parent, axis);
}

/** Elements that are inline by default. A frame without a layout does not stretch them. */
const INLINE_TAG = /^(?:a|button|em|label|small|span|strong)$/;

/**
 * Whether the layer is a block in a frame without a layout. Browsers make it as wide as the frame, unless it has a
 * width.
 */
function isBlock(layer: DesignNode, frame: Parent): boolean {
  const { type, tag = "", style } = layer;
  if (!frame || isLayoutFrame(frame) || isAbsolute(layer)) return false;
  const isInline = style.display ? style.display.startsWith("inline") : INLINE_TAG.test(tag);
  return (type === "frame" || type === "text") && !isInline;
}

/** Whether a change of the layer's width would be visible. A text without a background or border looks the same. */
export function hasVisibleWidth({ type, style }: DesignNode): boolean {
  return type !== "text" || Object.keys(style).some((property) => /^(?:background|border)/.test(property));
}

function gridChildSizeMode(node: DesignNode, grid: DesignNode, axis: Dimension): SizeMode {
  const value = node.style[axis];
  if (value === "100%") return "fill";
  if (isSetLength(value)) return /^(fit|max|min)-content$/.test(value) ? "fit" : "fixed";
  const kind = axis === "width" ? "justify" : "align";
  return isStretched(node.style[`${kind}-self`], grid.style[`${kind}-items`]) ? "fill" : "fit";
}

function stretchesAcross(node: DesignNode, parent: DesignNode): boolean {
  return isStretched(node.style["align-self"], parent.style["align-items"]);
}

function isStretched(own: string | undefined, inherited = "stretch"): boolean {
  const alignment = isSetLength(own) ? own : inherited;
  return alignment === "stretch" || alignment === "normal";
}

function isGrowing({ style }: DesignNode): boolean {
  return style["flex-grow"] === "1" || /^1( |$)/.test(style.flex ?? "");
}

/**
 * Replaces any growth factor, as in `flex: 2`, by `flex: 1`. For other factors, `sizeModeOf` does not return "fill".
 */
function withEqualShare(layer: DesignNode): DesignNode {
  const share = Number.parseFloat(layer.style.flex ?? layer.style["flex-grow"] ?? "");
  return share > 0 && !isGrowing(layer) ? restyle(layer, { flex: "1", "flex-grow": null }) : layer;
}

/** Returns the parent if the node takes part in its flex or grid layout. */
function layoutParentOf(node: DesignNode, parent: Parent): DesignNode | null {
  return parent && isLayoutFrame(parent) && !isAbsolute(node) ? parent : null;
}

function mainDimensionOf(flexFrame: DesignNode): Dimension {
  return DIMENSION_OF[flowAxisOf(flexFrame)];
}

export function applySizeMode(
  node: DesignNode,
  parent: Parent,
  axis: Dimension,
  mode: SizeMode,
  fixedPx?: number,
): StylePatch {
  const current = sizeModeOf(node, parent, axis) === "fixed" ? node.style[axis] : undefined;
  return sizeModeCss(node, parent, axis, mode, fixedPx === undefined ? current : pxText(fixedPx));
}

/** Returns the patch that sets a width or height and prevents the parent's layout from overriding it. */
export function setSizeCss(node: DesignNode, parent: Parent, axis: Dimension, value: string | null): StylePatch {
  const fills = !isAbsolute(node) && sizeModeOf(node, parent, axis) === "fill";
  if (value !== null && fills) return sizeModeCss(node, parent, axis, "fixed", value);
  const size = { [axis]: value };
  const wrapping = axis === "width" && value !== null ? wrappingCss(node, parent) : {};
  return { ...size, ...wrapping, ...keepSetSizeCss(restyle(node, size), parent) };
}

/** Returns the patch that lets a text with automatic width wrap, for when it gets a width. */
export function wrappingCss(node: DesignNode, parent: Parent): StylePatch {
  const isOneLine = node.type === "text" && textSizingOf(node, parent) === "auto-width";
  return isOneLine ? wrapLinesCss(node.style) : {};
}

function wrapLinesCss({ "white-space": whiteSpace = "" }: DesignStyle): StylePatch {
  return /^(?:nowrap|pre)$/.test(whiteSpace) ? { "white-space": whiteSpace === "pre" ? "pre-wrap" : null } : {};
}

/** Keeps the sizes of layers that have just become part of their frame's flow. */
export function keepSetSizes(tree: DesignNode, ids: readonly string[]): DesignNode {
  return ids.reduce((sized, id) => {
    const node = findNode(sized, id);
    return node ? setNodeStyle(sized, id, keepSetSizeCss(node, findParent(sized, id)?.parent)) : sized;
  }, tree);
}

/**
 * Returns the patch that prevents a flex frame from shrinking the layer along the main axis. Sizes in percent may still
 * shrink.
 */
function keepSetSizeCss(node: DesignNode, parent: Parent): StylePatch {
  const layout = layoutParentOf(node, parent);
  if (!layout || isGridFrame(layout)) return {};
  const axis = mainDimensionOf(layout);
  const isSet = sizeModeOf(node, parent, axis) === "fixed" && !node.style[axis]?.endsWith("%");
  return isSet ? mainAxisCss(node, axis, "fixed") : {};
}

function sizeModeCssInGrid(mode: "fill" | "fit", axis: Dimension): StylePatch {
  return { [axis]: mode === "fill" ? "100%" : "fit-content" };
}

function sizeModeCss(node: DesignNode, parent: Parent, axis: Dimension, mode: SizeMode, fixed = "100px"): StylePatch {
  const layout = layoutParentOf(node, parent);
  if (!layout) {
    const fit = axis === "width" && hasVisibleWidth(node) && isBlock(node, parent) ? "fit-content" : null;
    const size = { [axis]: { fixed, fill: "100%", fit }[mode] };
    // Keep the end offset of a layer that has no start offset: it determines the position.
    const [start, end] = OFFSETS[axis];
    const isUnpinned = isAbsolute(node) && (mode === "fill" || isSetLength(node.style[start]));
    return isUnpinned ? { ...size, [end]: null } : size;
  }
  if (isGridFrame(layout)) return mode === "fixed" ? { [axis]: fixed } : sizeModeCssInGrid(mode, axis);
  const size = { [axis]: mode === "fixed" ? fixed : null };
  if (mainDimensionOf(layout) === axis) return { ...mainAxisCss(node, axis, mode), ...size };
  return { ...size, "align-self": crossAxisAlignment(node, layout, mode) };
}

function mainAxisCss(node: DesignNode, axis: Dimension, mode: SizeMode): StylePatch {
  const rigid = { flex: null, "flex-grow": null, "flex-shrink": mode === "fixed" ? "0" : null };
  if (mode !== "fill") return rigid;
  const minimum = node.style[`min-${axis}`];
  return { ...rigid, flex: "1 1 0", [`min-${axis}`]: minimum && minimum !== "0px" ? minimum : "0" };
}

/**
 * Returns the patch that lets a layer still fill its frame after the layout of the frame has changed. In a row, layers
 * grow from 0, so that they become equally wide. In a column, in a frame that fits its content (`isFit`) and in a row
 * that wraps, they grow from their own size: from 0, they would collapse or never wrap.
 */
export function keepFillingCss(node: DesignNode, parent: Parent, axis: Dimension, isFit = false): StylePatch {
  const patch = sizeModeCss(node, parent, axis, "fill");
  const isContentSized = axis === "height" || isFit || (parent && wraps(parent));
  return isContentSized && patch.flex && !isGrowing(node) ? { ...patch, ...growFromContentCss(node, axis) } : patch;
}

function growFromContentCss({ style }: DesignNode, axis: Dimension): StylePatch {
  const minimum = style[`min-${axis}`];
  return { flex: "1 1 auto", "flex-grow": null, [`min-${axis}`]: minimum && pxNumber(minimum) !== 0 ? minimum : null };
}

/**
 * Lets all layers that fill a frame, directly or through other frames, grow from their own size instead of 0. In a
 * frame that fits its content, they would otherwise collapse.
 */
export function growFromContent(frame: DesignNode, axis: Dimension): DesignNode {
  return mapShares(frame, axis, (child) => growFromContentCss(child, axis));
}

/**
 * Undoes `growFromContent` when a frame no longer fits its content in width, so that its layers become equally wide.
 */
export function shareWidth(frame: DesignNode): DesignNode {
  return mapShares(frame, "width", (child, row) => (wraps(row) ? {} : equalShareCss(child)));
}

/** Restyles the layers that grow along the axis, in the frame itself and in the frames that fill it. */
function mapShares(
  frame: DesignNode,
  axis: Dimension,
  patchFor: (child: DesignNode, parent: DesignNode) => StylePatch,
): DesignNode {
  if (frame.instanceOf) return frame; // Its layers follow the main component.
  return mapChildren(frame, (child) => {
    if (isAbsolute(child) || sizeModeOf(child, frame, axis) !== "fill") return child;
    const isShare = isFlexFrame(frame) && mainDimensionOf(frame) === axis && isGrowing(child);
    return mapShares(isShare ? restyle(child, patchFor(child, frame)) : child, axis, patchFor);
  });
}

function equalShareCss(layer: DesignNode): StylePatch {
  return layer.style.flex === "1 1 auto" ? mainAxisCss(layer, "width", "fill") : {};
}

function wraps({ style }: DesignNode): boolean {
  return style["flex-wrap"]?.startsWith("wrap") ?? false;
}

function crossAxisAlignment(node: DesignNode, parent: DesignNode, mode: SizeMode): string | null {
  const own = node.style["align-self"] ?? null;
  const parentStretches = isStretched(undefined, parent.style["align-items"]);
  switch (mode) {
    case "fill":
      return parentStretches ? null : "stretch";
    case "fit":
      if (own && !isStretched(own)) return own;
      return parentStretches ? "flex-start" : null;
    case "fixed":
      return own === "stretch" ? null : own;
  }
}

/**
 * Patches a frame and updates its children in the flow, so that each keeps its size modes. Without `parent`, assumes
 * that the frame does not fit its content.
 */
export function setFrameLayoutStyle(frame: DesignNode, patch: StylePatch, parent?: DesignNode): DesignNode {
  const next = restyle(frame, patch);
  const isFit = parent !== undefined && actualSizeModeOf(next, parent, mainDimensionOf(next)) === "fit";
  const before = frame.children ?? [];
  const children = before.map((child) => (isAbsolute(child) ? child : keepSizeModes(child, frame, next, isFit)));
  return children.every((child, index) => child === before[index]) ? next : { ...next, children };
}

function keepSizeModes(layer: DesignNode, oldFrame: DesignNode, newFrame: DesignNode, isFit: boolean): DesignNode {
  const child = hasSameDirection(oldFrame, newFrame) ? layer : withEqualShare(layer);
  if (isFit && isDividingLine(child, oldFrame, newFrame)) return turnLine(child, newFrame);
  let next = withoutFormerShare(child, oldFrame, newFrame);
  const losesHeight =
    sizeModeOf(child, oldFrame, "height") === "fill" && givesHeight(oldFrame) && !givesHeight(newFrame);
  if (losesHeight) next = growFromContent(next, "height");
  const stopsWrapping = isRowFlex(oldFrame) && isRowFlex(newFrame) && wraps(oldFrame) && !wraps(newFrame);
  if (stopsWrapping && !isFit) next = restyle(next, equalShareCss(next));
  const isOneOfMany = (newFrame.children?.filter((each) => !isAbsolute(each)).length ?? 0) > 1;
  for (const axis of DIMENSIONS) {
    // In a frame without a layout, every text is as wide as the frame. An `align-self` that is left from an earlier
    // flex layout means that the text was as wide as its words there. It gets that width again in the new layout.
    const modeBefore = isStretched(child.style["align-self"]) ? actualSizeModeOf : sizeModeOf;
    const mode = modeBefore(child, oldFrame, axis);
    // A frame without a layout stacks its layers vertically. With a height of 100%, each would be as high as the frame.
    if (axis === "height" && mode === "fill" && isOneOfMany && !isLayoutFrame(newFrame)) continue;
    const isKept = [sizeModeOf, actualSizeModeOf].every((modeOf) => modeOf(next, newFrame, axis) === mode);
    if (isKept) continue;
    const patch =
      mode === "fill"
        ? keepFillingCss(next, newFrame, axis, isFit)
        : sizeModeCss(next, newFrame, axis, mode, child.style[axis]);
    next = restyle(next, patch);
  }
  if (!hasSameDirection(oldFrame, newFrame)) next = restyle(next, keepSetSizeCss(next, newFrame));
  const isStretchRedundant =
    next.style["align-self"] === "stretch" &&
    isFlexFrame(newFrame) &&
    isStretched(undefined, newFrame.style["align-items"]);
  return isStretchRedundant ? restyle(next, { "align-self": null }) : next;
}

/** Whether the layer is a dividing line across its flex frame, and the direction of the frame changes. */
function isDividingLine(layer: DesignNode, oldFrame: DesignNode, newFrame: DesignNode): boolean {
  if (!isFlexFrame(oldFrame) || !isFlexFrame(newFrame) || hasSameDirection(oldFrame, newFrame)) return false;
  const isEmpty = layer.type === "frame" && layer.children?.every(isAbsolute) === true;
  const [length, thickness] = [newFrame, oldFrame].map((frame) => sizeModeOf(layer, oldFrame, mainDimensionOf(frame)));
  return isEmpty && length === "fill" && thickness === "fixed";
}

/** Swaps the width and height of a dividing line. It would otherwise collapse in a frame that fits its content. */
function turnLine(line: DesignNode, frame: DesignNode): DesignNode {
  const [length, thickness] = isRowFlex(frame) ? (["height", "width"] as const) : (["width", "height"] as const);
  const turned = restyle(line, sizeModeCss(line, frame, thickness, "fixed", line.style[length]));
  return restyle(turned, sizeModeCss(turned, frame, length, "fill"));
}

/** Whether a frame stretches its layers vertically by default. */
function givesHeight(frame: DesignNode): boolean {
  return isRowFlex(frame) || isGridFrame(frame);
}

function restyle(node: DesignNode, patch: StylePatch): DesignNode {
  const style = setStyleEntries(node.style, patch);
  return isShallowEqual(style, node.style) ? node : { ...node, style };
}

/** Whether the parent takes its size from the node on this axis, so that "Fill" would have no space to fill. */
export function isHugging(node: DesignNode, parent: Parent, grandparent: Parent, axis: Dimension): boolean {
  if (!parent || !isFlexFrame(parent) || isAbsolute(node)) return false;
  return mainDimensionOf(parent) === axis && sizeModeOf(parent, grandparent, axis) === "fit";
}

/**
 * Returns the patch that keeps the measured size of a layer that its parent stretched. Without it, the size would
 * change when the layer leaves the flow, and a frame would collapse.
 */
export function sizeGivenByParent(node: DesignNode, parent: DesignNode, size: Size): StylePatch {
  const stretched = DIMENSIONS.filter((axis) => {
    // Outside the flow, a percentage refers to the positioning parent, which can be the whole board.
    if (node.style[axis]?.endsWith("%")) return true;
    if (isLayoutFrame(parent)) {
      return sizeModeOf(withEqualShare(node), parent, axis) === "fill" && (axis === "width" || node.type !== "text");
    }
    return axis === "width" && node.type === "frame" && !isSetLength(node.style.width);
  });
  return Object.fromEntries(stretched.map((axis) => [axis, pxText(wholePixels(size[axis]))]));
}

/**
 * Returns the patch that keeps the measured size of an absolute layer that follows the size of its frame. In a flow, it
 * would collapse.
 */
export function sizeGivenByPins({ style }: DesignNode, size: Size): StylePatch {
  const following = AXES.filter((axis) => {
    const constraint = constraintOf(style, axis);
    return constraint === "both" || (constraint === "scale" && style[DIMENSION_OF[axis]]?.endsWith("%"));
  });
  return Object.fromEntries(
    following.map((axis) => [DIMENSION_OF[axis], pxText(wholePixels(size[DIMENSION_OF[axis]]))]),
  );
}

/**
 * Returns the size that a layer gets from its parent. A copy in another frame could collapse without it. Leaves out the
 * height of a frame whose own layers determine it.
 */
export function sizeFromFrame(node: DesignNode, parent: DesignNode, size: Size): StylePatch {
  if (isAbsolute(node)) return sizeGivenByPins(node, size);
  const { height, ...width } = sizeGivenByParent(node, parent, size);
  const isFilled = node.children?.some((child) => isGrowing(child) && pxNumber(child.style["min-height"] ?? "") === 0);
  const needsHeight = height && (node.style.height || isFilled || node.children?.every(isAbsolute));
  return needsHeight ? { ...width, height } : width;
}

/** What determined the size of a layer in the frame from which it was copied. */
export interface SizeContext {
  readonly frame: DesignNode | undefined;
  /** Whether this frame is the board itself. */
  readonly isOnBoard?: boolean;
  /** The size that the frame gave to the layer. */
  readonly givenSize: StylePatch;
  /** The layer's box on its board; undefined if the layer was not rendered. */
  readonly box?: Box | undefined;
  /** Whether the layer was as wide as its content. */
  readonly isFit: boolean;
}

/**
 * Gives a copied layer in the flow of a frame the size that it had before, unless the new frame stretches it. Without
 * this, an empty frame such as a dividing line would collapse, a picture would get its original size, and a button
 * would become as wide as a column or a board.
 * `share` is the width that is available to the layer in a row, or in a frame without a layout. A layer that is at
 * least as wide fills the frame. With its own width, it would squeeze the other layers of a row.
 */
export function keepCopiedSize(
  copy: DesignNode,
  frame: DesignNode,
  { frame: formerFrame, givenSize, isFit }: SizeContext,
  share = Number.POSITIVE_INFINITY,
): DesignNode {
  if (isAbsolute(copy)) return copy;
  // A picture that covered its frame, such as an avatar, has its size in percent. It would cover the new frame too.
  const covers = copy.type !== "frame" && DIMENSIONS.every((axis) => copy.style[axis]?.endsWith("%"));
  if (covers) return restyle(copy, givenSize);
  const moved = withoutFormerShare(copy, formerFrame, frame);
  const layer = isFit ? keepFitWidth(moved, frame) : moved;
  if (!hasVisibleWidth(layer)) return layer;

  const hasContent = frame.children?.some((child) => !isAbsolute(child));
  // Components on other pages are not rendered, so the width of one that fills its frame is unknown.
  const given = copy.style.width === "100%" ? { width: "100%", ...givenSize } : givenSize;
  const needsShare = given.width === "100%" || (pxNumber(given.width ?? "") ?? 0) >= share;
  function patchFor(axis: Dimension): StylePatch {
    const size = { [axis]: given[axis] ?? null };
    if (!isLayoutFrame(frame)) return axis === "width" && isBlock(layer, frame) && needsShare ? {} : size;
    // Without other layers, a row has no height to which it could stretch this one.
    const isGiven = sizeModeOf(withEqualShare(layer), frame, axis) !== "fit" && (axis === "width" || hasContent);
    if (isGiven) return {};
    const fills = axis === "width" && (!isRowFlex(frame) || needsShare);
    return fills ? applySizeMode(layer, frame, axis, "fill") : size;
  }
  const patches = DIMENSIONS.filter((axis) => given[axis]).map(patchFor);
  return restyle(layer, Object.assign({}, ...patches));
}

/**
 * Removes the properties with which a layer filled its former frame, unless the new frame has the same direction. A
 * button that filled the width of a row would fill the height of a column, or collapse there. In a frame that is not
 * flex, the properties would apply again once it becomes flex. A picture as wide as its card would leave no space to
 * the other layers of a row.
 */
function withoutFormerShare(layer: DesignNode, formerFrame: Parent, frame: DesignNode): DesignNode {
  if (!formerFrame || hasSameDirection(formerFrame, frame)) return layer;
  const grows = isFlexFrame(formerFrame) && isGrowing(withEqualShare(layer));
  const along = mainDimensionOf(frame);
  const takesAll = isFlexFrame(frame) && layer.style[along] === "100%";
  return restyle(layer, { ...(grows && { flex: null, "flex-grow": null }), ...(takesAll && { [along]: null }) });
}

function hasSameDirection(frame: DesignNode, other: DesignNode): boolean {
  return isFlexFrame(frame) && isFlexFrame(other) && flowAxisOf(frame) === flowAxisOf(other);
}

/** Whether a layer is as wide as its content, and it would be visible if a frame stretched it. */
export function isFitInWidth(layer: DesignNode, parent: Parent): boolean {
  const isFit = actualSizeModeOf(withEqualShare(layer), parent, "width") === "fit";
  return isFit && Boolean(parent) && hasVisibleWidth(layer);
}

/** Keeps a layer as wide as its content in a frame that would stretch it, such as a column or a board. */
export function keepFitWidth(layer: DesignNode, frame: DesignNode): DesignNode {
  const isStretched = actualSizeModeOf(layer, frame, "width") === "fill";
  return isStretched ? restyle(layer, applySizeMode(layer, frame, "width", "fit")) : layer;
}

/** Returns the `width` or `height` that keeps a node at its measured size, regardless of its `box-sizing`. */
export function contentSize(node: DesignNode, axis: Dimension, clientSize: number, outerSize: number): number {
  if (node.style["box-sizing"] !== "content-box") return wholePixels(outerSize);
  const [top, right, bottom, left] = paddingValues(node.style);
  return wholePixels(clientSize - (axis === "width" ? left + right : top + bottom));
}

/** Rounds a size up, but ignores measuring errors. In a box that is a fraction too narrow, the last word would wrap. */
function wholePixels(size: number): number {
  return Math.max(0, Math.ceil(size - 0.01));
}

export function textSizingOf(text: DesignNode, parent: Parent): TextSizing {
  if (sizeModeOf(text, parent, "width") === "fit") return "auto-width";
  return sizeModeOf(text, parent, "height") === "fit" ? "auto-height" : "fixed";
}

export function textSizingCss(text: DesignNode, parent: Parent, sizing: TextSizing, measured: Size): StylePatch {
  const fitToContent = (axis: Dimension) => applySizeMode(text, parent, axis, "fit");
  const keepsSpaces = /^pre(?:-wrap)?$/.test(text.style["white-space"] ?? "");
  if (sizing === "auto-width")
    return { ...fitToContent("width"), ...fitToContent("height"), "white-space": keepsSpaces ? "pre" : "nowrap" };
  const keepSize = (axis: Dimension) =>
    sizeModeOf(text, parent, axis) === "fit"
      ? applySizeMode(text, parent, axis, "fixed", wholePixels(measured[axis]))
      : {};
  return {
    ...keepSize("width"),
    ...(sizing === "auto-height" ? fitToContent("height") : keepSize("height")),
    ...wrapLinesCss(text.style),
  };
}
