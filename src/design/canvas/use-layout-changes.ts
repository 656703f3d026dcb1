import { type RefObject, useLayoutEffect } from "react";
import { type Canvas, markLayoutChanged } from "./canvas-state";
import { targetAt } from "./measure";

/** Updates the canvas state when the canvas changes its size, a font or image has loaded, or text is typed. */
export function useLayoutChanges(canvas: Canvas, ref: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const observer = new ResizeObserver(() =>
      canvas.state.set({ size: { width: element.clientWidth, height: element.clientHeight } }),
    );
    observer.observe(element);

    const listeners = new AbortController();
    const options = { capture: true, signal: listeners.signal };
    const onLayoutChange = ({ target }: Event) => {
      const isBoardPicture = target instanceof HTMLImageElement && !targetAt(target)?.leaf;
      if (!isBoardPicture) markLayoutChanged(canvas);
    };
    for (const type of ["load", "error", "animationend", "input"])
      element.addEventListener(type, onLayoutChange, options);
    document.fonts.addEventListener("loadingdone", onLayoutChange, options);
    return () => {
      observer.disconnect();
      listeners.abort();
    };
  }, [canvas, ref]);
}
