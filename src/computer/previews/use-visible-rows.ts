import { clamp } from "@shared/values/clamp";
import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { flushSync } from "react-dom";
import { selectionEndRows } from "@/lib/text/selected-rows";
import { useElementSize } from "./use-element-size";

const OVERSCAN_ROWS = 8;
/** The maximum scroll height, in device pixels. Beyond about this, browsers cannot lay out or scroll precisely. */
const MAX_SCROLL_HEIGHT = 16_000_000;
/** The minimum distance of a jump, in pixels per scroll event. */
const MIN_JUMP = 3000;

const NO_ROWS: readonly number[] = [];

interface VisibleRows {
  readonly indexes: readonly number[];
  /** The visible rows, and those outside the view in which the selection begins or ends (`isHeld`). */
  readonly rows: readonly { readonly index: number; readonly isHeld: boolean }[];
  /** The empty space to leave above and below the rendered rows, in pixels. */
  readonly before: number;
  readonly after: number;
}

/** The classes of a held row. They take it out of the layout; the list must be positioned. */
export const HELD_ROW = "absolute w-0 overflow-hidden";

/**
 * Virtualises rows of equal height, at a cost that does not depend on their number. The scrolling element needs
 * `overflow-anchor: none`.
 *
 * Browsers limit an element's height, so a very long list has more rows than fit into it: the excess rows. A jump, such
 * as a drag of the scroll bar, then skips a proportional share of them, while the wheel and the keys still pass every
 * row.
 */
export function useVisibleRows(scroller: RefObject<HTMLElement | null>, count: number, rowHeight: number): VisibleRows {
  const { height } = useElementSize(scroller);
  /** `share`: the part of the excess rows that is skipped above the visible ones, from 0 to 1. */
  const [position, setPosition] = useState({ scrollTop: 0, share: 0, selected: NO_ROWS });
  const slots = Math.min(count, Math.floor(MAX_SCROLL_HEIGHT / Math.max(1, devicePixelRatio) / rowHeight));
  // One row short of the real range, because the browser rounds the final scroll position.
  const scrollRange = Math.max(1, (slots - 1) * rowHeight - height);

  /**
   * Limits the share so that it approaches 0 at the top and 1 at the bottom. Both ends can then be reached without a
   * jump.
   */
  function withinBounds(share: number, scrollTop: number): number {
    const progress = clamp(scrollTop / scrollRange, 0, 1);
    return clamp(share, 2 * progress - 1, Math.min(1, 2 * progress));
  }
  const handleScroll = useEffectEvent((scrollTop: number) => {
    const isJump = Math.abs(scrollTop - position.scrollTop) > MIN_JUMP;
    const share = withinBounds(isJump ? scrollTop / scrollRange : position.share, scrollTop);
    const selected = selectionEndRows(scroller.current);
    // Render within the frame of the scroll event, or a jump would show a blank frame.
    flushSync(() => setPosition({ scrollTop, share, selected }));
  });
  useEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const listener = () => handleScroll(element.scrollTop);
    element.addEventListener("scroll", listener);
    return () => element.removeEventListener("scroll", listener);
  }, [scroller]);

  const { scrollTop } = position;
  const skipped = Math.round(withinBounds(position.share, scrollTop) * (count - slots));
  const end = Math.min(slots, Math.ceil((scrollTop + height) / rowHeight) + OVERSCAN_ROWS);
  const start = Math.min(end, Math.max(0, Math.floor(scrollTop / rowHeight) - OVERSCAN_ROWS));
  const indexes = Array.from({ length: end - start }, (_, offset) => skipped + start + offset);
  const held = position.selected.filter((row) => row >= 0 && row < count && !indexes.includes(row));
  return {
    indexes,
    rows: [...indexes, ...held].sort((a, b) => a - b).map((index) => ({ index, isHeld: held.includes(index) })),
    before: start * rowHeight,
    after: (slots - end) * rowHeight,
  };
}
