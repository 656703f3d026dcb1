/* Text styles. Each consists of up to five tokens, and layers use it by referring to those. */
import { fontFamilies } from "@shared/design/fonts/catalog";
import { TEXT_STYLE_PROPS, TEXT_STYLE_TOKEN } from "@shared/design/text-styles";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import type { StylePatch } from "../style-patch";
import { inlineVarRefs, mapStyles, mapVarValues, referenceTo, resolveTokens, varNameOf } from "./references";
import { firstFreeName, styleLabel, styleSlug } from "./style-names";
import { type TokenLookup, tokenTables, tokenValues } from "./token-modes";

export interface TextStyle {
  readonly slug: string;
  readonly name: string;
  readonly values: DesignStyle;
}

const FONT_WEIGHT_NAMES = [
  "Thin",
  "Extra light",
  "Light",
  "Regular",
  "Medium",
  "Semibold",
  "Bold",
  "Extra bold",
  "Black",
];
const WEIGHT_LABELS = FONT_WEIGHT_NAMES.map((label, index) => ({ label, value: String(100 + index * 100) }));
/** The font weights that the pickers list. */
export const WEIGHT_OPTIONS = WEIGHT_LABELS.slice(2);

export function textStyleToken(slug: string, property: string): string {
  return `--text-${slug}-${property}`;
}

export function textStylesOf(tokens: string, mode = ""): TextStyle[] {
  const bySlug = new Map<string, DesignStyle>();
  for (const [name, value] of tokenValues(tokens, mode)) {
    const [, slug, property] = TEXT_STYLE_TOKEN.exec(name) ?? [];
    if (slug && property) bySlug.set(slug, { ...bySlug.get(slug), [property]: value });
  }
  return [...bySlug].map(([slug, values]) => ({ slug, name: styleLabel(slug), values }));
}

export function freeStyleSlug(tokens: string, name: string, except?: string): string {
  const taken = new Set(textStylesOf(tokens).map(({ slug }) => slug));
  return firstFreeName(styleSlug(name), (slug) => slug !== except && taken.has(slug));
}

/** Returns the slug of the text style that a layer uses. The style itself may have been deleted. */
export function textStyleOfLayer(style: DesignStyle): string | undefined {
  return TEXT_STYLE_PROPS.map((property) => followedSlug(style[property])).find(Boolean);
}

function followedSlug(value: string | undefined): string | undefined {
  return TEXT_STYLE_TOKEN.exec(varNameOf(value) ?? "")?.[1];
}

export function layerTextStyleValues(style: DesignStyle, tokens: TokenLookup): DesignStyle {
  const sized: DesignStyle = { "font-size": "16px", ...style };
  return resolvedProperties(sized, tokens, Boolean);
}

/** Returns the values of the properties for which a layer uses a text style. */
export function detachedTextStyle(style: DesignStyle, tokens: TokenLookup): DesignStyle {
  return resolvedProperties(style, tokens, followedSlug);
}

function resolvedProperties(
  style: DesignStyle,
  tokens: TokenLookup,
  includes: (value?: string) => unknown,
): DesignStyle {
  const properties = TEXT_STYLE_PROPS.filter((property) => includes(style[property]));
  return Object.fromEntries(properties.map((property) => [property, resolveTokens(style[property] ?? "", tokens)]));
}

function textStyleRefs(tokens: string, slug: string): DesignStyle {
  const values = tokenValues(tokens);
  const properties = TEXT_STYLE_PROPS.filter((property) => values.has(textStyleToken(slug, property)));
  return Object.fromEntries(properties.map((property) => [property, referenceTo(textStyleToken(slug, property))]));
}

/** Returns the patch that applies a text style to a layer. It also removes the remains of the previous text style. */
export function applyTextStylePatch(style: DesignStyle, tokens: string, slug: string): StylePatch {
  const followed = TEXT_STYLE_PROPS.filter((property) => followedSlug(style[property]));
  return { ...Object.fromEntries(followed.map((property) => [property, null])), ...textStyleRefs(tokens, slug) };
}

/**
 * Replaces references to text styles with their values, for code export. References to values that a mode changes are
 * kept: a frame can have a mode of its own, and boards in different modes can share a component.
 */
export function inlineTextStyles(trees: readonly DesignNode[], tokens: string): readonly DesignNode[] {
  const { byMode } = tokenTables(tokens);
  const isChanged = (name: string) => [...byMode].some(([mode, values]) => mode && values.has(name));
  const isFixed = (name: string) => TEXT_STYLE_TOKEN.test(name) && !isChanged(name);
  const values = new Map([...tokenValues(tokens)].filter(([name]) => isFixed(name)));
  if (values.size === 0) return trees;
  return trees.map((tree) => mapStyles(tree, (style) => mapVarValues(style, (value) => inlineVarRefs(value, values))));
}

/** Returns a short description of a text style, such as "24 · Bold · Inter". */
export function textStyleSummary(values: DesignStyle): string {
  const weight = values["font-weight"];
  const weightLabel = WEIGHT_LABELS.find(({ value }) => value === weight)?.label ?? weight;
  const [family] = fontFamilies(values["font-family"]);
  return [values["font-size"]?.replace(/px$/, ""), weightLabel, family].filter(Boolean).join(" · ");
}
