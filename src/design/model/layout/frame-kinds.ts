import type { DesignNode, DesignStyle } from "@shared/design/types";
import type { Axis } from "../geometry";

type Styled = Pick<DesignNode, "style">;

export function isAbsolute({ style }: Styled): boolean {
  return style.position === "absolute" || style.position === "fixed";
}

export function isFlexFrame({ style }: Styled): boolean {
  return style.display?.includes("flex") ?? false;
}

export function isGridFrame({ style }: Styled): boolean {
  return style.display?.includes("grid") ?? false;
}

export function isLayoutFrame(frame: Styled): boolean {
  return isFlexFrame(frame) || isGridFrame(frame);
}

export function isRowFlex(frame: Styled): boolean {
  return isFlexFrame(frame) && isRowDirection(frame.style);
}

export function isRowDirection(style: DesignStyle): boolean {
  return !style["flex-direction"]?.startsWith("column");
}

/** Returns the axis along which a frame's children follow each other. */
export function flowAxisOf(frame: Styled): Axis {
  return isRowFlex(frame) ? "x" : "y";
}
