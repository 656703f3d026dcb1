import { mergeSpans, SPAN_PROPERTIES } from "../spans";
import { safeHref } from "../style";
import type { DesignSpan, DesignStyle } from "../types";
import { undefinedIfEmpty } from "../values";
import { type HtmlElement, type HtmlItem, isBlank } from "./element-tree";

/** The inline elements that are converted to spans, with the style that each implies. */
const INLINE_TAG_NAMES = new Map<string, DesignStyle>([
  ["span", {}],
  ["a", {}],
  ["strong", { "font-weight": "700" }],
  ["b", { "font-weight": "700" }],
  ["em", { "font-style": "italic" }],
  ["i", { "font-style": "italic" }],
  ["u", { "text-decoration": "underline" }],
  ["s", { "text-decoration": "line-through" }],
  ["code", { "font-family": "ui-monospace, monospace" }],
]);

/**
 * Converts an element that mixes text with inline elements to the spans of one text layer; undefined for any other
 * element.
 */
export function inlineRuns({ fields, children }: HtmlElement): DesignSpan[] | undefined {
  if (/flex|grid/.test(fields.style.display ?? "")) return undefined;
  const hasText = children.some((child) => child.kind === "text" && !isBlank(child));
  const hasElements = children.some((child) => child.kind === "element");
  if (!hasText || !hasElements || !children.every(isInline)) return undefined;
  return undefinedIfEmpty(mergeSpans(collapseSpaces(children.flatMap((child) => runsOf(child, {})))));
}

function isInline(item: HtmlItem): boolean {
  if (item.kind !== "element") return item.kind === "text";
  return (
    INLINE_TAG_NAMES.has(item.name) &&
    Object.keys(item.fields.style).every((name) => SPAN_PROPERTIES.includes(name)) &&
    item.children.every(isInline)
  );
}

function runsOf(item: HtmlItem, inherited: Omit<DesignSpan, "text">): DesignSpan[] {
  if (item.kind !== "element") return item.kind === "text" ? [{ text: item.text, ...inherited }] : [];
  const look = {
    style: { ...inherited.style, ...INLINE_TAG_NAMES.get(item.name), ...item.fields.style },
    href: (item.name === "a" && safeHref(item.fields.href)) || inherited.href,
  };
  return item.children.flatMap((child) => runsOf(child, look));
}

/** Drops the spaces that a browser would not render: at the start and end of a line, and after another space. */
function collapseSpaces(runs: readonly DesignSpan[]): DesignSpan[] {
  const kept: DesignSpan[] = [];
  const trimLast = () => {
    const last = kept.pop();
    if (last) kept.push({ ...last, text: last.text.replace(/ $/, "") });
  };
  for (const run of runs) {
    const previous = kept.at(-1)?.text.at(-1) ?? "\n";
    const text = previous === " " || previous === "\n" ? run.text.replace(/^ /, "") : run.text;
    if (text === "\n") trimLast();
    if (text) kept.push({ ...run, text });
  }
  trimLast();
  return kept;
}
