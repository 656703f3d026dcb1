import { ignored } from "@shared/errors/ignored";
import type { AppWindow, WindowPlace } from "../host/app-window";
import { MIN_BOUNDS, MOVE_DEBOUNCE_MS, resolveWindowState } from "./window-state";

/**
 * The browser enforces no minimum window size, so this enlarges a window that is too small once resizing has settled.
 * Returns the listener to call on every move or resize.
 */
export function enforceMinimumSize(window: Pick<AppWindow, "workAreas" | "moveTo">): (place: WindowPlace) => void {
  let timer: NodeJS.Timeout | undefined;
  /**
   * The last corrected size. It is not corrected again, because a tiling window manager restores it immediately, which
   * would cause an endless loop.
   */
  let lastUndone = "";

  async function correctSize({ bounds, state }: WindowPlace): Promise<void> {
    const size = `${bounds.width} ${bounds.height}`;
    if (state !== "normal" || size === lastUndone) return;
    const isTooSmall = bounds.width < MIN_BOUNDS.width || bounds.height < MIN_BOUNDS.height;
    lastUndone = isTooSmall ? size : "";
    if (isTooSmall) await window.moveTo(resolveWindowState(bounds, await window.workAreas()));
  }

  return (place) => {
    clearTimeout(timer);
    timer = setTimeout(() => correctSize(place).catch(ignored("the window is closing")), MOVE_DEBOUNCE_MS);
  };
}
