import { useState } from "react";
import { type Action, type ActionOptions, useAction } from "./use-action";

export interface NamedAction<Name extends string, Result = unknown> extends Pick<Action, "error" | "clearError"> {
  readonly running: Name | undefined;
  /** The action that `error` is about. */
  readonly failed: Name | undefined;
  /** Like `Action.run`. */
  run(name: Name, ...call: Parameters<Action<Result>["run"]>): Promise<void>;
}

/** Like `useAction`, for a component with several actions that must not run at the same time. */
export function useNamedAction<Name extends string, Result = unknown>(
  options: ActionOptions<Result> | string = {},
): NamedAction<Name, Result> {
  const { isRunning, error, clearError, run } = useAction(options);
  const [name, setName] = useState<Name>();
  return {
    running: isRunning ? name : undefined,
    failed: error ? name : undefined,
    error,
    clearError,
    run: (next, work, onDone) =>
      run((attemptId) => {
        setName(next);
        return work(attemptId);
      }, onDone),
  };
}
