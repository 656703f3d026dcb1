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

/**
 * Whether new layers join the flow of the frame. On an artboard that has only drawn layers, they stay where the user puts
 * them: the start of the flow is often covered, and a single layer in the flow cannot be dragged away from there.
 */
export function takesIntoFlow(frame: DesignNode, tree: DesignNode): boolean {
  const isDrawnArtboard = frame.id === tree.id && frame.children?.length && frame.children.every(isAbsolute);
  return isLayoutFrame(frame) && !isDrawnArtboard;
}

/**
 * Whether a layer that is added with a click joins the flow of the frame. On an artboard with drawn layers, it stays at the
 * point of the click: its place in the flow could be behind a drawn layer.
 */
export function takesClickIntoFlow(frame: DesignNode, tree: DesignNode): boolean {
  return isLayoutFrame(frame) && !(frame.id === tree.id && frame.children?.some(isAbsolute));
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
