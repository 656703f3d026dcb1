import { nestedTag, standInStyle } from "@shared/design/html/nested-elements";
import { textRuns } from "@shared/design/spans";
import type { DesignNode, DesignSpan, DesignStyle } from "@shared/design/types";
import { jsLiteral } from "../../model/js-literal";
import { reactStyleName } from "../../model/react-style";
import type { CallArgument, CodeLayer, ComponentCall } from "../code-layer";
import { elementTag } from "./elements";
import { INDENT, type LayerWriter, ownAttributes } from "./html";
import { svgElements } from "./svg-elements";

/**
 * Writes a style as attributes, each with a leading space. `added` is the name of a parameter whose declarations are
 * added at the end.
 */
export type StyleWriter = (style: DesignStyle, added?: string) => string;

/** The constant in the exported code that is a slot's default value if its content cannot be written as the default. */
export const DEFAULT_CONTENT = "DEFAULT_CONTENT";

/**
 * Returns a function that writes layers as JSX. Hidden layers result in an empty text. `isCalled` tells whether the
 * code may be used inside a linked layer. `slots` is also an output: for each slot that is a key, the
 * writer stores the default content as the value, and the caller writes it as the parameter's default.
 */
export function jsxWriter(
  styleAttributes: StyleWriter,
  isCalled = false,
  slots: Map<string, string> = new Map(),
): LayerWriter {
  const openTags: string[] = [];
  let linkDepth = isCalled ? 1 : 0;

  function writeLayer(layer: CodeLayer, indent = ""): string {
    const { show, slot, ...code } = layer.code ?? {};
    if (layer.hidden) return "";
    if (show || slot) {
      const content = writeLayer({ ...layer, code }, indent + INDENT);
      if (slot && slots.has(slot)) {
        slots.set(slot, content.trim().replaceAll(`\n${indent}${INDENT}`, `\n${INDENT}`));
        return `${indent}{${show ? `${show} && ` : ""}${slot}}`;
      }
      if (!slot) return `${indent}{${show} && (\n${content}\n${indent})}`;
      const choice = `${slot} === ${DEFAULT_CONTENT} ? (\n${content}\n${indent}) : ${slot}`;
      return `${indent}{${show ? `${show} && (${choice})` : choice}}`;
    }
    if (!code.call) return writeElement(layer, indent);
    if (!layer.link) return writeCall(code.call, code.style, indent);
    const start = `${indent}<div${inlineStyle({ display: "contents" })}${clickHandler(layer, linkDepth > 0)}>`;
    return [start, writeCall(code.call, code.style, indent + INDENT), `${indent}</div>`].join("\n");
  }

  function writeElement(layer: CodeLayer, indent: string): string {
    const { code = {}, children = [] } = layer;
    const wanted = elementTag(layer);
    const tag = nestedTag(wanted, openTags);
    const style = tag === wanted ? layer.style : standInStyle(wanted, layer.style);
    const src = layer.type === "image" ? (code.src ? ` src={${code.src}}` : jsxAttribute("src", layer.src ?? "")) : "";
    const own = ownAttributes(layer, tag).map(([name, value]) => jsxAttribute(name, value));
    const look = styleAttributes(style, code.style) + clickHandler(layer, linkDepth > 0);
    const start = `${indent}<${tag}${src}${own.join("")}${look}`;
    switch (layer.type) {
      case "image":
        return `${start} />`;
      case "text":
        return `${start}>${
          code.text
            ? `{${code.text}}`
            : textRuns(layer)
                .map((run) => runToJsx(run, [...openTags, tag]))
                .join("")
        }</${tag}>`;
      case "vector":
        return [`${start}>`, ...pathElements(layer, indent + INDENT), `${indent}</${tag}>`].join("\n");
      case "frame": {
        openTags.push(tag);
        linkDepth += layer.link ? 1 : 0;
        const content = children.map((child) => writeLayer(child, indent + INDENT)).filter(Boolean);
        linkDepth -= layer.link ? 1 : 0;
        openTags.pop();
        return content.length > 0 ? [`${start}>`, ...content, `${indent}</${tag}>`].join("\n") : `${start} />`;
      }
    }
  }

  function runToJsx({ text, style, href }: DesignSpan, around: readonly string[]): string {
    const look = style ? styleAttributes(style) : "";
    if (href && nestedTag("a", around) === "a") return `<a${jsxAttribute("href", href)}${look}>${jsxText(text)}</a>`;
    return look ? `<span${look}>${jsxText(text)}</span>` : jsxText(text);
  }

  function writeCall({ name, arguments: values, style }: ComponentCall, added: string | undefined, indent: string) {
    const slots = values.filter((argument) => argument.kind === "slot");
    const start = `${indent}<${name}${values.map(argumentText).join("")}${inlineStyle(style, added)}`;
    if (slots.length === 0) return `${start} />`;
    const lines = slots.map(({ identifier, value }) => {
      const content = writeLayer(value, indent + INDENT + INDENT);
      const expression = content.includes("\n") ? `\n${content}\n${indent}${INDENT}` : content.trim();
      return `${indent}${INDENT}${identifier}={${expression}}`;
    });
    return [start, ...lines, `${indent}/>`].join("\n");
  }

  return writeLayer;
}

