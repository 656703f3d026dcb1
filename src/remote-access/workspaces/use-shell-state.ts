import { useCallback, useEffect, useRef, useState } from "react";

export interface ShellState<State> {
  /** Undefined until the first successful read. */
  readonly state: State | undefined;
  /** Whether the newest read failed. */
  readonly hasFailed: boolean;
  /** Rejects if the read fails. Call it after a change. */
  reload(): Promise<void>;
}

/** State that the desktop shell keeps. Only the newest read counts. `read` must be stable. */
export function useShellState<State>(read: () => Promise<State | undefined>): ShellState<State> {
  const [state, setState] = useState<State>();
  const [hasFailed, setFailed] = useState(false);
  const newestRead = useRef(0);

  const reload = useCallback(async () => {
    const current = ++newestRead.current;
    try {
      const answer = await read();
      if (current !== newestRead.current) return;
      setState(answer);
      setFailed(false);
    } catch (failure) {
      if (current === newestRead.current) setFailed(true);
      throw failure;
    }
  }, [read]);

  useEffect(() => {
    reload().catch(() => {}); // `hasFailed` reports it.
    return () => {
      newestRead.current++;
    };
  }, [reload]);

  return { state, hasFailed, reload };
}
