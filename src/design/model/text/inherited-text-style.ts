import { BOARD_DEFAULTS } from "@shared/design/element-reset";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { filterStyle } from "../components/instance-styles";

const { background: _, ...BOARD_TEXT_STYLE } = BOARD_DEFAULTS;
const DEFAULTS: DesignStyle = {
  ...BOARD_TEXT_STYLE,
  ...{ "font-weight": "normal", "font-style": "normal", "text-transform": "none" },
};

/** Returns the font, colour and alignment that texts inherit from `frames`, the path from the root to their frame. */
export function inheritedTextStyle(frames: readonly DesignNode[]): DesignStyle {
  const merged: DesignStyle = Object.assign({}, DEFAULTS, ...frames.map(({ style }) => style));
  return filterStyle(merged, (property) => property in DEFAULTS);
}

/**
 * Makes the texts and icons of a copied layer look as before, where the frames around the copy have another text style.
 * Instances are not changed, because the style would become an override, nor are main components, because their
 * instances elsewhere would follow.
 */
export function keepTextStyle(copy: DesignNode, former: DesignStyle, current: DesignStyle): DesignNode {
  if (copy.instanceOf || copy.component) return copy;
  const kept = filterStyle(former, (property) => former[property] !== current[property] && isInherited(copy, property));
  return { ...copy, style: { ...kept, ...copy.style } };
}

/** Whether a text or an icon, the layer itself or one inside it, inherits the property from outside the layer. */
function isInherited({ type, style, paths = [], children = [] }: DesignNode, property: string): boolean {
  if (property in style) return false;
  if (type === "text") return true;
  if (property === "color" && paths.some(({ fill, stroke }) => /currentcolor/i.test(`${fill} ${stroke}`))) return true;
  return children.some((child) => isInherited(child, property));
}
