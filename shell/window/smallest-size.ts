import type { AppWindow, WindowPlace } from "../host/app-window";
import { resolveBounds, SETTLING_MS, SMALLEST_SIZE } from "./window-state";

/**
 * The browser lets its window be made as small as anybody likes: one that has come to rest too small is made large
 * enough again. Answers what is to be told of each move.
 */
export function keepLargeEnough(window: Pick<AppWindow, "workAreas" | "moveTo">): (place: WindowPlace) => void {
  let timer: NodeJS.Timeout | undefined;
  /** A system that tiles its windows puts the same size back, and has the last word. */
  let lastUndone = "";

  async function settled({ bounds, state }: WindowPlace): Promise<void> {
    const size = `${bounds.width} ${bounds.height}`;
    if (state !== "normal" || size === lastUndone) return;
    const isTooSmall = bounds.width < SMALLEST_SIZE.width || bounds.height < SMALLEST_SIZE.height;
    lastUndone = isTooSmall ? size : "";
    if (isTooSmall) await window.moveTo(resolveBounds(bounds, await window.workAreas()));
  }

  return (place) => {
    clearTimeout(timer);
    timer = setTimeout(() => settled(place).catch(() => {}), SETTLING_MS); // it is being closed
  };
}
