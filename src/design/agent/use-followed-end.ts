import { type RefObject, useLayoutEffect, useRef } from "react";

const END_MARGIN_PX = 32;

/**
 * Keeps the end of a growing list in view, unless the user has scrolled up. A new `signal` scrolls to the end again.
 * The list must be the scroller's first child.
 */
export function useFollowedEnd(scroller: RefObject<HTMLElement | null>, signal: unknown): void {
  const isFollowing = useRef(true);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new signal is the reason to scroll
  useLayoutEffect(() => {
    isFollowing.current = true;
    scroller.current?.scrollTo({ top: scroller.current.scrollHeight });
  }, [scroller, signal]);

  useLayoutEffect(() => {
    const element = scroller.current;
    const list = element?.firstElementChild;
    if (!element || !list) return undefined;
    const observer = new ResizeObserver(() => {
      if (isFollowing.current) element.scrollTop = element.scrollHeight;
    });
    let lastTop = element.scrollTop;
    const handleScroll = () => {
      // The scroll event is delayed, so the list may have grown again. Only an upward movement therefore counts as
      // scrolling away.
      const isAtEnd = element.scrollHeight - element.scrollTop - element.clientHeight < END_MARGIN_PX;
      if (isAtEnd || element.scrollTop < lastTop) isFollowing.current = isAtEnd;
      lastTop = element.scrollTop;
    };
    observer.observe(element);
    observer.observe(list);
    element.addEventListener("scroll", handleScroll, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener("scroll", handleScroll);
    };
  }, [scroller]);
}
