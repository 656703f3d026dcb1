import type { DesignNode, DesignStyle } from "@shared/design/types";
import { pxText } from "../css-values";
import { shiftOffsets } from "../duplicate";
import {
  AXES,
  type Axis,
  type Box,
  boundsOfBoxes,
  DIMENSION_OF,
  endOf,
  middleOf,
  type Point,
  type Size,
} from "../geometry";
import { findParent } from "../layer-tree";
import { type StylePatch, setStyleEntries } from "../style-patch";
import {
  centeringMargin,
  constrainedBox,
  constraintOf,
  constraintOffsets,
  hasConstraints,
  sizeBetweenPins,
} from "./constraints";
import { isAbsolute } from "./frame-kinds";
import { isFitInWidth, keepFitWidth, sizeGivenByPins } from "./size-modes";

export interface AbsolutePositionPatch {
  readonly node: StylePatch;
  /** A patch for the layer's parent. Apply it before the layer's own patch. */
  readonly parent: { readonly id: string; readonly patch: StylePatch } | null;
}

/** Gives a layer an absolute position at a point in its parent. */
export function absolutePositionPatch(tree: DesignNode, id: string, at: Point): AbsolutePositionPatch {
  const parent = findParent(tree, id)?.parent;
  return {
    node: { position: "absolute", left: pxText(at.x), top: pxText(at.y), right: null, bottom: null },
    parent:
      parent && parent !== tree && !isPositioned(parent) ? { id: parent.id, patch: { position: "relative" } } : null,
  };
}

/** Puts a layer into the flow of its frame, where it keeps its size. `size` is its measured size. */
export function intoFlow(node: DesignNode, frame: DesignNode, size?: Size): DesignNode {
  const ownSize = size && isAbsolute(node) ? sizeGivenByPins(node, size) : {};
  const placed = { ...node, style: setStyleEntries(node.style, { ...flowPositionPatch(node), ...ownSize }) };
  return isAbsolute(node) && isFitInWidth(node, frame) ? keepFitWidth(placed, frame) : placed;
}

/**
 * Keeps a layer visible that joins the flow of a frame with drawn layers. Browsers paint positioned layers above the
 * others, whatever their order, so the new layer must be positioned too.
 */
export function aboveDrawnLayers(layer: DesignNode, { children = [] }: DesignNode): DesignNode {
  if (layer.style.position || !children.some(isAbsolute)) return layer;
  return { ...layer, style: { ...layer.style, position: "relative" } };
}

/**
 * Moves new layers in the flow of a board above the drawn layers that would hide them, such as a copied title above a
 * card. Does nothing if the flow already contains frames, because a drawn layer is then often a floating bar that
 * belongs on top. If drawn layers are added too, moves only texts, because the drawn ones may belong on top of a
 * picture.
 */
export function raiseAboveDrawnLayers(tree: DesignNode, newIds: readonly string[]): DesignNode {
  const { children = [] } = tree;
  const isNew = ({ id }: DesignNode) => newIds.includes(id);
  const formerFlow = children.filter((child) => !isNew(child) && !isAbsolute(child));
  const addsDrawn = children.some((child) => isNew(child) && isAbsolute(child));
  // Layers that are pasted together into an empty flow keep their order.
  if (formerFlow.some(({ type }) => type === "frame") || (addsDrawn && formerFlow.length === 0)) return tree;
  const ordered: DesignNode[] = [];
  let raised: DesignNode[] = [];
  for (const child of children) {
    const isRaised = isNew(child) && !isAbsolute(child) && (child.type === "text" || !addsDrawn);
    // If drawn layers are added too, texts stay below the masks: dragging them all together makes the texts absolute,
    // and masks clip the absolute layers above them.
    const isPassed = isAbsolute(child) && !(child.mask && addsDrawn);
    if (isRaised) raised.push(aboveDrawnLayers(child, tree));
    else if (isPassed) ordered.push(child);
    else {
      ordered.push(...raised, child);
      raised = [];
    }
  }
  return { ...tree, children: [...ordered, ...raised] };
}

