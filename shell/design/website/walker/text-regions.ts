/*
 * Divides text that wraps around a floating element, or continues in another column, into rectangular regions. Boards
 * support neither, so each region becomes a layer of its own.
 */

import type { PageSpan } from "../page-snapshot";
import { hasVisibleBox } from "./computed-style";
import { isEmpty } from "./geometry";

/** Boxes whose edges touch can overlap by less than this, because of rounding. */
const TOLERANCE_PX = 1;

/** Smaller overlaps of a float and a text are rounding errors. Larger ones move the text, even if below one pixel. */
const MIN_OVERLAP_PX = 0.1;

/** If the anchors of two lines (see `anchorReader`) differ by more, other words beside one of them displace it. */
const MIN_SHIFT_PX = 3;

/** Longer texts are not divided: the time to measure a word grows with the length of the text. */
const MAX_TEXT = 20_000;

export interface TextRegion {
  readonly box: DOMRect;
  readonly firstLine: DOMRect;
  readonly words: readonly PageSpan[];
}

/** A plain record, because reading the edges of a `DOMRect` is slow on pages with thousands of floats. */
interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

interface Float {
  readonly element: Element;
  /** The margin box, around which text wraps. */
  readonly box: Box;
}

/** The edges of the floats beside a line; infinite where there are none. */
interface Edges {
  readonly left: number;
  readonly right: number;
}

interface Line {
  readonly box: DOMRect;
  /** The number of characters before the line, without white space. */
  readonly start: number;
}

export class TextRegions {
  /** Floats that overlap the background of a later text. Browsers paint the float above that background. */
  readonly onBackground = new Set<Element>();
  readonly #floats = [...document.querySelectorAll("body *")].flatMap(floatOf);
  readonly #floating = new Set(this.#floats.map(({ element }) => element));

