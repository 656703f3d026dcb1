import { ignored } from "@shared/errors/ignored";
import { useCallback, useEffect, useState } from "react";
import { LatestValue, useLatestValue } from "./latest-value";

export interface ShellState<State> {
  /** The shell's state; undefined until it first arrives. */
  readonly state: State | undefined;
  /** Whether the newest request failed. A later state clears it. */
  readonly hasFailed: boolean;
  /** Reads the state again, for a change that does not return the new state. Rejects if that fails. */
  reload(): Promise<void>;
  /** Runs a request that returns the new state. Rejects if it fails, even if a newer state has superseded it. */
  request(call: () => Promise<State | undefined>): Promise<void>;
}

/**
 * Subscribes to state that the desktop shell owns and pushes. `read` and `subscribe` must be stable references. See
 * `LatestValue` for the order of responses.
 */
export function useShellState<State>(
  read: () => Promise<State | undefined>,
  subscribe?: (listener: (state: State) => void) => () => void,
): ShellState<State> {
  const [latest] = useState(() => new LatestValue<State | undefined>());
  const request = useCallback(
    async (call: () => Promise<State | undefined>) => {
      await latest.request(call);
    },
    [latest],
  );
  const reload = useCallback(() => request(read), [request, read]);

  useEffect(() => {
    const unsubscribe = subscribe?.((pushed) => latest.set(pushed));
    reload().catch(ignored("`hasFailed` reports it"));
    return () => {
      latest.cancel();
      unsubscribe?.();
    };
  }, [latest, reload, subscribe]);

  const { status, value } = useLatestValue(latest);
  return { state: value, hasFailed: status === "failed", reload, request };
}
