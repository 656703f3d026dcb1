import type { PageBox } from "../page-snapshot";

export function roundTenth(value: number): number {
  return Math.round(value * 10) / 10;
}

/** Converts a rectangle of the window to page coordinates. */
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

/** The words of a text node without the white space around them. */
export function wordsRange(node: Text): Range {
  const range = document.createRange();
  const { data } = node;
  range.setStart(node, data.length - data.trimStart().length);
  range.setEnd(node, data.trimEnd().length);
  return range;
}

/** The largest height that the page itself reports. A page is at least as tall as its window. */
export function pageHeight(): number {
  return Math.max(document.documentElement.scrollHeight, document.body?.scrollHeight ?? 0, innerHeight);
}
