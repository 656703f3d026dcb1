import type { DesignNode } from "@shared/design/types";
import { pxText } from "../../model/css-values";
import { type Point, wholePosition } from "../../model/geometry";
import { applyConstraints, hasConstraints } from "../../model/layout/constraints";
import { isAbsolute, isLayoutFrame } from "../../model/layout/frame-kinds";
import { sizeGivenByParent } from "../../model/layout/size-modes";
import type { StylePatch } from "../../model/style-patch";
import { constrainedFrame } from "./constrained-frame";

/**
 * Measures a layer. Returns a function that converts a distance in the layer's parent to the CSS that moves the layer
 * by it.
 */
export function createLayerMover(node: DesignNode, parent: DesignNode, element: Element): (delta: Point) => StylePatch {
  const { box, parentSize } = constrainedFrame(node, element);
  // Keep the width of a text that is centred or right-aligned. In a narrower box, its words would jump to the left.
  const hasPlacedWords =
    node.type === "text" && !isLayoutFrame(parent) && /center|right|end/.test(getComputedStyle(element).textAlign);
  const width = hasPlacedWords ? { width: pxText(Math.ceil(box.width)) } : {};
  const outOfFlow = isAbsolute(node) ? {} : { position: "absolute", ...sizeGivenByParent(node, parent, box), ...width };
  return (delta) => {
    const at = {
      x: wholePosition(box.x + delta.x, box.width, parentSize.width),
      y: wholePosition(box.y + delta.y, box.height, parentSize.height),
    };
    if (isAbsolute(node) && hasConstraints(node.style)) {
      return applyConstraints(node.style, { ...box, ...at }, parentSize, true);
    }
    // Remove the opposite offsets. Together with `margin: auto`, they would centre the layer.
    return { ...outOfFlow, left: pxText(at.x), top: pxText(at.y), right: null, bottom: null };
  };
}
