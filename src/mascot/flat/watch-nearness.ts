const listeners = new WeakMap<Element, (isNear: boolean) => void>();
let observer: IntersectionObserver | undefined;

/** Tells whenever an element comes near the visible part of the page or leaves it. Answers how to stop that. */
export function watchNearness(element: Element, changed: (isNear: boolean) => void): () => void {
  if (!globalThis.IntersectionObserver) return () => {};
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
    },
    { rootMargin: "200px" },
  );
  listeners.set(element, changed);
  observer.observe(element);
  return () => {
    listeners.delete(element);
    observer?.unobserve(element);
  };
}
