import { escapeAttribute } from "@shared/design/html/entities";
import { styleText } from "@shared/design/html/style-text";
import { spansToHtml } from "@shared/design/html/writer";
import { textRuns } from "@shared/design/spans";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { elementTag } from "./elements";
import { type Attributes, svgElements } from "./svg-elements";

export const INDENT = "  ";

/** The elements that an `a` can stand in for. A linked layer with any other one is put into an `a`. */
const ANCHOR_TAGS = new Set(["div", "span", "a", "button", "p", "strong", "em", "small"]);
const INLINE_TAGS = new Set(["span", "a", "strong", "em", "small"]);

/** Hidden layers are left out. */
export function layersToHtml(nodes: readonly DesignNode[], indent = ""): string {
  return nodes
    .map((node) => layerToHtml(node, indent))
    .filter(Boolean)
    .join("\n");
}

export function layerToHtml(node: DesignNode, indent = ""): string {
  if (node.hidden) return "";
  if (node.link) return linkToHtml(node, indent);
  return elementToHtml(node, elementTag(node), elementAttributes(node), indent);
}

function elementToHtml(node: DesignNode, tag: string, attributes: Attributes, indent: string): string {
  const start = `${indent}<${tag}${attributeText(attributes)}`;
  if (node.type === "image") return `${start}>`;
  if (node.type === "vector") {
    const paths = svgElements(node).paths.map(
      (path) => `${indent}${INDENT}<path${attributeText([...path.attributes, ...styleAttribute(path.style)])}/>`,
    );
    return [`${start}>`, ...paths, `${indent}</svg>`].join("\n");
  }
  if (node.type === "text") return `${start}>${spansToHtml(textRuns(node), { br: true })}</${tag}>`;
  const content = layersToHtml(node.children ?? [], indent + INDENT);
  return content ? `${start}>\n${content}\n${indent}</${tag}>` : `${start}></${tag}>`;
}

function elementAttributes(node: DesignNode): Attributes {
  const style = styleAttribute(node.style);
  if (node.type === "image") return [["src", node.src ?? ""], ["alt", node.alt ?? ""], ...style];
  if (node.type === "vector") return [...svgElements(node).attributes, ...style];
  const tag = elementTag(node);
  if (tag === "a") return [["href", node.href ?? "#"], ...style];
  return tag === "button" ? [["type", "button"], ...style] : style;
}

/** A link to another board. */
function linkToHtml({ link, ...node }: DesignNode, indent: string): string {
  const href = link?.to === "back" ? "javascript:history.back()" : `#${link?.to}`;
  const tag = elementTag(node);
  const isBox = node.type === "frame" || node.type === "text";
  if (isBox && ANCHOR_TAGS.has(tag)) {
    return elementToHtml(node, "a", [["href", href], ...styleAttribute(anchorStyle(tag, node.style))], indent);
  }
  const start = `${indent}<a${attributeText([["href", href], ...styleAttribute({ display: "contents" })])}>`;
  return [start, layerToHtml(node, indent + INDENT), `${indent}</a>`].join("\n");
}

/** An `a` that looks like the element it replaces. */
function anchorStyle(tag: string, style: DesignStyle): DesignStyle {
  if (tag === "button") {
    // Only a button centres its content from top to bottom by itself.
    return {
      display: "inline-block",
      "text-align": "center",
      ...(!style.display && { "align-content": "center" }),
      ...style,
    };
  }
  return INLINE_TAGS.has(tag) ? style : { display: "block", ...style };
}

function styleAttribute(style: DesignStyle): Attributes {
  const text = styleText(style);
  return text ? [["style", text]] : [];
}

function attributeText(attributes: Attributes): string {
  return attributes.map(([name, value]) => ` ${name}="${escapeAttribute(String(value))}"`).join("");
}
