import { type RefObject, useEffect, useState } from "react";

const IMAGE_NEAR_VIEWPORT_PX = 320;
const MARGIN = `${IMAGE_NEAR_VIEWPORT_PX}px 0px`;

/** Whether the element has come near the viewport. Once true, it stays true. */
export function useNearViewport(element: RefObject<Element | null>): boolean {
  const [isNear, setNear] = useState(() => !("IntersectionObserver" in globalThis));
  useEffect(() => {
    if (isNear || !element.current) return undefined;
    // `scrollMargin` applies the margin to nested scroll containers too.
    const options = { rootMargin: MARGIN, scrollMargin: MARGIN };
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && setNear(true),
      options,
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, isNear]);
  return isNear;
}