/**
 * Keeps a layer visible that was moved above a drawn one, such as a title above a background. The order alone has no
 * effect, because browsers paint positioned layers above the others.
 */
export function aboveDrawnLayer(layer: DesignNode, lower: DesignNode): DesignNode {
  if (!isAbsolute(lower) || isPositioned(layer) || holdsAbsoluteLayers(layer)) return layer;
  return { ...layer, style: { ...layer.style, position: "relative" } };
}

/**
 * Moves drawn layers together into a frame if none of them would be in the `visible` area there, for example because
 * they come from a larger board. Both boxes are in the coordinates of the layers' offsets, and `parentSize` is the size
 * that their constraints refer to.
 */
export function intoView(
  layers: readonly DesignNode[],
  visible: Box,
  frame: Box,
  parentSize: Size,
): readonly DesignNode[] {
  const boxes = layers.flatMap(({ style }) => {
    // A size that is not in pixels counts as that of the area: the layer's content may reach into the area.
    const box = style.position === "absolute" ? constrainedBox(style, parentSize, visible) : null;
    return box ? [box] : [];
  });
  const bounds = boundsOfBoxes(boxes);
  if (!bounds || boxes.length < layers.length) return layers;
  const travelOn = (axis: Axis) => {
    const isOutside = bounds[axis] >= endOf(visible, axis) || endOf(bounds, axis) < visible[axis];
    const centred = middleOf(frame, axis) - bounds[DIMENSION_OF[axis]] / 2;
    return isOutside ? Math.round(Math.max(frame[axis], centred) - bounds[axis]) : 0;
  };
  const by = { x: travelOn("x"), y: travelOn("y") };
  if (by.x === 0 && by.y === 0) return layers;
  return layers.map((layer, index) => {
    const box = boxes[index];
    if (!box || !hasConstraints(layer.style))
      return { ...layer, style: { ...layer.style, ...shiftOffsets(layer, by) } };
    const move = (style: DesignStyle, axis: Axis) => {
      const [size, parentLength] = [box[DIMENSION_OF[axis]], parentSize[DIMENSION_OF[axis]]];
      const position = box[axis] + by[axis];
      return setStyleEntries(
        style,
        constraintOffsets(style, axis, constraintOf(style, axis), position, size, parentLength, true),
      );
    };
    return { ...layer, style: AXES.filter((axis) => by[axis] !== 0).reduce(move, layer.style) };
  });
}

/**
 * If a frame is too small for the distances that a layer keeps to two opposite sides, makes the layer fill the frame.
 * Otherwise the layer would have no width or height, for example on the board of a phone.
 */
export function withRoomBetweenPins(layer: DesignNode, parentSize: Size): DesignNode {
  if (!isAbsolute(layer)) return layer;
  const stretch = (style: DesignStyle, axis: Axis) => {
    const length = parentSize[DIMENSION_OF[axis]];
    const hasRoom = (sizeBetweenPins(style, axis, length) ?? 1) > 0;
    return hasRoom ? style : setStyleEntries(style, constraintOffsets(style, axis, "both", 0, length, length));
  };
  return { ...layer, style: AXES.reduce(stretch, layer.style) };
}

function flowPositionPatch(node: DesignNode): StylePatch {
  return {
    // Without a `position`, the frame's absolute descendants would move to the corner of an outer frame.
    position: isPositioned(node) && holdsAbsoluteLayers(node) ? "relative" : null,
    left: null,
    top: null,
    right: null,
    bottom: null,
    ...(node.style.translate?.includes("-50%") ? { translate: null, ...centeringMargin(node.style, false) } : {}),
  };
}

function isPositioned({ style }: DesignNode): boolean {
  return /^(absolute|relative|fixed|sticky)$/.test(style.position ?? "");
}

/** Whether the frame has absolute descendants whose offsets depend on the frame's `position`. */
export function holdsAbsoluteLayers({ children = [] }: DesignNode): boolean {
  return children.some((child) => isAbsolute(child) || (!isPositioned(child) && holdsAbsoluteLayers(child)));
}
