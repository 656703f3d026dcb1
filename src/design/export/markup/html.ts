/* Writes layers as HTML, or as templates of a language that extends HTML. */
import { ASSET_SOURCE } from "@shared/design/folder-layout";
import { INLINE_TAGS, nestedTag, standInStyle } from "@shared/design/html/nested-elements";
import { styleText } from "@shared/design/html/style-text";
import { textRuns } from "@shared/design/spans";
import type { DesignSpan, DesignStyle } from "@shared/design/types";
import { escapeAttribute, escapeText } from "@shared/values/escape-html";
import { jsLiteral } from "../../model/js-literal";
import { type CodeLayer, type ComponentCall, containsLinks } from "../code-layer";
import { elementTag } from "./elements";
import { type Attributes, svgElements } from "./svg-elements";

export const INDENT = "  ";

/** The syntax of a template language for features that plain HTML does not have. Attributes start with a space. */
export interface TemplateSyntax {
  text(identifier: string): string;
  attribute(name: string, identifier: string): string;
  /**
   * Returns a style attribute with the layer's own declarations, which are not yet escaped, followed by those of a
   * parameter.
   */
  style(own: string, identifier: string): string;
  condition(identifier: string, content: string, indent: string): string;
  slot(identifier: string, content: string, indent: string): string;
  /** Whether the compiler imports every relative file in a fixed `src`. Sources must then be written as expressions. */
  readonly importsPictures?: boolean;
  /** Returns an attribute that runs a statement on each click. The statement can use `event`. */
  click?(statement: string): string;
  /**
   * Returns the call of a component. `style` is its style attribute; `slots` are written with two more levels of
   * indentation.
   */
  call(call: ComponentCall, style: string, slots: readonly SlotContent[], indent: string): string;
}

interface SlotContent {
  readonly identifier: string;
  readonly content: string;
}

export type LayerWriter = (layer: CodeLayer, indent?: string) => string;

/** The elements that can be replaced by an `a`. A linked layer with any other element is wrapped in an `a`. */
const ANCHOR_TAGS = new Set(["div", "span", "a", "button", "p", "strong", "em", "small"]);
const ANCHOR_RESET = { color: "inherit", "text-decoration": "inherit" };

/**
 * Returns a function that writes layers. Without a syntax, it writes plain HTML for a page with the element reset.
 * Hidden layers result in an empty text.
 */
