import { BOARD_DEFAULTS } from "@shared/design/element-reset";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { filterStyle } from "../components/instance-styles";
import { mapChildren } from "../layer-tree";
import { readColor } from "../paint/colors";
import { type FillLayer, fillsOf } from "../paint/fills";
import { mapVarValues, resolveTokens } from "../tokens/references";
import type { TokenLookup } from "../tokens/token-modes";

const FONT_PROPERTIES: readonly string[] = [
  ...["font-family", "font-size", "font-weight", "font-style"],
  ...["line-height", "letter-spacing", "text-transform"],
];
/**
 * Kept only inside frames with a fill of their own. A white title from a dark section would be invisible on a white
 * board.
 */
const PROPERTIES_ON_FILL: readonly string[] = ["color", "text-align"];
/** Matches a length that depends on the font size of the frame that declares it. */
const RELATIVE_LENGTH = /[\d.](?:em|ex|ch|%)/;
/** Behind a fill with a lower opacity, such as that of a glass card, the board determines which colours are readable. */
const MIN_FILL_OPACITY = 0.5;

/** Returns what texts inherit from frames. `frames` is the path from the root to the innermost one. */
export function inheritedTypography(frames: readonly DesignNode[]): DesignStyle {
  const defaults = filterStyle(BOARD_DEFAULTS, (property) => PROPERTIES_ON_FILL.includes(property));
  const merged: DesignStyle = Object.assign(defaults, ...frames.map(({ style }) => style));
  return filterStyle(merged, (property) => [...FONT_PROPERTIES, ...PROPERTIES_ON_FILL].includes(property));
}

/**
 * Gives a copied layer the typography that its texts inherited from the frames around the original, where the frames
 * around the copy have another. Instances are not changed, because the typography would become an override, nor are main
 * components, because their instances elsewhere would follow. `tokens` are those of the copy's board.
 */
export function keepTypography(
  copy: DesignNode,
  former: DesignStyle,
  current: DesignStyle,
  tokens: TokenLookup,
): DesignNode {
  if (copy.instanceOf || copy.component) return copy;
  const changed = filterStyle(former, (property) => former[property] !== current[property]);
  const font = filterStyle(
    changed,
    (property) => FONT_PROPERTIES.includes(property) && !RELATIVE_LENGTH.test(changed[property] ?? ""),
  );
  const onFill = filterStyle(changed, (property) => PROPERTIES_ON_FILL.includes(property));
  return withInherited(keepOnFills(copy, onFill, tokens), font);
}

/**
 * Gives a layer the text colour that it inherits from the frames around it, where it has a fill. Without this, a dark card
 * from a dark board would have black text on a white one. `tokens` are those of the layer's board.
 */
export function ownTextColor(layer: DesignNode, frames: readonly DesignNode[], tokens: TokenLookup): DesignNode {
  const color = filterStyle(inheritedTypography(frames), (property) => property === "color");
  return keepOnFills(layer, color, tokens);
}

/** Applies the style to the outermost frames with a fill: the layer itself, or else those inside it. */
function keepOnFills(layer: DesignNode, style: DesignStyle, tokens: TokenLookup): DesignNode {
  if (layer.type !== "frame" || layer.instanceOf || layer.component) return layer;
  const resolved = mapVarValues(layer.style, (value) => resolveTokens(value, tokens));
  if (fillsOf(resolved).some((fill) => opacityOf(fill) >= MIN_FILL_OPACITY)) return withInherited(layer, style);
  const inherited = filterStyle(style, (property) => !(property in layer.style));
  return mapChildren(layer, (child) => keepOnFills(child, inherited, tokens));
}

function opacityOf(fill: FillLayer): number {
  if (fill.hidden) return 0;
  if (fill.kind === "solid") return readColor(fill.color)?.[3] ?? 1;
  if (fill.kind === "gradient") return Math.max(...fill.stops.map(({ color }) => readColor(color)?.[3] ?? 1));
  return 1;
}

/** Adds the properties that a text or an icon, the layer itself or one inside it, inherits from outside the layer. */
function withInherited(layer: DesignNode, style: DesignStyle): DesignNode {
  const used = filterStyle(style, (property) => isInherited(layer, property));
  return Object.keys(used).length > 0 ? { ...layer, style: { ...used, ...layer.style } } : layer;
}

function isInherited({ type, style, paths = [], children = [] }: DesignNode, property: string): boolean {
  if (property in style) return false;
  if (type === "text") return true;
  if (property === "color" && paths.some(({ fill, stroke }) => /currentcolor/i.test(`${fill} ${stroke}`))) return true;
  return children.some((child) => isInherited(child, property));
}
