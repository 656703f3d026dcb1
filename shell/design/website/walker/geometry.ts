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
 * Returns how an element appears rotated or mirrored on the page, and its box without that; undefined if it is neither.
 * The transforms of its ancestors count too, for example that of a rotated button around an arrow icon.
 */
export function rotationOf(element: Element): { readonly box: PageBox; readonly transform: string } | undefined {
  const isDrawing = element instanceof SVGSVGElement;
  if (!isDrawing && !(element instanceof HTMLElement)) return undefined;
  const { a, b, c, d } = isDrawing
    ? DOMMatrix.fromMatrix(element.getScreenCTM() ?? undefined)
    : transformOnPage(element);
  const flip = a * d - b * c < 0 ? -1 : 1;
  const angle = Math.atan2(flip * b, flip * a);
  const degrees = roundTenth((angle * 180) / Math.PI);
  const turned = [degrees % 360 !== 0 && `rotate(${degrees}deg)`, flip < 0 && "scaleX(-1)"].filter(Boolean).join(" ");
  const [ownWidth, ownHeight] = isDrawing
    ? [element.clientWidth, element.clientHeight]
    : [element.offsetWidth, element.offsetHeight];
  const ownSize = (ownWidth + ownHeight) * (Math.abs(Math.cos(angle)) + Math.abs(Math.sin(angle)));
  if (!turned || ownSize === 0) return undefined;
  const { left, top, width, height } = element.getBoundingClientRect();
  const scale = (width + height) / ownSize; // The element or an ancestor can also be scaled.
  const [w, h] = [ownWidth * scale, ownHeight * scale];
  return { box: pageBox(new DOMRect(left + (width - w) / 2, top + (height - h) / 2, w, h)), transform: turned };
}

/**
 * Returns the combined transform of an element and its ancestors. A picture that is rotated back inside a tilted frame,
 * for example, is upright on the page. Returns the identity if the element itself is neither rotated nor mirrored, or
 * if its transform is three-dimensional.
 */
function transformOnPage(element: Element): DOMMatrix {
  let matrix = ownTransform(element);
  const isTurned = matrix.b !== 0 || matrix.a < 0 || matrix.d < 0;
  if (!matrix.is2D || !isTurned) return new DOMMatrix();
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    matrix = ownTransform(parent).multiply(matrix);
  }
  return matrix;
}

function ownTransform(element: Element): DOMMatrix {
  const { transform, rotate } = getComputedStyle(element);
  const own = new DOMMatrix(transform === "none" ? "" : transform);
  return new DOMMatrix().rotate(Number.parseFloat(rotate) || 0).multiply(own);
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
