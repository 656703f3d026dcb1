import { useCallback, useEffect, useState } from "react";
import { createResponseOrder } from "./response-order";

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
 * State that the desktop shell keeps. The newest request wins, and a state that the shell pushes meanwhile beats its
 * response. `read` and `subscribe` must be stable.
 */
export function useShellState<State>(
  read: () => Promise<State | undefined>,
  subscribe?: (listener: (state: State) => void) => () => void,
): ShellState<State> {
  const [state, setState] = useState<State>();
  const [hasFailed, setFailed] = useState(false);
  const [order] = useState(createResponseOrder);

  const request = useCallback(
    async (call: () => Promise<State | undefined>) => {
      const isCurrent = order.begin();
      try {
        const next = await call();
        if (!isCurrent()) return;
        setState(next);
        setFailed(false);
      } catch (failure) {
        if (isCurrent()) setFailed(true);
        throw failure;
      }
    },
    [order],
  );
  const reload = useCallback(() => request(read), [request, read]);

  useEffect(() => {
    const unsubscribe = subscribe?.((pushed) => {
      order.supersede();
      setState(pushed);
      setFailed(false);
    });
    reload().catch(() => {}); // `hasFailed` reports it.
    return () => {
      order.supersede();
      unsubscribe?.();
    };
  }, [order, reload, subscribe]);

  return { state, hasFailed, reload, request };
}
