import type { DesignNode } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { isSetLength, pxText } from "../../model/css-values";
import { DIMENSIONS, type Point, type Size } from "../../model/geometry";
import { applyConstraints, hasConstraints } from "../../model/layout/constraints";
import { isAbsolute, isLayoutFrame } from "../../model/layout/frame-kinds";
import { sizeModeOf } from "../../model/layout/size-modes";
import type { StylePatch } from "../../model/style-patch";
import { constrainedFrame } from "./constrained-frame";

/**
 * Measures a layer. Returns a function that converts a distance in the layer's parent to the CSS that moves the layer
 * by it.
 */
export function createLayerMover(node: DesignNode, parent: DesignNode, element: Element): (delta: Point) => StylePatch {
  const { box, parentSize } = constrainedFrame(node, element);
  const outOfFlow = isAbsolute(node) ? {} : { position: "absolute", ...sizeGivenByParent(node, parent, box) };
  return (delta) => {
    const at = { x: roundTo(box.x + delta.x, 0), y: roundTo(box.y + delta.y, 0) };
    if (isAbsolute(node) && hasConstraints(node.style)) {
      return applyConstraints(node.style, { ...box, ...at }, parentSize, true);
    }
    return { ...outOfFlow, left: pxText(at.x), top: pxText(at.y) };
  };
}

/**
 * Returns the patch that keeps the measured size of a layer that its parent stretched. Otherwise the layer would get
 * another size when it leaves the flow, and a frame would collapse.
 */
export function sizeGivenByParent(node: DesignNode, parent: DesignNode, size: Size): StylePatch {
  const stretched = DIMENSIONS.filter((axis) => {
    if (isLayoutFrame(parent)) {
      return sizeModeOf(node, parent, axis) === "fill" && (axis === "width" || node.type !== "text");
    }
    return axis === "width" && node.type === "frame" && !isSetLength(node.style.width);
  });
  return Object.fromEntries(stretched.map((axis) => [axis, pxText(size[axis])]));
}
