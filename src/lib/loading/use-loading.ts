import { useCallback, useEffect, useMemo } from "react";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { LatestValue, useLatestValue } from "./latest-value";
import type { Loaded } from "./loaded";

export interface Loading<Value> {
  readonly loaded: Loaded<Value>;
  /** Loads again. Never rejects. */
  reload(): Promise<void>;
  /** Sets the value without loading, for a write that returned the new state. */
  replace(value: Value): void;
}

export interface LoadingOptions {
  readonly isEnabled?: boolean;
  /** When this value changes, the data loads again. The last value stays visible meanwhile. */
  readonly reloadKey?: unknown;
  /** If set, also reloads at this interval while the page is visible, and whenever the window gets focus. */
  readonly pollMs?: number;
  /** The message shown for an error that has none. */
  readonly fallbackError?: string;
}

/**
 * Runs `load` on mount and whenever the function changes, so it must be memoised. Results of earlier functions are
 * ignored.
 */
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

/** Like `useLoading`, for data that is loaded only once. */
export function useLoaded<Value>(load: () => Promise<Value>): Loaded<Value> {
  return useLoading(load).loaded;
}
