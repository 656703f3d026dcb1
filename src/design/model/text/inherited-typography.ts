import type { DesignNode, DesignStyle } from "@shared/design/types";
import { filterStyle } from "../components/instance-styles";
import { fillsOf } from "../paint/fills";

const FONT_PROPERTIES: readonly string[] = [
  ...["font-family", "font-size", "font-weight", "font-style"],
  ...["line-height", "letter-spacing", "text-transform"],
];
/**
 * Kept only for a layer with a fill of its own. A white title from a dark section would be invisible on a white board.
 */
const PROPERTIES_ON_FILL: readonly string[] = ["color", "text-align"];
/** Matches a length that depends on the font size of the frame that declares it. */
const RELATIVE_LENGTH = /[\d.](?:em|ex|ch|%)/;

/** Returns what texts inherit from frames. `frames` is the path from the root to the innermost one. */
export function inheritedTypography(frames: readonly DesignNode[]): DesignStyle {
  const merged: DesignStyle = Object.assign({}, ...frames.map(({ style }) => style));
  return filterStyle(merged, (property) => [...FONT_PROPERTIES, ...PROPERTIES_ON_FILL].includes(property));
}

/**
 * Gives a copied layer the typography that its texts inherited from the frames around the original, where the frames
 * around the copy have another. Instances are not changed, because the typography would become an override, nor are main
 * components, because their instances elsewhere would follow.
 */
export function keepTypography(copy: DesignNode, former: DesignStyle, current: DesignStyle): DesignNode {
  if (copy.instanceOf || copy.component) return copy;
  const hasFill = copy.type === "frame" && fillsOf(copy.style).length > 0;
  const kept = filterStyle(
    former,
    (property) =>
      former[property] !== current[property] &&
      !RELATIVE_LENGTH.test(former[property] ?? "") &&
      (hasFill || FONT_PROPERTIES.includes(property)) &&
      inheritsInText(copy, property),
  );
  return Object.keys(kept).length > 0 ? { ...copy, style: { ...kept, ...copy.style } } : copy;
}

/** Whether a text, the layer itself or one inside it, inherits the property from outside the layer. */
function inheritsInText({ type, style, children = [] }: DesignNode, property: string): boolean {
  return !(property in style) && (type === "text" || children.some((child) => inheritsInText(child, property)));
}