export function inlineStyle(style: DesignStyle, added?: string): string {
  const declarations = declarationsOf(style);
  if (added && declarations.length === 0) return ` style={${added}}`;
  if (added) declarations.push(`...${added}`);
  return declarations.length > 0 ? ` style={{ ${declarations.join(", ")} }}` : "";
}

/** Writes CSS variables in a spread object, because TypeScript rejects them as direct properties of `style`. */
function declarationsOf(style: DesignStyle): string[] {
  const variables: string[] = [];
  const declarations: string[] = [];
  for (const [property, value] of Object.entries(style)) {
    const key = reactStyleName(property);
    const name = /^[a-z_$][\w$]*$/i.test(key) ? key : jsLiteral(key);
    (key.startsWith("--") ? variables : declarations).push(`${name}: ${jsLiteral(value)}`);
  }
  return variables.length > 0 ? [`...{ ${variables.join(", ")} }`, ...declarations] : declarations;
}

function pathElements(layer: DesignNode, indent: string): string[] {
  return svgElements(layer).paths.map((path) => {
    const attributes = path.attributes.map(([name, value]) => jsxAttribute(reactStyleName(name), value));
    return `${indent}<path${attributes.join("")}${inlineStyle(path.style)} />`;
  });
}

function argumentText(argument: CallArgument): string {
  switch (argument.kind) {
    case "slot":
      return "";
    case "show":
      return ` ${argument.identifier}={${argument.value}}`;
    case "style":
      return ` ${argument.identifier}={{ ${declarationsOf(argument.value).join(", ")} }}`;
    default:
      return jsxAttribute(argument.identifier, argument.value);
  }
}

/**
 * Writes an attribute. JSX decodes entities in quoted values and has no escapes, so any value with special characters
 * is written as an expression.
 */
function jsxAttribute(name: string, value: string | number): string {
  const isPlain = typeof value === "string" && !/["\\{}&<\r\n\u2028\u2029]/.test(value);
  return isPlain ? ` ${name}="${value}"` : ` ${name}={${jsLiteral(value)}}`;
}

/**
 * Writes a text as JSX. Text with quotes or a leading `//` becomes a string literal: it would be valid as it is, but
 * the lint rules of a new Next.js project reject it.
 */
function jsxText(text: string): string {
  if (!/[{}<>&"'\r\n\u2028\u2029]|^\s|^\/[/*]|\s$/.test(text)) return text;
  return text
    .split("\n")
    .map((line) => (line ? `{${jsLiteral(line)}}` : ""))
    .join("<br />");
}

/**
 * Returns the click handler of a link. It keeps clicks on an inner link from reaching the links around it, and prevents
 * an `a` from also following its own URL.
 */
function clickHandler(layer: DesignNode, isInner: boolean): string {
  if (!layer.link) return "";
  const action = layer.link.to === "back" ? "window.history.back()" : `navigate(${jsLiteral(layer.link.to)})`;
  const guards = [
    ...(isInner ? ["event.stopPropagation()"] : []),
    ...(layer.tag === "a" ? ["event.preventDefault()"] : []),
  ];
  return guards.length > 0
    ? ` onClick={(event) => { ${[...guards, action].join("; ")}; }}`
    : ` onClick={() => ${action}}`;
}
