/* The text style and custom properties that exported layers would inherit from their ancestors. */
import { BOARD_DEFAULTS } from "@shared/design/element-reset";
import { safeTokens } from "@shared/design/tokens/scoped-token-css";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { mapChildren, nodesOnPath } from "../model/layer-tree";
import { backgroundOf } from "../model/paint/backgrounds";
import { readColor } from "../model/paint/colors";
import { tokenTables } from "../model/tokens/token-modes";
import { modeDeclarations } from "./mode-tokens";
import { isTextColor } from "./native/native-style";
import { filterUsedTokens } from "./used-tokens";

const INHERITED_TEXT_PROPERTIES = new Set([
  ...["color", "font-family", "font-size", "font-weight", "font-style", "font-variant", "font-stretch"],
  ...["font-feature-settings", "font-variation-settings", "line-height", "letter-spacing", "word-spacing"],
  ...["text-align", "text-transform", "text-indent", "text-shadow", "white-space", "word-break", "overflow-wrap"],
  ...["hyphens", "direction", "visibility", "-webkit-font-smoothing"],
]);
/** The properties that the `font` shorthand sets, and therefore overrides. */
const FONT_PROPERTIES = ["font", "font-family", "font-size", "font-weight", "font-style", "line-height"];

/** The text style that a board's root layer inherits from the board. */
export const EXPORT_TEXT_DEFAULTS: DesignStyle = Object.fromEntries(
  Object.entries(BOARD_DEFAULTS).filter(([property]) => property !== "background"),
);

/** Returns the style that a layer inherits from its ancestors, for exporting the layer without them. */
export function inheritedTextStyle(tree: DesignNode, id: string, tokensCss = ""): DesignStyle {
  const inherited = new Map(Object.entries(EXPORT_TEXT_DEFAULTS));
  for (const { style, mode } of nodesOnPath(tree, id).slice(0, -1)) {
    for (const [name, value] of modeDeclarations(tokensCss, mode)) inherited.set(name, value);
    if (style.font) {
      for (const property of FONT_PROPERTIES) inherited.delete(property);
      inherited.set("font", style.font);
    }
    for (const [property, value] of Object.entries(style)) {
      if (isInherited(property)) inherited.set(property, value);
    }
  }
  return Object.fromEntries(inherited);
}

export function isInherited(property: string): boolean {
  return INHERITED_TEXT_PROPERTIES.has(property) || property.startsWith("--");
}

interface InheritanceOptions {
  readonly tokens: string;
  /**
   * Whether the format is native. Native code sets text styles only on texts, so only custom properties are added to
   * the root.
   */
  readonly isNative: boolean;
}

/**
 * Adds the parts of the inherited style that the root layer needs to its own style. Default values are written too,
 * because the page around the code can have others: many projects start with centred text, or with light text on
 * computers in dark mode.
 */
export function applyInheritedStyle(root: DesignNode, inherited: DesignStyle, options: InheritanceOptions): DesignNode {
  const takesText = !options.isNative && root.type !== "image" && root.type !== "vector";
  const customProperties = Object.entries(inherited).filter(([name]) => name.startsWith("--"));
  const known = new Map([...customProperties, ...safeTokens(tokenTables(options.tokens).defaults)]);
  const used = customProperties.length > 0 ? filterUsedTokens(known, [root]) : known;
  const hasDefaultColor = inherited.color === EXPORT_TEXT_DEFAULTS.color;
  const isNeeded = ([property]: [string, string]) => {
    if (Object.hasOwn(root.style, property)) return false;
    if (property.startsWith("--")) return used.has(property);
    const isInShorthand = root.style.font && (property.startsWith("font") || property === "line-height");
    return takesText && !isInShorthand && !(property === "color" && hasDefaultColor);
  };
  const { font, ...others } = Object.fromEntries(Object.entries(inherited).filter(isNeeded));
  const layer = takesText && hasDefaultColor ? withDefaultColor(root) : root;
  return { ...layer, style: { ...(font && { font }), ...layer.style, ...others } };
}

/**
 * Writes the default black for texts on a background of the design. Other texts are shown on the page's background, on
 * which black could be invisible. So are those on a faint tint, through which the page can be seen.
 */
function withDefaultColor(layer: DesignNode): DesignNode {
  const { style } = layer;
  if (style.color) return layer;
  const { color, layers } = backgroundOf(style);
  const opacity = color ? (readColor(color)?.[3] ?? 1) : 0;
  if (layers.length === 0 && opacity < 0.5) return mapChildren(layer, withDefaultColor);
  return showsInheritedColor(layer)
    ? { ...layer, style: { ...style, color: EXPORT_TEXT_DEFAULTS.color ?? "" } }
    : layer;
}

/**
 * Whether a text or icon takes its colour from outside the layer. For other layers, a default colour would only make
 * instances differ from their component, and some formats then write them out instead of calling it.
 */
function showsInheritedColor({ type, style, paths = [], children = [] }: DesignNode): boolean {
  if (style.color) return false;
  const isPainted = paths.some(({ fill, stroke }) => isTextColor(fill) || isTextColor(stroke));
  return type === "text" || isPainted || children.some(showsInheritedColor);
}
