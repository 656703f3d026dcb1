import { NODE_TAGS } from "../artboard";
import { spansText } from "../spans";
import type { DesignNodeInput } from "../types";
import { omitUndefined, optionOrUndefined } from "../values";
import { type HtmlElement, type HtmlItem, isBlank, parseElements } from "./element-tree";
import { allRuns, inlineRuns } from "./inline-runs";

/**
 * Converts HTML with inline styles to layers. Classes, style sheets and scripts are dropped. The result is not yet
 * safe: normalise it, for example as the children of a root given to `normalizeArtboard`. An element with the id of a
 * known text layer becomes a text, however it is formatted, unless it contains other layers.
 */
export function htmlToNodes(html: string, textIds: ReadonlySet<string> = new Set()): DesignNodeInput[] {
  return withoutBlanks(parseElements(html)).map((item) => toLayer(item, textIds));
}

function toLayer(item: HtmlItem, textIds: ReadonlySet<string>): DesignNodeInput {
  switch (item.kind) {
    case "layer":
      return item.layer;
    case "text":
      return { type: "text", text: trimSpaces(item.text) };
    case "element":
      return collapseText(item, textIds);
  }
}

/** Converts an element that holds only text to a text layer, and any other element to a frame. */
function collapseText(element: HtmlElement, textIds: ReadonlySet<string>): DesignNodeInput {
  const { mode, shader, ...shared } = { ...element.fields, tag: optionOrUndefined(NODE_TAGS, element.name) };
  const isKnownText = textIds.has(shared.id ?? "") && !containsLayers(element);
  const spans = isKnownText ? allRuns(element) : inlineRuns(element);
  if (spans) return omitUndefined({ type: "text", ...shared, text: spansText(spans), spans });

  const children = withoutBlanks(element.children);
  if (children.length > 0 && children.every((child) => child.kind === "text")) {
    const text = children.map((child) => trimSpaces(child.text)).join(" ");
    return omitUndefined({ type: "text", ...shared, text: text.replace(/ ?\n ?/g, "\n") });
  }
  return omitUndefined({
    type: "frame",
    ...shared,
    mode,
    shader,
    children: children.map((child) => toLayer(child, textIds)),
  });
}

function containsLayers({ children }: HtmlElement): boolean {
  return children.some(
    (child) => child.kind === "layer" || (child.kind === "element" && (child.fields.id || containsLayers(child))),
  );
}

function withoutBlanks(items: readonly HtmlItem[]): HtmlItem[] {
  return items.filter((item) => !isBlank(item));
}

function trimSpaces(text: string): string {
  return text.replace(/^ | $/g, "");
}
