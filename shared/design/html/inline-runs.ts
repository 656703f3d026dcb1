import { mergeSpans, SPAN_PROPERTIES, spanStyle, spansText } from "../spans";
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

const BLOCK_TAG = /^(?:li|p|div|h\d|[uo]l|section|article|blockquote|pre|tr)$/;

type Look = Omit<DesignSpan, "text">;

/**
 * Converts an element that mixes text with inline elements to the spans of one text layer; undefined for any other
 * element.
 */
export function inlineRuns({ fields, children }: HtmlElement): DesignSpan[] | undefined {
  if (isFlexOrGrid(fields.style)) return undefined;
  const hasText = children.some((child) => child.kind === "text" && !isBlank(child));
  const hasElements = children.some((child) => child.kind === "element");
  if (!hasText || !hasElements || !children.every(isInline)) return undefined;
  return undefinedIfEmpty(mergeSpans(collapseSpaces(children.flatMap((child) => runsOf(child, {})))));
}

/**
 * Converts the whole content of an element to the spans of one text layer. Each block in it, such as a list item,
 * becomes a line.
 */
export function allRuns({ fields, children }: HtmlElement, inherited: Look = {}): DesignSpan[] {
  const lines: DesignSpan[][] = [];
  const hasOnlyBlocks = isFlexOrGrid(fields.style);
  let isInLine = false;
  for (const child of children) {
    if (child.kind === "element" && (hasOnlyBlocks || isBlock(child))) {
      lines.push(allRuns(child, lookOf(child, inherited)));
      isInLine = false;
    } else if (isInLine || !isBlank(child)) {
      if (!isInLine) lines.push([]);
      lines.at(-1)?.push(...runsOf(child, inherited));
      isInLine = true;
    }
  }
  return mergeSpans(
    lines.flatMap((line, index) => {
      const isEmpty = spansText(line) === "\n"; // A single `br` gives an empty line its height.
      return [...(index > 0 ? [{ text: "\n" }] : []), ...(isEmpty ? [] : collapseSpaces(line))];
    }),
  );
}

function isBlock({ name, fields }: HtmlElement): boolean {
  return BLOCK_TAG.test(name) || /^(?:block|flex|grid)/.test(fields.style.display ?? "");
}

function isFlexOrGrid({ display = "" }: DesignStyle): boolean {
  return /flex|grid/.test(display);
}

function isInline(item: HtmlItem): boolean {
  if (item.kind !== "element") return item.kind === "text";
  return (
    INLINE_TAG_NAMES.has(item.name) &&
    Object.keys(item.fields.style).every((name) => SPAN_PROPERTIES.includes(name)) &&
    item.children.every(isInline)
  );
}

function runsOf(item: HtmlItem, inherited: Look): DesignSpan[] {
  if (item.kind !== "element") return item.kind === "text" ? [{ text: item.text, ...inherited }] : [];
  const look = lookOf(item, inherited);
  return item.children.flatMap((child) => runsOf(child, look));
}

function lookOf({ name, fields }: HtmlElement, inherited: Look): Look {
  return {
    style: spanStyle({ ...inherited.style, ...INLINE_TAG_NAMES.get(name), ...fields.style }),
    href: (name === "a" && safeHref(fields.href)) || inherited.href,
  };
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
