import { type RefObject, useLayoutEffect, useRef } from "react";

/** Within this distance of the end, in pixels, the element counts as scrolled to the end. */
const NEAR_END = 80;

/**
 * Keeps the end of a scrolling element in view while its content grows, unless the user has scrolled up to read. A
 * change of `reason` scrolls back to the end. `content` is the element's only child.
 */
export function useFollowEnd(
  scroller: RefObject<HTMLElement | null>,
  content: RefObject<HTMLElement | null>,
  reason: unknown,
): void {
  const isFollowing = useRef(true);

  useLayoutEffect(() => {
    const [outer, inner] = [scroller.current, content.current];
    if (!outer || !inner) return undefined;
    let lastTop = 0;
    const watchScroll = () => {
      const isNearEnd = outer.scrollHeight - outer.clientHeight - outer.scrollTop < NEAR_END;
      // Growing content also increases the distance to the end, but only the user can scroll up.
      if (isNearEnd || outer.scrollTop < lastTop) isFollowing.current = isNearEnd;
      lastTop = outer.scrollTop;
    };
    const resizes = new ResizeObserver(() => {
      if (isFollowing.current) outer.scrollTop = outer.scrollHeight;
    });
    resizes.observe(outer);
    resizes.observe(inner);
    outer.addEventListener("scroll", watchScroll, { passive: true });
    return () => {
      resizes.disconnect();
      outer.removeEventListener("scroll", watchScroll);
    };
  }, [scroller, content]);

  useLayoutEffect(() => {
    if (!reason || !scroller.current) return;
    isFollowing.current = true;
    scroller.current.scrollTop = scroller.current.scrollHeight;
  }, [scroller, reason]);
}
