import type { AppAction } from "./actions";

interface Outcome<Result> {
  /** Pass this as the action's success callback. */
  readonly onDone: (result: Result) => void;
  readonly showError: (reason: string) => void;
}

/**
 * Dispatches an action and waits for its outcome. Use it in the `work` of `useAction`: the component then shows the
 * error itself, instead of the store's notice.
 */
export function dispatchAndWait<Result = void>(
  dispatch: (action: AppAction) => void,
  actionWith: (outcome: Outcome<Result>) => AppAction,
): Promise<Result> {
  return new Promise((onDone, showError) => dispatch(actionWith({ onDone, showError })));
}
