import { reasonOf } from "@shared/errors/reason";
import { useRef, useState } from "react";

export interface Action {
  readonly isRunning: boolean;
  /** The message of the last run's failure; empty if it succeeded or is still running. */
  readonly error: string;
  /** Does nothing while an earlier run is in progress. Never rejects. */
  run(work: () => Promise<unknown>): Promise<void>;
  clearError(): void;
}

/** The busy flag and error of a control that runs one asynchronous action at a time. */
export function useAction(fallbackError = ""): Action {
  const [state, setState] = useState({ isRunning: false, error: "" });
  const isLocked = useRef(false);
  async function run(work: () => Promise<unknown>) {
    if (isLocked.current) return;
    isLocked.current = true;
    setState({ isRunning: true, error: "" });
    let error = "";
    try {
      await work();
    } catch (failure) {
      error = reasonOf(failure) || fallbackError;
    }
    isLocked.current = false;
    setState({ isRunning: false, error });
  }
  const clearError = () => setState((current) => ({ ...current, error: "" }));
  return { ...state, run, clearError };
}
