/* Which element a layer is exported as, and the declarations that keep the browser's own style off it. */
import type { DesignNode, DesignNodeType, DesignStyle } from "@shared/design/types";

const HEADINGS = ["h1", "h2", "h3", "h4", "h5", "h6"];
const MARGIN_TAGS = new Set([...[...HEADINGS, "p", "ul", "ol", "blockquote", "figure", "dl", "dd", "pre", "form"]]);
const SIZE_PROPERTIES = [
  ...["width", "height", "min-width", "min-height", "max-width", "max-height"],
  ...["flex", "flex-basis", "aspect-ratio"],
];
const BORDER_WIDTH = /^border(?:-(?:top|right|bottom|left))?-width$/;
const BORDER_STYLE = /^border(?:-(?:top|right|bottom|left))?(?:-style)?$/;

export const INLINE_TAGS: ReadonlySet<string> = new Set(["span", "a", "button", "label", "strong", "em", "small"]);

export function elementTag({ type, tag = "div", children = [] }: DesignNode): string {
  if (type === "image") return "img";
  if (type === "vector") return "svg";
  // A parser ends a paragraph where a block begins.
  return tag === "p" && children.some((child) => !INLINE_TAGS.has(elementTag(child))) ? "div" : tag;
}

/** For code with inline styles only: resets every layer and every link in a text. */
export function withElementReset<Node extends DesignNode>(node: Node): Node {
  return {
    ...node,
    style: resetStyle(elementTag(node), node.style, node.type),
    ...(node.spans && {
      spans: node.spans.map((span) =>
        span.href ? { ...span, style: resetStyle("a", span.style ?? {}, "text") } : span,
      ),
    }),
    ...(node.children && { children: node.children.map(withElementReset) }),
  };
}

/** Adds declarations after the layer's own, each only where the style does not set that property. */
export function resetStyle(tag: string, style: DesignStyle, type: DesignNodeType): DesignStyle {
  return { ...style, ...missing(style, resetDeclarations(tag, style, type)) };
}

function resetDeclarations(tag: string, style: DesignStyle, type: DesignNodeType): DesignStyle {
  const properties = Object.keys(style);
  const sets = (pattern: RegExp) => properties.some((property) => pattern.test(property));
  const hasPadding = sets(/^padding/);
  const hasBorderWidth = sets(BORDER_WIDTH);
  const hasBorder = hasBorderWidth || sets(/^border(?:-(?:top|right|bottom|left))?$/);
  const hasSize = SIZE_PROPERTIES.some((property) => property in style);
  const isList = tag === "ul" || tag === "ol";
  return {
    ...((hasPadding || hasBorder) && hasSize && { "box-sizing": "border-box" }),
    ...(hasBorderWidth && !sets(BORDER_STYLE) && { "border-style": "solid" }),
    ...(MARGIN_TAGS.has(tag) && !sets(/^margin/) && { margin: "0" }),
    ...(HEADINGS.includes(tag) && !style.font && { "font-size": "inherit", "font-weight": "inherit" }),
    ...(isList && !hasPadding && { padding: "0" }),
    ...(isList && !sets(/^list-style/) && { "list-style": "none" }),
    ...(tag === "a" && { color: "inherit", "text-decoration": "inherit" }),
    ...(tag === "button" && buttonReset(style, hasPadding, hasBorder)),
    ...((type === "image" || type === "vector") && { display: "block" }),
    ...(type === "image" && { "max-width": "100%" }),
  };
}

function buttonReset(style: DesignStyle, hasPadding: boolean, hasBorder: boolean): DesignStyle {
  const font = ["font-family", "font-size", "font-weight", "line-height"].map((property) => [property, "inherit"]);
  const hasBackground = "background" in style || "background-color" in style;
  return {
    ...(!style.font && Object.fromEntries(font)),
    "letter-spacing": "inherit",
    color: "inherit",
    ...(!hasBackground && { "background-color": "transparent" }),
    ...(!hasPadding && { padding: "0" }),
    ...(!hasBorder && { "border-width": "0" }),
  };
}

function missing(style: DesignStyle, declarations: DesignStyle): DesignStyle {
  return Object.fromEntries(Object.entries(declarations).filter(([property]) => !(property in style)));
}