export function htmlWriter(syntax?: TemplateSyntax): LayerWriter {
  const openTags: string[] = [];
  const escapeLiteral = (markup: string) => (syntax ? escapeBraces(markup) : markup);
  const attributes = (list: Attributes) =>
    list.map(([name, value]) => ` ${name}="${escapeLiteral(escapeAttribute(String(value)))}"`).join("");
  const styleAttribute = (style: DesignStyle, added?: string) => {
    const own = styleText(style);
    if (syntax && added) return syntax.style(own, added);
    return own ? attributes([["style", own]]) : "";
  };

  function writeLayer(layer: CodeLayer, indent = ""): string {
    const { show, slot, ...code } = layer.code ?? {};
    if (layer.hidden) return "";
    if (syntax && show) {
      const shown = { ...layer, code: { ...code, ...(slot && { slot }) } };
      return syntax.condition(show, writeLayer(shown, indent + INDENT), indent);
    }
    if (syntax && slot) return syntax.slot(slot, writeLayer({ ...layer, code }, indent + INDENT), indent);
    if (layer.link) return writeLink(layer, indent);
    return syntax && code.call ? writeCall(syntax, layer, code.call, indent) : writeElement(layer, indent);
  }

  function writeCall(syntax: TemplateSyntax, layer: CodeLayer, call: ComponentCall, indent: string): string {
    const slots = call.arguments.flatMap((argument) =>
      argument.kind === "slot"
        ? [{ identifier: argument.identifier, content: writeLayer(argument.value, indent + INDENT + INDENT) }]
        : [],
    );
    return syntax.call(call, styleAttribute(call.style, layer.code?.style), slots, indent);
  }

  /** Writes a layer with a link to another board. */
  function writeLink({ link, ...layer }: CodeLayer, indent: string): string {
    if (containsLinks(layer)) return writeOuterLink(layer, link?.to, indent);
    const target: Attributes = [["href", link?.to === "back" ? "javascript:history.back()" : `#${link?.to}`]];
    const tag = elementTag(layer);
    const isBox = layer.type === "frame" || layer.type === "text";
    if (isBox && ANCHOR_TAGS.has(tag) && !layer.code?.call) {
      return writeElement(
        { ...layer, style: { ...(syntax && ANCHOR_RESET), ...standInStyle(tag, layer.style) } },
        indent,
        "a",
        target,
      );
    }
    const style = styleAttribute({ display: "contents", ...(syntax && ANCHOR_RESET) });
    return [`${indent}<a${attributes(target)}${style}>`, writeLayer(layer, indent + INDENT), `${indent}</a>`].join(
      "\n",
    );
  }

  /**
   * Writes a linked layer that contains other links. An `a` cannot contain another one, so a script follows the outer
   * link when the user clicks outside the inner ones.
   */
  function writeOuterLink(layer: CodeLayer, to: string | undefined, indent: string): string {
    const action = to === "back" ? "history.back()" : `location.hash = ${jsLiteral(to)}`;
    const statement = `if (!event.target.closest("a")) { event.stopPropagation(); ${action}; }`;
    const click = syntax?.click?.(statement) ?? ` onclick="${escapeAttribute(statement)}"`;
    const start = `${indent}<div${styleAttribute({ display: "contents" })}${click}>`;
    return [start, writeLayer(layer, indent + INDENT), `${indent}</div>`].join("\n");
  }

  function writeElement(layer: CodeLayer, indent: string, wanted = elementTag(layer), target?: Attributes): string {
    const { code = {}, children = [] } = layer;
    const tag = nestedTag(wanted, openTags);
    const own = target ?? ownAttributes(layer, tag);
    const style = styleAttribute(tag === wanted ? layer.style : standInStyle(wanted, layer.style), code.style);
    if (layer.type === "image") {
      const { src = "" } = layer;
      const expression = code.src ?? (syntax?.importsPictures && ASSET_SOURCE.test(src) ? `'${src}'` : undefined);
      const source = syntax && expression ? syntax.attribute("src", expression) : attributes([["src", src]]);
      return `${indent}<img${source}${attributes(own)}${style}>`;
    }
    const start = `${indent}<${tag}${attributes(own)}${style}>`;
    const end = `</${tag}>`;
    switch (layer.type) {
      case "text":
        return (
          start +
          (syntax && code.text
            ? syntax.text(code.text)
            : textRuns(layer)
                .map((run) => writeRun(run, [...openTags, tag]))
                .join("")) +
          end
        );
      case "vector": {
        const paths = svgElements(layer).paths.map(
          (path) => `${indent}${INDENT}<path${attributes(path.attributes)}${styleAttribute(path.style)}/>`,
        );
        return [start, ...paths, indent + end].join("\n");
      }
      case "frame": {
        openTags.push(tag);
        const content = children.map((child) => writeLayer(child, indent + INDENT)).filter(Boolean);
        openTags.pop();
        if (content.length === 0) return start + end;
        const markup = [start, ...content, indent + end].join("\n");
        return showsSpaces(layer) ? markup.replace(/([>}])\n\s*(?=[<{])/g, "$1") : markup;
      }
    }
  }

  function writeRun({ text, style = {}, href }: DesignSpan, around: readonly string[]): string {
    const isPlain = !href && Object.keys(style).length === 0;
    const lines = text.split("\n").map((line) => writeWords(line, !isPlain));
    const content = lines.join("<br>");
    if (href && nestedTag("a", around) === "a") {
      return `<a${attributes([["href", href]])}${styleAttribute(style)}>${content}</a>`;
    }
    return isPlain ? content : `<span${styleAttribute(style)}>${content}</span>`;
  }

  /**
   * Writes text for a template. Template compilers drop repeated spaces and those at the edges of an element, unless
   * they are in an expression.
   */
  function writeWords(text: string, isWholeElement: boolean): string {
    const words = escapeLiteral(escapeText(text));
    if (!syntax) return words;
    return words.replace(isWholeElement ? /^\s+|\s+$|\s{2,}/g : /\s{2,}/g, (spaces) => syntax.text(jsLiteral(spaces)));
  }

  return writeLayer;
}

/** Escapes braces in the design's own texts and values, because they start an expression in a template. */
export function escapeBraces(markup: string): string {
  return markup.replaceAll("{", "&#123;").replaceAll("}", "&#125;");
}

export function ownAttributes(layer: CodeLayer, tag: string): Attributes {
  if (layer.type === "image") return [["alt", layer.alt ?? ""]];
  if (layer.type === "vector") return svgElements(layer).attributes;
  if (tag === "a") return [["href", layer.href ?? "#"]];
  return tag === "button" ? [["type", "button"]] : [];
}

/** Whether line breaks between the elements of the children would be visible as spaces. */
function showsSpaces({ style, children = [] }: CodeLayer): boolean {
  const isLaidOut = /flex|grid/.test(style.display ?? "");
  return (
    /^(?:pre|break-spaces)/.test(style["white-space"] ?? "") ||
    (!isLaidOut &&
      children.some(
        ({ tag = "", style: { display = "inline" } }) => INLINE_TAGS.has(tag) && display.startsWith("inline"),
      ))
  );
}
