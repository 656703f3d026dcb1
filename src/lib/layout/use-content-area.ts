import { useLayoutEffect, useState } from "react";

/** The horizontal position and width of the area beside the sidebar, in pixels. */
export function useContentArea(): { readonly left: number; readonly width: number } {
  const [area, setArea] = useState({ left: 0, width: window.innerWidth });
  useLayoutEffect(() => {
    const sidebar = document.querySelector("aside[data-sidebar]");
    const measureArea = () => {
      const left = sidebar?.getBoundingClientRect().right ?? 0;
      setArea({ left, width: window.innerWidth - left });
    };
    const observer = new ResizeObserver(measureArea);
    if (sidebar) observer.observe(sidebar);
    window.addEventListener("resize", measureArea);
    return () => {
      observer.disconnect();
      window.removeEventListener("resize", measureArea);
    };
  }, []);
  return area;
}
