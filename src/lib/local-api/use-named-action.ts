import { type Action, type ActionOptions, useAction } from "./use-action";

export interface NamedAction<Name extends string> extends Pick<Action, "error" | "clearError"> {
  readonly running: Name | undefined;
  /** The action that `error` is about. */
  readonly failed: Name | undefined;
  /** Like `Action.run`. */
  run(name: Name, work: Parameters<Action["run"]>[0], onDone?: Parameters<Action["run"]>[1]): Promise<void>;
}

/** Like `useAction`, for a component with several actions that must not run at the same time. */
export function useNamedAction<Name extends string>(options: ActionOptions | string = {}): NamedAction<Name> {
  const { isRunning, error, clearError, run, ...action } = useAction(options);
  const name = action.name as Name | undefined; // only `run` below sets it
  return {
    running: isRunning ? name : undefined,
    failed: error ? name : undefined,
    error,
    clearError,
    run: (next, work, onDone) => run(work, onDone, next),
  };
}
