const PULL_RESISTANCE = 0.5;
const PULL_MAX_PX = 96;
const PULL_TRIGGER_PX = 64;

/** How far the list moves down for a distance that the finger has moved, both in pixels. */
export function pullDistance(travel: number): number {
  return travel <= 0 ? 0 : Math.min(PULL_MAX_PX, travel * PULL_RESISTANCE);
}

/** How close the pull is to refreshing the list: from 0 to 1. */
export function pullProgress(travel: number): number {
  return Math.min(1, pullDistance(travel) / PULL_TRIGGER_PX);
}

/** Whether a movement is a pull, as opposed to a swipe or an unsteady tap. */
export function isVerticalPull(dx: number, dy: number): boolean {
  return dy > 6 && dy > 1.5 * Math.abs(dx);
}
