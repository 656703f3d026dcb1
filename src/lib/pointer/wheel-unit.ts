const LINE_HEIGHT_PX = 16;

/** The pixels that one unit of a wheel event's deltas stands for. `pageHeight` is that of what it scrolls. */
export function wheelUnitPx({ deltaMode }: Pick<WheelEvent, "deltaMode">, pageHeight: number): number {
  return [1, LINE_HEIGHT_PX, pageHeight][deltaMode] ?? 1;
}
