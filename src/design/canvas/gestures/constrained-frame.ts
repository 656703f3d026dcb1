import type { DesignNode } from "@shared/design/types";
import type { Box, Size } from "../../model/geometry";
import { centeredByTranslate } from "../../model/layout/constraints";
import { measureElement } from "../measure";

/** Returns a layer's box as the constraint functions expect it, and the inner size of its positioning parent. */
export function constrainedFrame({ style }: DesignNode, element: Element): { box: Box; parentSize: Size } {
  const { x, y, width, height, parentWidth, parentHeight } = measureElement(element);
  return {
    box: {
      x: centeredByTranslate(style, "x") ? x - width / 2 : x,
      y: centeredByTranslate(style, "y") ? y - height / 2 : y,
      width,
      height,
    },
    parentSize: { width: parentWidth, height: parentHeight },
  };
}
