import type { DesignNode } from "@shared/design/types";
import {
  boxesInFrame,
  findLayerElement,
  gapsOf,
  innerSizeOf,
  measureElement,
  measureLayer,
  outerSizeOf,
} from "../canvas/measure";
import { findNestedInstanceKey } from "../model/components/copy-ids";
import { type Axis, type Dimension, wholePosition } from "../model/geometry";
import { findNode, findParent, setNodeStyle, updateNode } from "../model/layer-tree";
import { axisExtent, constraintOf, constraintOffsets } from "../model/layout/constraints";
import { type Alignment, FLEX_KEYWORDS } from "../model/layout/flex";
import {
  flowAxisOf,
  isAbsolute,
  isFlexFrame,
  isGridFrame,
  isLayoutFrame,
  isRowFlex,
} from "../model/layout/frame-kinds";
import { type AlignChoice, gridSelfAlign } from "../model/layout/grid";
import { paddingValues } from "../model/layout/padding";
import { aboveDrawnLayers, absolutePositionPatch, intoFlow } from "../model/layout/placement";
import {
  applySizeMode,
  contentSize,
  growFromContent,
  isFitInWidth,
  isHugging,
  keepSetSizes,
  type SizeContext,
  type SizeMode,
  shareWidth,
  sizeFromFrame,
  sizeGivenByParent,
  sizeModeOf,
} from "../model/layout/size-modes";
import { boardTree, type DesignSession } from "../model/session";
import type { StylePatch } from "../model/style-patch";
import { commitBoard } from "./commit";

const ALIGN_TARGETS: Readonly<Record<AlignChoice, readonly [Axis, Alignment]>> = {
  left: ["x", "start"],
  center: ["x", "center"],
  right: ["x", "end"],
  top: ["y", "start"],
  middle: ["y", "center"],
  bottom: ["y", "end"],
};
const SHARE_OF_FREE_SPACE = { start: 0, center: 0.5, end: 1 } as const;
/**
 * The size in pixels that a layer gets when it is set to a fixed size but is not rendered, so that it cannot be
 * measured.
 */
const UNMEASURED_SIZE = 100;
/** The properties that determine how much of a flex frame a layer takes. */
const SHARE_PROPERTIES = ["flex", "flex-grow", "align-self"];

/**
 * Aligns a layer in its parent. For a layer in the flow of a flex frame, this aligns the frame's content, so the
 * layer's siblings move too.
 */
export function alignLayer(session: DesignSession, boardId: string, layerId: string, choice: AlignChoice): void {
  const { node, parent } = findLayerWithParents(boardTree(session, boardId), layerId);
  if (!node || !parent) return;
  const [axis, alignment] = ALIGN_TARGETS[choice];
  const restyle = ({ id }: DesignNode, patch: StylePatch) =>
    commitBoard(session, boardId, (tree) => setNodeStyle(tree, id, patch), `align:${id}`);

  const measured = isAbsolute(node) && measureLayer(boardId, layerId);
  if (measured) {
    const { size, parentSize } = axisExtent(measured, axis);
    const position = wholePosition((parentSize - size) * SHARE_OF_FREE_SPACE[alignment], size, parentSize);
    restyle(
      node,
      constraintOffsets(node.style, axis, constraintOf(node.style, axis), position, size, parentSize, true),
    );
  } else if (isGridFrame(parent)) {
    restyle(node, gridSelfAlign(choice));
  } else if (isFlexFrame(parent)) {
    restyle(parent, { [flowAxisOf(parent) === axis ? "justify-content" : "align-items"]: FLEX_KEYWORDS[alignment] });
  }
}

/** Makes a layer absolute at its current position, or puts it back into its parent's flow. */
export function setAbsolutePosition(session: DesignSession, boardId: string, layerId: string, isOn: boolean): void {
  const element = findLayerElement(boardId, layerId);
  // Measure relative to the parent, which this change turns into the layer's positioning parent.
  const measured = (element?.parentElement && measureElement(element, element.parentElement)) ?? undefined;
  function updatePosition(tree: DesignNode): DesignNode {
    const { node, parent } = findLayerWithParents(tree, layerId);
    if (!node || !parent) return tree;
    if (!isOn) {
      const siblings = parent.children?.filter((child) => child !== node);
      const joined = aboveDrawnLayers(intoFlow(node, parent, measured), { ...parent, children: siblings });
      return keepSetSizes(
        updateNode(tree, layerId, () => joined),
        [layerId],
      );
    }
    const { x = 0, y = 0, width = 0, parentWidth = 0 } = measured ?? {};
    const at = { x: wholePosition(x, width, parentWidth), y: Math.round(y) };
    const patch = absolutePositionPatch(tree, layerId, at);
    const size = measured ? sizeGivenByParent(node, parent, measured) : {};
    const inParent = patch.parent ? setNodeStyle(tree, patch.parent.id, patch.parent.patch) : tree;
    return setNodeStyle(inParent, layerId, { ...patch.node, ...size });
  }
  commitBoard(session, boardId, updatePosition, `abs:${layerId}`);
}

