import { type RefObject, useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { useElementSize } from "./use-element-size";

const OVERSCAN_ROWS = 8;
/** Browsers cannot lay out or scroll precisely beyond about this many device pixels. */
const MAX_SCROLL_HEIGHT = 16_000_000;

interface VisibleRows {
  readonly indexes: readonly number[];
  /** The empty space to leave above and below the rendered rows, in pixels. */
  readonly before: number;
  readonly after: number;
}

/**
 * Virtualises rows of equal height, at a cost that does not depend on their number. Rows that exceed the browser's
 * height limit are spread over the scroll range, so such a list scrolls faster and its end stays reachable. The
 * scrolling element needs `overflow-anchor: none`.
 */
export function useVisibleRows(scroller: RefObject<HTMLElement | null>, count: number, rowHeight: number): VisibleRows {
  const { height } = useElementSize(scroller);
  const [scrollTop, setScrollTop] = useState(0);
  useEffect(() => {
    const element = scroller.current;
    if (!element) return;
    // Render within the frame of the scroll event, or a jump would show a blank frame.
    const onScroll = () => flushSync(() => setScrollTop(element.scrollTop));
    element.addEventListener("scroll", onScroll);
    return () => element.removeEventListener("scroll", onScroll);
  }, [scroller]);

  const slots = Math.min(count, Math.floor(MAX_SCROLL_HEIGHT / Math.max(1, devicePixelRatio) / rowHeight));
  // One row short of the real range, because the browser rounds the final scroll position.
  const scrollRange = Math.max(1, (slots - 1) * rowHeight - height);
  const skipped = Math.round(Math.min(1, Math.max(0, scrollTop) / scrollRange) * (count - slots));
  const end = Math.min(slots, Math.ceil((scrollTop + height) / rowHeight) + OVERSCAN_ROWS);
  const start = Math.min(end, Math.max(0, Math.floor(scrollTop / rowHeight) - OVERSCAN_ROWS));
  return {
    indexes: Array.from({ length: end - start }, (_, offset) => skipped + start + offset),
    before: start * rowHeight,
    after: (slots - end) * rowHeight,
  };
}
