import { useCallback, useSyncExternalStore } from "react";

/** Tracks whether the window is narrower than `width` pixels. */
export function useIsNarrowerThan(width: number): boolean {
  const condition = `(width < ${width}px)`;
  const watch = useCallback(
    (changed: () => void) => {
      const query = matchMedia(condition);
      query.addEventListener("change", changed);
      return () => query.removeEventListener("change", changed);
    },
    [condition],
  );
  return useSyncExternalStore(watch, () => matchMedia(condition).matches);
}
