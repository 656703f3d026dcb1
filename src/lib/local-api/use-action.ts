import { reasonOf } from "@shared/errors/reason";
import { useLayoutEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { type NoticeContent, showError, showNotice } from "@/lib/notices/notices";
import { Observable, useObservable } from "@/lib/observable/observable";

export interface Action<Result = unknown> {
  readonly isRunning: boolean;
  /** The message of the last run's failure; empty if it succeeded or is still running. */
  readonly error: string;
  /** What the last run returned, if it succeeded. */
  readonly result: Result | undefined;
  /** Which of several operations the last run was; see `useNamedAction`. */
  readonly name: string | undefined;
  /**
   * Does nothing while an earlier run is in progress. Never rejects. `work` gets the id of this attempt: requests that
   * create something pass it on as `attemptId`, and it stays the same until a run succeeds, so that trying again never
   * creates a second one. `onDone` is called after a success, once the controls are enabled again, unless the component
   * is gone by then: close dialogs and open screens there, not in `work`. `texts` replaces the options of the same
   * name, for an action with several subjects.
   */
  run(
    work: (attemptId: string) => Promise<Result>,
    onDone?: (result: Result) => void,
    texts?: ActionTexts,
  ): Promise<void>;
  /**
   * Like `run`, but during a run it waits for its end, and takes the place of another call that waits. For saving a whole
   * record that the user changes on meanwhile.
   */
  runNext: Action<Result>["run"];
  clearError(): void;
  /** For an operation with a `key`: forgets its last result, which nobody needs any more. */
  clearResult(): void;
}

export type ActionTexts = Pick<ActionOptions, "title" | "fallbackError" | "name">;

export interface ActionOptions<Result = unknown> {
  /** The error text for a failure without a message. */
  readonly fallbackError?: string;
  /**
   * Names the operation and its subject, such as `deploy ${botId} ${path}`. Every component with the same key shows the
   * same run, also one that is mounted later.
   */
  readonly key?: string;
  /** The operation in a few words, shown above the error in a notice. */
  readonly title?: string;
  /** Becomes the `name` of the run. */
  readonly name?: string;
  /** For reading something that only the component wants to show: no notice reports a failure once it is gone. */
  readonly isQuiet?: boolean;
  /** The notice for a success that no component can show any more, if anybody needs to learn of it. */
  readonly doneNotice?: (result: Result) => NoticeContent | undefined;
}

/**
 * The busy flag, error and result of an operation that runs once at a time. The run belongs to the app, not to the
 * component: if nobody shows its outcome any more, a notice does.
 */
export function useAction<Result = unknown>(options: ActionOptions<Result> | string = {}): Action<Result> {
  const given = typeof options === "string" ? { fallbackError: options } : options;
  const { key } = given;
  const [own] = useState(() => new Operation<Result>());
  const operation = key === undefined ? own : sharedOperation<Result>(key);
  const state = useObservable(operation.state);
  const isMounted = useRef(false);
  // Layout effects: a failure that arrives right after the commit must already find the component gone.
  useLayoutEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  useLayoutEffect(() => operation.mount(key), [operation, key]);
  const start =
    (method: "run" | "runNext"): Action<Result>["run"] =>
    (work, onDone, texts) =>
      operation[method](work, { ...given, ...texts }, (result) => isMounted.current && onDone?.(result));
  return {
    ...state,
    run: start("run"),
    runNext: start("runNext"),
    clearError: () => operation.state.change({ error: "" }),
    clearResult: () => operation.state.change({ result: undefined }),
  };
}

type OperationState<Result> = Pick<Action<Result>, "isRunning" | "error" | "result" | "name">;

/** The operations that have a key, while one runs, a component shows it, or its outcome is still of interest. */
const shared = new Map<string, Operation<never>>();

function sharedOperation<Result>(key: string): Operation<Result> {
  const known = shared.get(key) ?? new Operation<never>();
  shared.set(key, known);
  // The key names the kind of operation, so everybody who uses it expects the same result.
  return known as unknown as Operation<Result>;
}

/** For a sign-out: the next user must not see these outcomes. */
export function forgetSharedOperations(): void {
  shared.clear();
}

type RunArguments<Result> = [
  work: (attemptId: string) => Promise<Result>,
  options: ActionOptions<Result>,
  onDone: (result: Result) => void,
];

class Operation<Result> {
  readonly state = new Observable<OperationState<Result>>({
    isRunning: false,
    error: "",
    result: undefined,
    name: undefined,
  });
  #mounted = 0;
  #attemptId: string | undefined;
  /** The call of `runNext` that waits. */
  #next: (() => Promise<void>) | undefined;
  #closeNotice = () => {};

  mount(key?: string): () => void {
    this.#mounted += 1;
    if (key !== undefined) shared.set(key, this as unknown as Operation<never>);
    return () => {
      this.#mounted -= 1;
      const { isRunning, result } = this.state.get();
      // After a failure, trying again must be the same attempt, also if the user has closed the error.
      const isOver = !isRunning && this.#attemptId === undefined && result === undefined;
      if (key !== undefined && this.#mounted === 0 && isOver) shared.delete(key);
    };
  }

  runNext(...call: RunArguments<Result>): Promise<void> {
    if (!this.state.get().isRunning) return this.run(...call);
    return new Promise((resolve) => {
      this.#next = () => this.runNext(...call).then(resolve);
    });
  }

  async run(...[work, options, onDone]: RunArguments<Result>): Promise<void> {
    if (this.state.get().isRunning) return;
    this.#closeNotice(); // its "Try again" would undo what this run does
    const { fallbackError = "", title, isQuiet = false, doneNotice } = options;
    this.#attemptId ??= crypto.randomUUID();
    this.state.change({ isRunning: true, error: "", result: undefined, name: options.name });
    try {
      const result = await work(this.#attemptId);
      this.#attemptId = undefined;
      this.state.change({ isRunning: false, result });
      const notice = this.#mounted === 0 && doneNotice?.(result);
      if (notice) showNotice(notice);
      await undefined; // React renders first, so that a dialog which closes can return the focus to its opener
      onDone(result);
    } catch (failure) {
      const error = reasonOf(failure) || fallbackError;
      this.state.change({ isRunning: false, error });
      if (this.#mounted === 0 && !this.#next && !isQuiet) {
        const tryAgain = { label: translate("common.tryAgain"), run: () => void this.run(work, options, onDone) };
        this.#closeNotice = showError(error, { title, action: tryAgain, shownMs: Number.POSITIVE_INFINITY });
      }
    }
    const next = this.#next;
    this.#next = undefined;
    void next?.();
  }
}
