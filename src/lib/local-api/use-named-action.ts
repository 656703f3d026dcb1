import { useState } from "react";
import { type Action, useAction } from "./use-action";

export interface NamedAction<Name extends string> extends Pick<Action, "error" | "clearError"> {
  readonly running: Name | undefined;
  /** The action that `error` is about. */
  readonly failed: Name | undefined;
  /** Does nothing while an earlier run is in progress. Never rejects. */
  run(name: Name, work: () => Promise<unknown>): Promise<void>;
}

/** Like `useAction`, for a component with several actions that must not run at the same time. */
export function useNamedAction<Name extends string>(fallbackError = ""): NamedAction<Name> {
  const { isRunning, error, clearError, run } = useAction(fallbackError);
  const [name, setName] = useState<Name>();
  return {
    running: isRunning ? name : undefined,
    failed: error ? name : undefined,
    error,
    clearError,
    run: (next, work) =>
      run(() => {
        setName(next);
        return work();
      }),
  };
}
