const LINE_HEIGHT_PX = 16;

/**
 * Pixels per unit of a wheel event's deltas, which may be in pixels, lines or pages. `pageHeight` is the scroll
 * container's height.
 */
export function wheelUnitPx({ deltaMode }: Pick<WheelEvent, "deltaMode">, pageHeight: number): number {
  return [1, LINE_HEIGHT_PX, pageHeight][deltaMode] ?? 1;
}
