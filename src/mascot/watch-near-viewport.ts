const listeners = new WeakMap<Element, (isNear: boolean) => void>();
let observer: IntersectionObserver | undefined;

/**
 * Calls the listener when an element comes within 200 px of the viewport or leaves that range. Returns the unsubscribe
 * function.
 */
export function watchNearViewport(element: Element, listener: (isNear: boolean) => void): () => void {
  if (!globalThis.IntersectionObserver) return () => {};
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
    },
    { rootMargin: "200px" },
  );
  listeners.set(element, listener);
  observer.observe(element);
  return () => {
    listeners.delete(element);
    observer?.unobserve(element);
  };
}
