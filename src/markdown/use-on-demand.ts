import { useEffect, useReducer } from "react";

/**
 * Lazily loads a value on first render and returns undefined until it is ready. A failed load is retried when the
 * browser is back online.
 */
export function useOnDemand<Value>(loaded: () => Value | undefined, load: () => Promise<unknown>): Value | undefined {
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const value = loaded();
  const isMissing = value === undefined;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `load` changes on every render; only `isMissing` matters
  useEffect(() => {
    if (!isMissing) return;
    const shown = new AbortController();
    const tryLoad = () => {
      load().then(
        () => !shown.signal.aborted && rerender(),
        () => addEventListener("online", tryLoad, { once: true, signal: shown.signal }),
      );
    };
    tryLoad();
    return () => shown.abort();
  }, [isMissing]);
  return value;
}
