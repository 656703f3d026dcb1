/*
 * Converts between text runs and the content of an editable element. Lines have the same structure as in `TextContent`,
 * so that nothing moves when editing starts. A `br` at the end of its parent only keeps an empty line open and is not
 * part of the text.
 */
import { isPlainSpan, mergeSpans, spansText } from "@shared/design/spans";
import { normalizeStyle } from "@shared/design/style";
import { hasTextBlocks, lineElement, textLines } from "@shared/design/text-lines";
import type { DesignNode, DesignSpan, DesignStyle } from "@shared/design/types";
import type { Box } from "../../model/geometry";
import type { CharRange } from "../../model/text/run-edits";
import { clientBoxOf } from "../measure";

type DomPoint = readonly [node: Node, offset: number];

const LINE = "[data-line]";

export function readEditableRuns(root: Node): DesignSpan[] {
  const runs: DesignSpan[] = [];
  function readChildren(parent: Node, look: Omit<DesignSpan, "text">): void {
    for (const child of parent.childNodes) {
      if (child instanceof Text) runs.push({ ...look, text: child.data });
      if (!(child instanceof HTMLElement)) continue;
      if (child.matches("br") && child.nextSibling) runs.push({ ...look, text: "\n" });
      if (child.matches(`${LINE}, div, p`) && child.previousSibling) runs.push({ ...runs.at(-1), text: "\n" });
      readChildren(child, { style: { ...look.style, ...runStyleOf(child) }, href: child.dataset.href ?? look.href });
    }
  }
  readChildren(root, {});
  return mergeSpans(runs);
}

function runStyleOf({ dataset }: HTMLElement): DesignStyle {
  try {
    return normalizeStyle(JSON.parse(dataset.style ?? "{}"));
  } catch {
    return {};
  }
}

export function writeEditableRuns(element: HTMLElement, layer: DesignNode, runs: readonly DesignSpan[]): void {
  if (!hasTextBlocks(layer)) {
    element.replaceChildren(...inlineNodes(runs));
    return;
  }
  const lines = textLines({ spans: runs }).map((line, index) => {
    const { tag, style } = lineElement(layer, index);
    const block = styledElement(tag, style);
    block.dataset.line = "";
    block.append(...inlineNodes(line));
    return block;
  });
  element.replaceChildren(...lines);
}

function inlineNodes(runs: readonly DesignSpan[]): (Node | string)[] {
  const nodes = mergeSpans(runs).map((run) => {
    if (isPlainSpan(run)) return run.text;
    const span = styledElement("span", run.style ?? {});
    span.dataset.style = JSON.stringify(run.style ?? {});
    if (run.href) span.dataset.href = run.href;
    span.textContent = run.text;
    return span;
  });
  const endsInEmptyLine = /(?:^|\n)$/.test(spansText(runs));
  return endsInEmptyLine ? [...nodes, document.createElement("br")] : nodes;
}

function styledElement(tag: string, style: DesignStyle): HTMLElement {
  const element = document.createElement(tag);
  for (const [property, value] of Object.entries(style)) element.style.setProperty(property, value);
  return element;
}

/** Returns the window's selection or caret as offsets; null if it is not inside the element. */
export function selectionOffsets(element: HTMLElement): CharRange | null {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || !element.contains(range.commonAncestorContainer)) return null;
  const start = charOffsetAt(element, [range.startContainer, range.startOffset]);
  return { start, end: range.collapsed ? start : charOffsetAt(element, [range.endContainer, range.endOffset]) };
}

/** Returns the box of the caret in the window; null if the element has none, or if text is selected. */
export function caretBox(element: HTMLElement): Box | null {
  const selection = getSelection();
  const range = selection?.isCollapsed && selection.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || !element.contains(range.startContainer)) return null;
  const { startContainer: at } = range;
  // In an empty line, the range has no box.
  const { x, y, height } = range.getClientRects()[0] ?? clientBoxOf(at instanceof Element ? at : element);
  return { x, y, width: 0, height };
}

function charOffsetAt(element: HTMLElement, point: DomPoint): number {
  const before = new Range();
  before.setStart(element, 0);
  before.setEnd(...point);
  return spansText(readEditableRuns(before.cloneContents())).length;
}

export function selectCharRange(element: HTMLElement, { start, end }: CharRange): void {
  getSelection()?.setBaseAndExtent(...domPointAt(element, start), ...domPointAt(element, end));
}

export function domRangeOf(element: HTMLElement, { start, end }: CharRange): Range {
  const range = new Range();
  range.setStart(...domPointAt(element, start));
  range.setEnd(...domPointAt(element, end));
  return range;
}

function domPointAt(element: HTMLElement, offset: number): DomPoint {
  const lines = element.querySelectorAll(LINE);
  let remaining = offset;
  let last: DomPoint = [element, 0];
  for (const line of lines.length > 0 ? lines : [element]) {
    last = [line, 0];
    const walker = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
    for (let text = walker.nextNode(); text instanceof Text; text = walker.nextNode()) {
      if (remaining <= text.length) return [text, remaining];
      remaining -= text.length;
      last = [text, text.length];
    }
    if (remaining === 0) return last;
    remaining -= 1;
  }
  return last;
}
