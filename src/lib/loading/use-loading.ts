import { useCallback, useEffect, useMemo } from "react";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { LatestValue, useLatestValue } from "./latest-value";
import type { Loaded } from "./loaded";

export interface Loading<Value> {
  readonly loaded: Loaded<Value>;
  /** Never rejects. */
  reload(): Promise<void>;
  /** Replaces the value, for a write that responds with the new state. */
  replace(value: Value): void;
}

export interface LoadingOptions {
  readonly isEnabled?: boolean;
  /** A change of this value loads again, and keeps the last value meanwhile. */
  readonly reloadKey?: unknown;
  /** Also loads again this often while the page is visible, and whenever the window gets the focus. */
  readonly pollMs?: number;
  /** The reason that is shown for an error without a message. */
  readonly fallbackError?: string;
}

/** Runs `load`, which must be memoised, whenever it changes. Results of earlier functions are dropped. */
export function useLoading<Value>(load: () => Promise<Value>, options: LoadingOptions = {}): Loading<Value> {
  const { isEnabled = true, reloadKey, pollMs, fallbackError } = options;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another `load` reads another subject
  const latest = useMemo(() => new LatestValue<Value>(undefined, fallbackError), [load]);
  const reload = useCallback(() => latest.load(load), [latest, load]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `reloadKey` only triggers the reload
  useEffect(() => {
    if (isEnabled) void reload();
  }, [isEnabled, reload, reloadKey]);
  useEffect(() => {
    if (!isEnabled || pollMs === undefined) return undefined;
    const poll = () => void latest.poll(load);
    const stopPolling = pollWhileVisible(poll, pollMs);
    window.addEventListener("focus", poll);
    return () => {
      stopPolling();
      window.removeEventListener("focus", poll);
    };
  }, [isEnabled, latest, load, pollMs]);
  const replace = useCallback((value: Value) => latest.set(value), [latest]);
  return { loaded: useLatestValue(latest), reload, replace };
}

/** Like `useLoading`, for what is never loaded again. */
export function useLoaded<Value>(load: () => Promise<Value>): Loaded<Value> {
  return useLoading(load).loaded;
}
