import { type RefObject, useLayoutEffect, useState } from "react";
import type { Size } from "../model/geometry";

/**
 * Returns the inner size of an element that is mounted together with the caller. It is null until the first
 * measurement, which happens before the first paint.
 */
export function useSize(ref: RefObject<HTMLElement | null>): Size | null {
  const [size, setSize] = useState<Size | null>(null);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return undefined;
    const measure = () => setSize({ width: element.clientWidth, height: element.clientHeight });
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, [ref]);
  return size;
}
