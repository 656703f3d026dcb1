import { type RefObject, useEffect, useState } from "react";

const MARGIN = "320px 0px";

/** Whether an element has come near the part of the page that is seen. Once it has, it stays so. */
export function useNearViewport(element: RefObject<Element | null>): boolean {
  const [isNear, setNear] = useState(() => !("IntersectionObserver" in globalThis));
  useEffect(() => {
    if (isNear || !element.current) return undefined;
    // The margin has to count for the lists that the element scrolls in, too.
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
