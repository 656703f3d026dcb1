import { reasonOf } from "@shared/errors/reason";
import { useLayoutEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { type NoticeContent, showError, showNotice } from "@/lib/notices/notices";
import { Observable, useObservable } from "@/lib/observable/observable";

export interface Action<Result = unknown> {
  readonly isRunning: boolean;
  /** The error message of the last run; empty if it succeeded or is still running. */
  readonly error: string;
  /** What the last run returned, if it succeeded. */
  readonly result: Result | undefined;
  /** Which of several operations ran last; see `useNamedAction`. */
  readonly name: string | undefined;
  /**
   * Runs `work`. Does nothing while an earlier run is in progress, and never rejects.
   * - `work` gets an attempt id, which stays the same until a run succeeds. Requests that create something must send it
   *   as `attemptId`, so that a retry does not create a duplicate.
   * - `onDone` is called after a success, once the controls are enabled again, but not after unmounting. Close dialogs
   *   and open screens there, not in `work`.
   * - `texts` overrides the options of the same name, for an action with several subjects.
   */
  run(
    work: (attemptId: string) => Promise<Result>,
    onDone?: (result: Result) => void,
    texts?: ActionTexts,
  ): Promise<void>;
  /**
   * Like `run`, but waits if a run is in progress, and replaces a call that is already waiting. Use it to save a whole
   * record that the user may keep changing.
   */
  runNext: Action<Result>["run"];
  clearError(): void;
  /** For an operation with a `key`: discards its last result once it is no longer needed. */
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
  /** Which of several operations this is; see `useNamedAction`. */
  readonly name?: string;
  /** Suppresses the error notice after unmounting, for a read whose result only the component shows. */
  readonly isQuiet?: boolean;
  /** Creates the notice for a success after the component has unmounted, if the user needs to know about it. */
  readonly doneNotice?: (result: Result) => NoticeContent | undefined;
}

/**
 * The busy flag, error and result of an operation that runs once at a time. The run continues after the component has
 * unmounted; a notice then reports its outcome.
 */
export function useAction<Result = unknown>(options: ActionOptions<Result> | string = {}): Action<Result> {
  const given = typeof options === "string" ? { fallbackError: options } : options;
  const { key } = given;
  const [own] = useState(() => new Operation<Result>());
  const operation = key === undefined ? own : sharedOperation<Result>(key);
  const state = useObservable(operation.state);
  const isMounted = useRef(false);
  // Layout effects, so that a failure right after the commit already finds the component unmounted.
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

/** Operations with a key that are running, are shown by a component, or have an outcome that can still be shown. */
const shared = new Map<string, Operation<never>>();

function sharedOperation<Result>(key: string): Operation<Result> {
  const known = shared.get(key) ?? new Operation<never>();
  shared.set(key, known);
  // All users of a key run the same kind of operation, so the result type matches.
  return known as unknown as Operation<Result>;
}

/** Forgets all shared operations at sign-out, so that the next user does not see their outcomes. */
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
  /** The call of `runNext` that waits for the current run to end. */
  #next: (() => Promise<void>) | undefined;
  #closeNotice = () => {};

  mount(key?: string): () => void {
    this.#mounted += 1;
    if (key !== undefined) shared.set(key, this as unknown as Operation<never>);
    return () => {
      this.#mounted -= 1;
      const { isRunning, result } = this.state.get();
      // After a failure, a retry must use the same attempt id, even if the user has closed the error.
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
    this.#closeNotice(); // the notice's "Try again" would undo what this run does
    const { fallbackError = "", title, isQuiet = false, doneNotice } = options;
    this.#attemptId ??= crypto.randomUUID();
    this.state.change({ isRunning: true, error: "", result: undefined, name: options.name });
    try {
      const result = await work(this.#attemptId);
      this.#attemptId = undefined;
      this.state.change({ isRunning: false, result });
      const notice = this.#mounted === 0 && doneNotice?.(result);
      if (notice) showNotice(notice);
      await undefined; // let React render first, so that a closing dialog can return focus to its opener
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