/**
 * Sets how a layer gets its width or height. If the parent hugs its content, "Fill" also fixes the parent at its
 * current size.
 */
export function setSizeMode(
  session: DesignSession,
  boardId: string,
  layerId: string,
  axis: Dimension,
  mode: SizeMode,
): void {
  function updateSize(tree: DesignNode): DesignNode {
    const { node, parent } = findLayerWithParents(tree, layerId);
    if (!node) return tree;
    const size = currentSizeOf(boardId, node, axis) ?? UNMEASURED_SIZE;
    const patch = applySizeMode(node, parent, axis, mode, size);
    // An instance can store a layer's size, but not its share of a flex frame. With only the size stored, "Fill" would
    // shrink the layer. Leave the size unchanged, so that the commit has no effect and shows a hint.
    const isShareChanged = SHARE_PROPERTIES.some(
      (name) => name in patch && (patch[name] ?? undefined) !== node.style[name],
    );
    const isInInstance = Boolean(findNestedInstanceKey(tree, layerId));
    if (isShareChanged && isInInstance) {
      return setNodeStyle(tree, layerId, { ...patch, [axis]: node.style[axis] ?? null });
    }
    const sized = setNodeStyle(tree, layerId, patch);
    if (mode === "fit" && !isInInstance) {
      return updateNode(sized, layerId, (frame) => growFromContent(frame, axis));
    }
    if (mode !== "fill") return sized;

    const wasFit = axis === "width" && !isInInstance && sizeModeOf(node, parent, axis) === "fit";
    const filled = wasFit ? updateNode(sized, layerId, shareWidth) : sized;
    const grandparent = parent && findParent(tree, parent.id)?.parent;
    if (!grandparent || !isHugging(node, parent, grandparent, axis)) return filled;
    const parentSize = currentSizeOf(boardId, parent, axis);
    if (parentSize === undefined) return filled;
    return setNodeStyle(filled, parent.id, applySizeMode(parent, grandparent, axis, "fixed", parentSize));
  }
  commitBoard(session, boardId, updateSize, `${axis}:${layerId}`);
}

/** Returns the size context of a layer. Its `givenSize` is empty if the layer is not rendered. */
export function sizeContextOf(boardId: string, tree: DesignNode | undefined, layerId: string): SizeContext {
  const { node, parent } = findLayerWithParents(tree, layerId);
  const measured = measureLayer(boardId, layerId);
  const root = findLayerElement(boardId, tree?.id ?? "");
  return {
    frame: parent,
    isOnBoard: parent === tree,
    box: node && root ? boxesInFrame(boardId, [node], root).get(layerId) : undefined,
    givenSize: node && parent && measured ? sizeFromFrame(node, parent, measured) : {},
    isFit: Boolean(node && isFitInWidth(node, parent)),
  };
}

/**
 * Returns the width that is available to each of `addedCount` new layers in a frame without a layout, or in a row. In a
 * row whose layers grow, this is an equal share. In any other row, it is the free space. The result is undefined if the
 * free space is less than an equal share, if such a row wraps, and for columns and grids.
 */
export function shareOfWidth(boardId: string, frame: DesignNode, addedCount: number): number | undefined {
  const element = findLayerElement(boardId, frame.id);
  if (!element || (isLayoutFrame(frame) && !isRowFlex(frame))) return undefined;
  const [, right, , left] = paddingValues(frame.style);
  const width = innerSizeOf(element).width - left - right;
  if (!isLayoutFrame(frame)) return width;

  const layers = frame.children?.filter((child) => !isAbsolute(child) && !child.hidden) ?? [];
  const share = width / (layers.length + addedCount);
  // Layers with a width of 100% do not count: they would leave no space to a new layer that grows from 0.
  const isGrowing = (layer: DesignNode) => layer.style.width !== "100%" && sizeModeOf(layer, frame, "width") === "fill";
  if (layers.some(isGrowing)) return share;
  const widths = layers.map(({ id }) => measureLayer(boardId, id)?.width ?? 0);
  const gaps = gapsOf(element).x * (layers.length + addedCount - 1);
  const free = (width - gaps - widths.reduce((sum, each) => sum + each, 0)) / addedCount;
  return free < share || frame.style["flex-wrap"]?.startsWith("wrap") ? undefined : free;
}

function currentSizeOf(boardId: string, node: DesignNode, axis: Dimension): number | undefined {
  const element = findLayerElement(boardId, node.id);
  return element ? contentSize(node, axis, innerSizeOf(element)[axis], outerSizeOf(element)[axis]) : undefined;
}

function findLayerWithParents(tree: DesignNode | undefined, id: string) {
  return { node: tree && findNode(tree, id), parent: tree && findParent(tree, id)?.parent };
}
