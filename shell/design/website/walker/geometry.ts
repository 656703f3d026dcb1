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

/** Returns the rotation of an element, and the box that it would have without it; undefined if it is not rotated. */
export function rotationOf(element: Element): { readonly box: PageBox; readonly transform: string } | undefined {
  if (!(element instanceof HTMLElement)) return undefined;
  const { transform, rotate } = getComputedStyle(element);
  const { a, b, c, d, is2D } = new DOMMatrix(transform === "none" ? "" : transform);
  const isMirrored = a * d - b * c <= 0;
  const degrees = roundTenth((Math.atan2(b, a) * 180) / Math.PI + (Number.parseFloat(rotate) || 0));
  if (!is2D || isMirrored || degrees % 360 === 0) return undefined;
  const { left, top, width, height } = element.getBoundingClientRect();
  const { offsetWidth, offsetHeight } = element;
  const x = left + (width - offsetWidth) / 2;
  const y = top + (height - offsetHeight) / 2;
  return { box: pageBox(new DOMRect(x, y, offsetWidth, offsetHeight)), transform: `rotate(${degrees}deg)` };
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
