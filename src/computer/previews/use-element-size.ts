import { type RefObject, useLayoutEffect, useState } from "react";

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** The inner size of an element that is always mounted with the caller. It is measured before the first paint. */
export function useElementSize(ref: RefObject<HTMLElement | null>): Size {
  const [width, setWidth] = useState(0);
  const [height, setHeight] = useState(0);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const measureSize = () => {
      // A hidden element keeps its last size, so that its content and scroll position survive.
      if (element.clientWidth === 0) return;
      setWidth(element.clientWidth);
      setHeight(element.clientHeight);
    };
    measureSize();
    const observer = new ResizeObserver(measureSize);
    observer.observe(element);
    return () => observer.disconnect();
  }, [ref]);
  return { width, height };
}
