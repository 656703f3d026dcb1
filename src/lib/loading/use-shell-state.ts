import { ignored } from "@shared/errors/ignored";
import { useCallback, useEffect, useState } from "react";
import { LatestValue, useLatestValue } from "./latest-value";

export interface ShellState<State> {
  /** Undefined until the first state arrives. */
  readonly state: State | undefined;
  /** Whether the newest request failed. A state that arrives later clears it. */
  readonly hasFailed: boolean;
  /** Reads the state again. Rejects if that fails. Call it after a change that does not return the new state. */
  reload(): Promise<void>;
  /** Makes a call that returns the new state. Rejects if it fails, even if its response would not have counted. */
  request(call: () => Promise<State | undefined>): Promise<void>;
}

/**
 * State that the desktop shell keeps and pushes. `read` and `subscribe` must be stable. See `LatestValue` for which
 * response counts.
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
