import { type Action, type ActionOptions, type ActionTexts, useAction } from "./use-action";

export interface NamedAction<Name extends string, Result = unknown> extends Pick<Action, "error" | "clearError"> {
  readonly running: Name | undefined;
  /** The name of the action that caused `error`. */
  readonly failed: Name | undefined;
  /** Starts the named action; see `Action.run`. */
  run<Value extends Result>(
    name: Name,
    work: (attemptId: string) => Promise<Value>,
    onDone?: (result: Value) => void,
    texts?: ActionTexts,
  ): Promise<void>;
}

/** Like `useAction`, for a component with several actions that must not run at the same time. */
export function useNamedAction<Name extends string, Result = unknown>(
  options: ActionOptions<Result> | string = {},
): NamedAction<Name, Result> {
  const { isRunning, error, clearError, run, ...action } = useAction(options);
  const name = action.name as Name | undefined; // only `run` below sets the name
  return {
    running: isRunning ? name : undefined,
    failed: error ? name : undefined,
    error,
    clearError,
    run<Value extends Result>(
      next: Name,
      work: (id: string) => Promise<Value>,
      onDone?: (result: Value) => void,
      texts?: ActionTexts,
    ) {
      let finish = () => {};
      const startAttempt = async (attemptId: string) => {
        const result = await work(attemptId);
        finish = () => onDone?.(result);
        return result;
      };
      return run(startAttempt, () => finish(), { ...texts, name: next });
    },
  };
}
