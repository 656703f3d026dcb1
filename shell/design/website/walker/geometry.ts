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

/**
 * Returns how an element is rotated and mirrored, and the box that it would have otherwise; undefined if it is neither.
 * For a drawing, this includes its ancestors, such as a rotated button around an arrow.
 */
export function rotationOf(element: Element): { readonly box: PageBox; readonly transform: string } | undefined {
  const isDrawing = element instanceof SVGSVGElement;
  if (!isDrawing && !(element instanceof HTMLElement)) return undefined;
  const { transform, rotate } = getComputedStyle(element);
  const { a, b, c, d, is2D } = isDrawing
    ? DOMMatrix.fromMatrix(element.getScreenCTM() ?? undefined)
    : new DOMMatrix(transform === "none" ? "" : transform);
  const flip = a * d - b * c < 0 ? -1 : 1;
  const own = isDrawing ? 0 : Number.parseFloat(rotate) || 0;
  const degrees = roundTenth((Math.atan2(flip * b, flip * a) * 180) / Math.PI + own);
  const turned = [degrees % 360 !== 0 && `rotate(${degrees}deg)`, flip < 0 && "scaleX(-1)"].filter(Boolean).join(" ");
  if (!is2D || !turned) return undefined;
  const { left, top, width, height } = element.getBoundingClientRect();
  const [ownWidth, ownHeight] = isDrawing
    ? [element.clientWidth, element.clientHeight]
    : [element.offsetWidth, element.offsetHeight];
  const x = left + (width - ownWidth) / 2;
  const y = top + (height - ownHeight) / 2;
  return { box: pageBox(new DOMRect(x, y, ownWidth, ownHeight)), transform: turned };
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
