/** A sheet closes when it is dragged down further than this distance, or faster than this speed. */
const SHEET_DISMISS_DISTANCE_PX = 120;
const SHEET_DISMISS_SPEED = 0.7; // in px per ms

/** The sheet's vertical offset while it is dragged. It follows the finger only downwards. */
export function sheetDragOffset(startY: number, y: number): number {
  return Math.max(0, y - startY);
}

export function isSheetDismissGesture(distance: number, elapsedMs: number): boolean {
  if (distance <= 0) return false;
  return distance > SHEET_DISMISS_DISTANCE_PX || distance / Math.max(1, elapsedMs) > SHEET_DISMISS_SPEED;
}
