import type { PageRecord } from "../page-snapshot";

/** Returns the scale factor of an element's transform; 1 if the transform also rotates, skews or stretches. */
export function scaleOf({ transform, scale }: CSSStyleDeclaration): number {
  const matrix = new DOMMatrix(transform === "none" ? "" : transform);
  const own = matrix.is2D && matrix.b === 0 && matrix.c === 0 && matrix.a === matrix.d ? matrix.a : 1;
  const factor = own * (scale === "none" ? 1 : Number(scale) || 1);
  return factor > 0 ? factor : 1;
}

/**
 * Multiplies the lengths in the styles of a scaled element and its descendants. Unlike the measured boxes, computed
 * styles do not include transforms.
 */
export function scaleLengths(scaled: PageRecord, scale: number): void {
  if (scale === 1) return;
  const open = [scaled];
  for (let record = open.pop(); record; record = open.pop()) {
    if (record.s) record.s = scaleStyle(record.s, scale);
    if (record.sp)
      record.sp = record.sp.map((span) => ({ ...span, ...(span.style && { style: scaleStyle(span.style, scale) }) }));
    open.push(...(record.k ?? []));
  }
}

function scaleStyle(style: Readonly<Record<string, string>>, scale: number): Record<string, string> {
  const scaled = Object.entries(style).map(([name, value]) => {
    const isLength = !name.endsWith("-image") && name !== "font-family";
    return [
      name,
      isLength ? value.replace(/-?[\d.]+(?:e[+-]?\d+)?(?=px)/g, (length) => `${Number(length) * scale}`) : value,
    ];
  });
  return Object.fromEntries(scaled);
}
