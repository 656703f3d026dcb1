import type { PageBox } from "../page-snapshot";

export function roundTenth(value: number): number {
  return Math.round(value * 10) / 10;
}

/** Converts viewport coordinates to page coordinates. */
export function pageBox({ left, top, width, height }: DOMRect): PageBox {
  return {
    x: roundTenth(left + scrollX),
    y: roundTenth(top + scrollY),
    w: roundTenth(width),
    h: roundTenth(height),
  };
}

export function isEmpty({ width, height }: DOMRect): boolean {
  return width < 1 || height < 1;
}

/** Returns the range of a text node without surrounding white space. */
export function wordsRange(node: Text): Range {
  const range = document.createRange();
  const { data } = node;
  range.setStart(node, data.length - data.trimStart().length);
  range.setEnd(node, data.trimEnd().length);
  return range;
}

/** The height of the page's content, which is at least the window's height. */
export function pageHeight(): number {
  return Math.max(document.documentElement.scrollHeight, document.body?.scrollHeight ?? 0, innerHeight);
}
