/*
 * Chooses the HTML element for an exported layer, and the declarations that override the browser's default style of
 * that element.
 */
import { HEADINGS } from "@shared/design/html/nested-elements";
import type { DesignNode, DesignNodeType, DesignStyle } from "@shared/design/types";
import { mapChildren } from "../../model/layer-tree";
import { containsLinks } from "../code-layer";

const BLOCK_MARGIN_TAGS = new Set([
  ...[...HEADINGS, "p", "ul", "ol", "blockquote", "figure", "dl", "dd", "pre", "form"],
]);
const SIZE_PROPERTIES = [
  ...["width", "height", "min-width", "min-height", "max-width", "max-height"],
  ...["flex", "flex-basis", "aspect-ratio"],
];
const BORDER_WIDTH_OR_STYLE = /^border(?:-(?:top|right|bottom|left))?-(?:width|style)$/;

/** The elements that end an open paragraph. */
const BLOCK_TAGS = new Set([
  ...["div", "section", "header", "footer", "nav", "main", "aside", "article", "ul", "ol", "li", "form", "p"],
  ...[...HEADINGS, "blockquote", "figure", "figcaption"],
]);

export function elementTag(layer: DesignNode): string {
  if (layer.type === "image") return "img";
  if (layer.type === "vector") return "svg";
  if (layer.tag === "p" && holdsBlocks(layer)) return "div";
  return layer.tag === "a" && containsLinks(layer) ? "span" : (layer.tag ?? "div");
}

function holdsBlocks({ children = [] }: DesignNode): boolean {
  return children.some((child) => BLOCK_TAGS.has(elementTag(child)) || holdsBlocks(child));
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
    ...((HEADINGS.includes(tag) || tag === "button") && inheritedText(style)),
    ...(isList && { padding: "0", "list-style": "none" }),
    ...(tag === "a" && { color: "inherit", "text-decoration": "inherit" }),
    ...(tag === "button" && buttonReset(style)),
    ...((type === "image" || type === "vector") && { display: "block" }),
    ...(type === "image" && { "max-width": "100%" }),
  };
}

/** Resets the text style that browsers, or the project's own style sheet, give to headings and buttons. */
function inheritedText({ font }: DesignStyle): DesignStyle {
  const fontProperties = ["font-family", "font-size", "font-weight", "line-height"];
  const properties = [...(font ? [] : fontProperties), "letter-spacing", "color"];
  return Object.fromEntries(properties.map((property) => [property, "inherit"]));
}

function buttonReset({ background, border }: DesignStyle): DesignStyle {
  return {
    ...(!background && { "background-color": "transparent" }),
    padding: "0",
    ...(!border && { "border-width": "0" }),
  };
}
