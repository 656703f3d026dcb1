import { MAX_DEPTH } from "../limits";
import { shaderFallback, shaderFromText } from "../shader";
import { safeImageSource } from "../style";
import type { DesignNodeInput, DesignStyle } from "../types";
import { omitUndefined } from "../values";
import { layerFields } from "./layer-attributes";
import { readVector } from "./svg-reader";
import { type Attributes, type StartTag, type Token, tokenize } from "./tokenizer";

export interface HtmlElement {
  readonly kind: "element";
  readonly name: string;
  readonly fields: DesignNodeInput & { readonly style: DesignStyle };
  readonly children: HtmlItem[];
}

/** Text with its white space collapsed but not trimmed; a `br` element is "\n". */
interface HtmlText {
  readonly kind: "text";
  readonly text: string;
}

export type HtmlItem = HtmlElement | HtmlText | { readonly kind: "layer"; readonly layer: DesignNodeInput };

/** Elements that are dropped together with their content. */
const SKIP = new Set(
  "script style head title template noscript iframe object canvas video audio select textarea".split(" "),
);
const VOID = new Set("img br hr input meta link source wbr area col embed".split(" "));
const WRAPPERS = new Set(["html", "body"]);

/**
 * Elements nested deeper than this are dropped, which limits the recursion of functions that walk the tree. It exceeds
 * `MAX_DEPTH`, because inline elements add no layers.
 */
const MAX_NESTING = 2 * MAX_DEPTH;

/**
 * Parses a document or fragment. Unmatched end tags are ignored, and elements that are still open end with the input.
 */
export function parseElements(html: string): HtmlItem[] {
  const root: HtmlItem[] = [];
  const open: HtmlElement[] = [];
  const openCounts = new Map<string, number>();
  const changeOpenCount = (name: string, change: number) => openCounts.set(name, (openCounts.get(name) ?? 0) + change);

  const tokens = tokenize(html);
  for (const token of tokens) {
    if (token.kind === "end") {
      // The open elements are counted by name, so that an unmatched end tag does not cost a search through all of them.
      if (!openCounts.get(token.name)) continue;
      for (const closed of open.splice(open.findLastIndex(({ name }) => name === token.name)))
        changeOpenCount(closed.name, -1);
      continue;
    }
    const item = token.kind === "text" ? textItem(token.text.replace(/\s+/g, " ")) : readStartTag(token, tokens);
    if (!item) continue;
    if (open.length <= MAX_NESTING) (open.at(-1)?.children ?? root).push(item);
    if (item.kind === "element") {
      open.push(item);
      changeOpenCount(item.name, 1);
    }
  }
  return root;
}

/** Whether an item consists only of white space between elements. */
export function isBlank(item: HtmlItem): boolean {
  return item.kind === "text" && item.text === " ";
}

function readStartTag(tag: StartTag, tokens: Iterator<Token>): HtmlItem | undefined {
  const { name, attributes } = tag;
  if (name === "svg" || SKIP.has(name)) {
    const content = tag.isSelfClosing ? [] : consumeContent(name, tokens);
    const layer = name === "svg" && readVector(tag, content);
    return layer ? { kind: "layer", layer } : undefined;
  }
  if (name === "br") return textItem("\n");
  if (name === "img") return readImage(attributes);
  if (VOID.has(name) || WRAPPERS.has(name)) return undefined;
  return { kind: "element", name, fields: elementFields(attributes), children: [] };
}

/** Consumes and returns the tokens up to the first end tag with this name. */
function consumeContent(name: string, tokens: Iterator<Token>): Token[] {
  const content: Token[] = [];
  for (let next = tokens.next(); !next.done; next = tokens.next()) {
    if (next.value.kind === "end" && next.value.name === name) break;
    content.push(next.value);
  }
  return content;
}

function readImage(attributes: Attributes): HtmlItem | undefined {
  const src = safeImageSource(attributes.get("src"));
  if (!src) return undefined;
  return { kind: "layer", layer: { type: "image", ...layerFields(attributes), src, alt: attributes.get("alt") ?? "" } };
}

function elementFields(attributes: Attributes): HtmlElement["fields"] {
  if (attributes.size === 0) return { style: {} };
  const fields = layerFields(attributes);
  const shader = shaderFromText(attributes.get("data-shader"));
  const { "background-image": background, ...withoutBackground } = fields.style;
  return omitUndefined({
    ...fields,
    style: shader && background === shaderFallback(shader) ? withoutBackground : fields.style,
    href: attributes.get("href"),
    mode: attributes.get("data-mode") || undefined,
    shader,
  });
}

function textItem(text: string): HtmlText {
  return { kind: "text", text };
}
