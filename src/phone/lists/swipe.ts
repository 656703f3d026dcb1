const SWIPE_OVERSHOOT_PX = 16;
const RESISTANCE = 1 / 3;
const SWIPE_FLING_VELOCITY = 0.45; // px per ms
const SWIPE_OPEN_FRACTION = 0.4;

/** The state of a row during a swipe. Swiping it to the left reveals its actions, which are `width` pixels wide. */
export interface RowSwipe {
  readonly dx: number;
  readonly width: number;
  /** Whether the actions were revealed before. */
  readonly isOpen: boolean;
}

export function isHorizontalSwipe(dx: number, dy: number): boolean {
  return Math.abs(dx) > 10 && Math.abs(dx) > 1.5 * Math.abs(dy);
}

/** The row's horizontal offset: from 0 to `-width`, and a little further with resistance. */
export function swipeOffset({ dx, width, isOpen }: RowSwipe): number {
  const base = (isOpen ? -width : 0) + dx;
  if (base > 0) return 0;
  return base >= -width ? base : -width - Math.min(SWIPE_OVERSHOOT_PX, (-width - base) * RESISTANCE);
}

/** Whether the released row stays open. A quick swipe decides by its direction, a slow one by its distance. */
export function swipeSettlesOpen(swipe: RowSwipe, elapsedMs: number): boolean {
  if (Math.abs(swipe.dx) / Math.max(1, elapsedMs) > SWIPE_FLING_VELOCITY) return swipe.dx < 0;
  return -swipeOffset(swipe) > SWIPE_OPEN_FRACTION * swipe.width;
}