  floatsIn(paragraph: Element): Element[] {
    return [...paragraph.querySelectorAll("*")].filter((element) => this.#floating.has(element));
  }

  /** Returns the edges of the floats beside a line of an element. Ignores floats inside the element. */
  edgesBeside(line: DOMRect, element: Element): Edges {
    return edgesBeside(
      line,
      this.#floats.filter((float) => !element.contains(float.element)),
    );
  }

  /**
   * Returns the regions of a text, or none if the text is an ordinary rectangle. Returns undefined if the text is too
   * long, or if it is unclear which words belong to which region.
   */
  read(root: Element | Text, area: DOMRect, words: readonly PageSpan[]): TextRegion[] | undefined {
    const { left, top, right, bottom } = area;
    const textBox = { left, top, right, bottom };
    const floats = this.#floats.filter(({ element, box }) => overlaps(box, textBox) && !element.contains(root));
    const anchorOf = anchorReader(root);
    if (floats.length === 0 && !anchorOf && !isInColumns(root)) return [];
    if ((root.textContent?.length ?? 0) > MAX_TEXT) return undefined;
    const groups: { box: DOMRect; readonly first: Line; readonly edges: Edges; readonly anchor: number }[] = [];
    const { lines, length } = linesOf(root);
    for (const [index, line] of lines.entries()) {
      const edges = edgesBeside(line.box, floats);
      const group = groups.at(-1);
      const isNextColumn = line.box.bottom <= (lines[index - 1]?.box.top ?? 0);
      const anchor = anchorOf?.(line.box) ?? 0;
      const isAligned = group && Math.abs(group.anchor - anchor) < MIN_SHIFT_PX;
      if (isAligned && group.edges.left === edges.left && group.edges.right === edges.right && !isNextColumn)
        group.box = union(group.box, line.box);
      else groups.push({ box: line.box, first: line, edges, anchor });
    }
    const isMoved = ({ edges, first }: (typeof groups)[number]) => isLimited(edges) || isPushedDown(root, first.box);
    if (groups.length < 2 && (floats.length === 0 || !groups.some(isMoved))) return [];
    for (const { element } of floats) if (hasBackground(root, element)) this.onBackground.add(element);
    const parts =
      groups.length === 1 ? [words] : splitWords(words, [...groups.map(({ first }) => first.start), length]);
    return parts && groups.map(({ box, first }, index) => ({ box, firstLine: first.box, words: parts[index] ?? [] }));
  }
}

/** Whether a text starts below the top of its box, because a float leaves no space for a word beside it. */
export function isPushedDown(root: Element | Text, firstLine: DOMRect): boolean {
  if (root instanceof Text) return false;
  const { borderTopWidth, paddingTop } = getComputedStyle(root);
  const top = root.getBoundingClientRect().top + Number.parseFloat(borderTopWidth) + Number.parseFloat(paddingTop);
  return firstLine.top - top > firstLine.height;
}

/** Whether the text has a background over which browsers paint the float, because neither is positioned. */
function hasBackground(text: Element | Text, float: Element): boolean {
  let isFound = false;
  let box = text instanceof Text ? text.parentElement : text;
  for (; box && !box.contains(float); box = box.parentElement) {
    const style = getComputedStyle(box);
    if (style.position !== "static") return false; // Positioned elements are painted above floats.
    isFound ||= hasVisibleBox(style);
  }
  return isFound;
}

/**
 * Returns a function that reads a line's anchor. Lines with different anchors are separate regions. The anchor of
 * centred lines is their middle, which differs if other words stand beside one of them. Lines that are aligned at their
 * end have the same edge even then, so each is a region of its own. So is each line of an inline box with a background,
 * because it has its own box. Returns undefined if one layer can hold the whole text.
 */
function anchorReader(root: Element | Text): ((line: DOMRect) => number) | undefined {
  const element = root instanceof Text ? root.parentElement : root;
  if (!element) return undefined;
  const style = getComputedStyle(element);
  if (root instanceof Element) {
    if (style.display !== "inline" || root.getClientRects().length < 2) return undefined;
    if (hasVisibleBox(style)) return (line) => line.top;
  }
  const align = style.textAlign.replace("-webkit-", "");
  if (align === "center") return (line) => (line.left + line.right) / 2;
  return align === "end" || align === (style.direction === "rtl" ? "left" : "right") ? (line) => line.top : undefined;
}

function isLimited({ left, right }: Edges): boolean {
  return Number.isFinite(left) || Number.isFinite(right);
}

export function isTextlessFloat(element: Element): boolean {
  return getComputedStyle(element).float !== "none" && !element.textContent?.trim();
}

function floatOf(element: Element): Float[] {
  const style = getComputedStyle(element);
  if (style.float === "none") return [];
  const rect = element.getBoundingClientRect();
  if (isEmpty(rect)) return [];
  const [top, right, bottom, left] = [style.marginTop, style.marginRight, style.marginBottom, style.marginLeft].map(
    Number.parseFloat,
  ) as [number, number, number, number];
  const box = {
    left: rect.left - left,
    top: rect.top - top,
    right: rect.right + right,
    bottom: rect.bottom + bottom,
  };
  return [{ element, box }];
}

function overlaps(a: Box, b: Box): boolean {
  const width = Math.min(a.right, b.right) - Math.max(a.left, b.left);
  const height = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
  return Math.min(width, height) > MIN_OVERLAP_PX;
}

function union(a: DOMRect, b: DOMRect): DOMRect {
  const [left, top] = [Math.min(a.left, b.left), Math.min(a.top, b.top)];
  return new DOMRect(left, top, Math.max(a.right, b.right) - left, Math.max(a.bottom, b.bottom) - top);
}

/** Whether a text continues in another column, where a line stands higher than the line before it. */
function isInColumns(root: Element | Text): boolean {
  const range = document.createRange();
  range.selectNodeContents(root);
  const boxes = [...range.getClientRects()];
  return boxes.some((box, index) => box.bottom <= (boxes[index - 1]?.top ?? Number.NEGATIVE_INFINITY));
}

function edgesBeside(line: DOMRect, floats: readonly Float[]): Edges {
  const spacing = line.height / 2; // `line` covers only the letters, but floats displace the taller line box.
  const near = floats.filter(({ box }) => box.top < line.bottom + spacing && box.bottom > line.top - spacing);
  const left = near.map(({ box }) => box.right).filter((edge) => edge <= line.left + TOLERANCE_PX);
  const right = near.map(({ box }) => box.left).filter((edge) => edge >= line.right - TOLERANCE_PX);
  return { left: Math.max(...left), right: Math.min(...right) };
}

function linesOf(root: Element | Text): { readonly lines: readonly Line[]; readonly length: number } {
  const lines: { box: DOMRect; readonly start: number }[] = [];
  // Some languages, such as Chinese, have no spaces between words.
  const segmenter = new Intl.Segmenter(undefined, { granularity: "word" });
  const range = document.createRange();
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  let length = 0;
  for (let node = root instanceof Text ? root : texts.nextNode(); node; node = texts.nextNode()) {
    for (const { segment, index } of segmenter.segment((node as Text).data)) {
      if (!segment.trim()) continue;
      range.setStart(node, index);
      range.setEnd(node, index + segment.length);
      const box = [...range.getClientRects()].at(-1);
      const line = lines.at(-1);
      if (box && line && isOnLine(box, line.box)) line.box = union(line.box, box);
      else if (box) lines.push({ box, start: length });
      length += segment.replace(/\s/g, "").length;
    }
  }
  return { lines, length };
}

function isOnLine(word: DOMRect, line: DOMRect): boolean {
  const middle = (word.top + word.bottom) / 2;
  return middle > line.top && middle < line.bottom;
}

/**
 * Splits text runs at offsets that do not count white space. The last offset is the length of the text. Returns
 * undefined if the runs have another length, for example because they include text that CSS generates.
 */
function splitWords(runs: readonly PageSpan[], starts: readonly number[]): PageSpan[][] | undefined {
  const parts: PageSpan[][] = [];
  let length = 0;
  for (const run of runs) {
    let from = 0;
    for (const { index } of run.text.matchAll(/\S/g)) {
      if (length++ !== starts[parts.length]) continue;
      if (index > from) parts.at(-1)?.push({ ...run, text: run.text.slice(from, index).trimEnd() });
      parts.push([]);
      from = index;
    }
    parts.at(-1)?.push({ ...run, text: run.text.slice(from) });
  }
  return length === starts.at(-1) ? parts : undefined;
}
