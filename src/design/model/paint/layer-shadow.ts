import type { DesignNode } from "@shared/design/types";
import type { StylePatch } from "../style-patch";
import { fillsOf } from "./fills";
import { dropShadowOf, firstShadowOf, type Shadow, withDropShadow, withFirstShadow } from "./shadows";

type StyledLayer = Pick<DesignNode, "type" | "style">;

/** Returns the layer's first shadow that the controls can display. */
export function layerShadowOf({ style }: StyledLayer): Shadow | undefined {
  return dropShadowOf(style.filter) ?? firstShadowOf(style["box-shadow"]);
}

/** Returns the patch that sets or removes the shadow that `layerShadowOf` returns. */
export function layerShadowPatch(layer: StyledLayer, shadow: Shadow | null): StylePatch {
  const { filter, "box-shadow": boxShadow } = layer.style;
  const isOutlined = shadowFollowsOutline(layer);
  return {
    ...(!dropShadowOf(filter) && { "box-shadow": withFirstShadow(boxShadow, isOutlined ? null : shadow) }),
    ...(isOutlined && { filter: withDropShadow(filter, shadow) }),
  };
}

/**
 * Whether the layer's shadow is a drop-shadow(), which follows its outline. A `box-shadow` has the shape of the box,
 * not of words or of a circle that was drawn as a vector.
 */
export function shadowFollowsOutline({ type, style }: StyledLayer): boolean {
  const clip = style["background-clip"] ?? style["-webkit-background-clip"];
  const isOnlyWords = type === "text" && (clip === "text" || fillsOf(style).length === 0);
  return type === "vector" || isOnlyWords || Boolean(dropShadowOf(style.filter));
}
