/*
 * Chooses the HTML element for an exported layer, and the declarations that override the browser's default style of
 * that element.
 */
import type { DesignNode, DesignNodeType, DesignStyle } from "@shared/design/types";
import { mapChildren } from "../../model/layer-tree";
import { containsLinks } from "../code-layer";

const HEADINGS = ["h1", "h2", "h3", "h4", "h5", "h6"];
const BLOCK_MARGIN_TAGS = new Set([
  ...[...HEADINGS, "p", "ul", "ol", "blockquote", "figure", "dl", "dd", "pre", "form"],
]);
const SIZE_PROPERTIES = [
  ...["width", "height", "min-width", "min-height", "max-width", "max-height"],
  ...["flex", "flex-basis", "aspect-ratio"],
];
const BORDER_WIDTH_OR_STYLE = /^border(?:-(?:top|right|bottom|left))?-(?:width|style)$/;

export const INLINE_TAGS: ReadonlySet<string> = new Set(["span", "a", "button", "label", "strong", "em", "small"]);

/** The elements that end an open paragraph. */
const BLOCK_TAGS = new Set([
  ...["div", "section", "header", "footer", "nav", "main", "aside", "article", "ul", "ol", "li", "form", "p"],
  ...[...HEADINGS, "blockquote", "figure", "figcaption"],
]);
const SINGLE_TAGS = new Set(["a", "button", "form"]);

export function elementTag(layer: DesignNode): string {
  if (layer.type === "image") return "img";
  if (layer.type === "vector") return "svg";
  if (layer.tag === "p" && holdsBlocks(layer)) return "div";
  return layer.tag === "a" && containsLinks(layer) ? "span" : (layer.tag ?? "div");
}

function holdsBlocks({ children = [] }: DesignNode): boolean {
  return children.some((child) => BLOCK_TAGS.has(elementTag(child)) || holdsBlocks(child));
}

/**
 * Returns the tag, or another one if an open element must not contain it. Browsers would move such an element out of
 * its parent.
 */
export function nestedTag(tag: string, openTags: readonly string[]): string {
  const isHeading = HEADINGS.includes(tag);
  if (isHeading && openTags.some((open) => HEADINGS.includes(open))) return "div";
  if (tag === "li" && openTags.at(-1) === "li") return "div";
  return SINGLE_TAGS.has(tag) && openTags.includes(tag) ? (tag === "form" ? "div" : "span") : tag;
}

/** Returns the style of an `a`, `div` or `span` that replaces another element. */
export function standInStyle(tag: string, style: DesignStyle): DesignStyle {
  if (tag === "li") return { display: "list-item", ...style };
  if (tag !== "button") return INLINE_TAGS.has(tag) ? style : { display: "block", ...style };
  // Only buttons centre their content vertically by default.
  const centred = !style.display && { "align-content": "center" };
  return { display: "inline-block", "text-align": "center", ...centred, ...style };
}

/** Sets the size of small text for Tailwind, whose reset differs from the browser's default. */
export function withSmallText(node: DesignNode): DesignNode {
  const layer = mapChildren(node, withSmallText);
  return node.tag === "small" ? { ...layer, style: { "font-size": "smaller", ...node.style } } : layer;
}

/**
 * Adds the element reset to the style of every layer and every link in a text, for code that has only inline styles.
 */
export function withElementReset<Node extends DesignNode>(node: Node): Node {
  return {
    ...node,
    style: elementReset(elementTag(node), node.style, node.type),
    ...(node.spans && {
      spans: node.spans.map((span) =>
        span.href ? { ...span, style: elementReset("a", span.style ?? {}, "text") } : span,
      ),
    }),
    ...(node.children && { children: node.children.map(withElementReset) }),
  };
}

/** Adds reset declarations before the layer's own. A declaration is left out if the style sets the same property. */
function elementReset(tag: string, style: DesignStyle, type: DesignNodeType): DesignStyle {
  const reset = Object.entries(resetDeclarations(tag, style, type));
  return { ...Object.fromEntries(reset.filter(([property]) => !(property in style))), ...style };
}

function resetDeclarations(tag: string, style: DesignStyle, type: DesignNodeType): DesignStyle {
  const properties = Object.keys(style);
  const setsProperty = (pattern: RegExp) => properties.some((property) => pattern.test(property));
  const hasSize = SIZE_PROPERTIES.some((property) => property in style);
  const isList = tag === "ul" || tag === "ol";
  return {
    ...(setsProperty(/^(?:padding|border(?!-radius))/) && hasSize && { "box-sizing": "border-box" }),
    // Sides without a width have no border on the canvas, but browsers give them one as soon as they have a style.
    ...(setsProperty(BORDER_WIDTH_OR_STYLE) && !style.border && { "border-width": "0", "border-style": "solid" }),
    ...(BLOCK_MARGIN_TAGS.has(tag) && { margin: "0" }),
    ...(HEADINGS.includes(tag) && !style.font && { "font-size": "inherit", "font-weight": "inherit" }),
    ...(isList && { padding: "0", "list-style": "none" }),
    ...(tag === "a" && { color: "inherit", "text-decoration": "inherit" }),
    ...(tag === "button" && buttonReset(style)),
    ...((type === "image" || type === "vector") && { display: "block" }),
    ...(type === "image" && { "max-width": "100%" }),
  };
}

function buttonReset({ font, background, border }: DesignStyle): DesignStyle {
  const inherited = ["font-family", "font-size", "font-weight", "line-height"].map((property) => [property, "inherit"]);
  return {
    ...(!font && Object.fromEntries(inherited)),
    "letter-spacing": "inherit",
    color: "inherit",
    ...(!background && { "background-color": "transparent" }),
    padding: "0",
    ...(!border && { "border-width": "0" }),
  };
}
