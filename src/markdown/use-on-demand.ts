import { useEffect, useReducer } from "react";

/**
 * Something that is loaded when it is first drawn; undefined until it is there. Without a connection it is tried again
 * once the connection returns.
 */
export function useOnDemand<Value>(loaded: () => Value | undefined, load: () => Promise<unknown>): Value | undefined {
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  const value = loaded();
  const isMissing = value === undefined;

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is loaded is told by whether it is missing
  useEffect(() => {
    if (!isMissing) return;
    const shown = new AbortController();
    const attempt = () => {
      load().then(
        () => !shown.signal.aborted && drawAgain(),
        () => addEventListener("online", attempt, { once: true, signal: shown.signal }),
      );
    };
    attempt();
    return () => shown.abort();
  }, [isMissing]);
  return value;
}
