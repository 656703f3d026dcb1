import { escapeText } from "../../values/escape-html";
import { shaderFallback, shaderToText } from "../shader";
import { isPlainSpan, textRuns } from "../spans";
import type { DesignNode, DesignSpan, DesignVectorPath } from "../types";
import { DEFAULT_VIEW_BOX } from "../vector";
import { attributeText } from "./entities";
import { nestedTag, standInStyle } from "./nested-elements";
import { styleText } from "./style-text";

const INDENT = "  ";

/** Converts the content of a text layer to HTML. */
type TextToHtml = (node: DesignNode) => string;

/**
 * Converts a normalised layer and its descendants to HTML with inline styles. Hidden layers are left out. `openTags`
 * are the tags of the elements around the layer, from the outermost to the innermost.
 */
export function nodeToHtml(
  node: DesignNode,
  indent = "",
  textToHtml: TextToHtml = (text) => spansToHtml(textRuns(text)),
  openTags: readonly string[] = [],
): string {
  if (node.hidden) return "";
  const identity = attributeText({
    "data-node": node.id,
    "data-link": node.link?.to,
    "data-transition": node.link?.transition === "instant" ? undefined : node.link?.transition,
    "data-shader": node.shader && shaderToText(node.shader),
    "data-mode": node.mode,
  });
  const defaultTag = node.type === "text" ? "p" : "div";
  // Browsers close a `<p>` before a block element, which would move the frame's layers out of the frame.
  const wantedTag = node.type === "frame" && node.tag === "p" ? defaultTag : (node.tag ?? defaultTag);
  const tag = nestedTag(wantedTag, openTags);
  const ownStyle = tag === wantedTag ? node.style : standInStyle(wantedTag, node.style);
  const look = node.shader ? { ...ownStyle, "background-image": shaderFallback(node.shader) } : ownStyle;
  const style = attributeText({ style: styleText(look) || undefined });
  if (node.type === "vector") return vectorToHtml(node, identity + style, indent);
  if (node.type === "image") {
    return `${indent}<img${identity}${attributeText({ src: node.src, alt: node.alt ?? "" })}${style}>`;
  }

  const href = attributeText({ href: tag === "a" ? node.href : undefined });
  const content =
    node.type === "text" ? textToHtml(node) : childrenToHtml(node, indent, textToHtml, [...openTags, tag]);
  return `${indent}<${tag}${identity}${href}${style}>${content}</${tag}>`;
}

/** Converts the runs of a text to inline HTML. With `br`, line feeds become `<br>` elements. */
export function spansToHtml(spans: readonly DesignSpan[], { br = false } = {}): string {
  const spanToHtml = (span: DesignSpan) => {
    const text = br ? escapeText(span.text).replaceAll("\n", "<br>") : escapeText(span.text);
    if (isPlainSpan(span)) return text;
    const tag = span.href ? "a" : "span";
    return `<${tag}${attributeText({ href: span.href, style: styleText(span.style) || undefined })}>${text}</${tag}>`;
  };
  return spans.map(spanToHtml).join("");
}

/**
 * Converts a vector layer to an `svg` element. `attrs` contains the element's other attributes, each with a leading
 * space.
 */
function vectorToHtml(node: DesignNode, attrs: string, indent = ""): string {
  const drawing = attributeText({
    "data-mask": node.mask ? "true" : undefined,
    viewBox: node.viewBox ?? DEFAULT_VIEW_BOX,
    preserveAspectRatio: "none",
    overflow: "visible",
  });
  const paths = (node.paths ?? []).map((path) => `${indent}${INDENT}<path ${pathAttributes(path)}/>`);
  return [`${indent}<svg${attrs}${drawing}>`, ...paths, `${indent}</svg>`].join("\n");
}

function pathAttributes(path: DesignVectorPath): string {
  const fill = path.fill ?? "none";
  const stroke = path.stroke === "none" ? undefined : path.stroke;
  // Presentation attributes do not resolve CSS variables, so write paints that contain variables as styles too.
  const variables = Object.entries({ fill, stroke: stroke ?? "" }).filter(([, paint]) => paint.includes("var("));
  return attributeText({
    d: path.d,
    fill,
    "fill-rule": path.fillRule,
    ...(stroke && {
      stroke,
      "stroke-width": path.strokeWidth ?? 1,
      "vector-effect": "non-scaling-stroke",
      "stroke-linecap": path.strokeLinecap,
      "stroke-linejoin": path.strokeLinejoin,
      "stroke-dasharray": path.strokeDasharray,
    }),
    opacity: path.opacity === 1 ? undefined : path.opacity,
    style: styleText(Object.fromEntries(variables)) || undefined,
  }).trimStart();
}

function childrenToHtml(
  { children = [] }: DesignNode,
  indent: string,
  textToHtml: TextToHtml,
  openTags: readonly string[],
): string {
  const lines = children.map((child) => nodeToHtml(child, indent + INDENT, textToHtml, openTags)).filter(Boolean);
  return lines.length > 0 ? `\n${lines.join("\n")}\n${indent}` : "";
}
