import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from "react";
import { type Beside, type Box, placeBeside } from "@/lib/overlays/placement";

/** Keeps a fixed panel beside its anchor and inside the window during scrolling and resizing. */
export function usePlacement(
  panel: RefObject<HTMLElement | null>,
  anchorBox: () => Box | undefined,
  beside: Beside,
): void {
  const placePanel = useEffectEvent(() => {
    const element = panel.current;
    const box = anchorBox();
    if (!element || !box) return;
    element.style.setProperty("--anchor-width", `${box.width}px`);
    const size = { width: element.offsetWidth, height: element.offsetHeight };
    const { left, top, side } = placeBeside(box, size, { width: innerWidth, height: innerHeight }, beside);
    element.style.left = `${left}px`;
    element.style.top = `${top}px`;
    element.dataset.side = side;
  });
  useLayoutEffect(() => placePanel());
  useEffect(() => {
    const reposition = () => placePanel();
    const resized = new ResizeObserver(reposition);
    if (panel.current) resized.observe(panel.current);
    window.addEventListener("resize", reposition);
    window.addEventListener("scroll", reposition, true);
    return () => {
      resized.disconnect();
      window.removeEventListener("resize", reposition);
      window.removeEventListener("scroll", reposition, true);
    };
  }, [panel]);
}
