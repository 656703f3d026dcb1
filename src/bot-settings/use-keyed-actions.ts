import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";

export interface KeyedActions {
  /** The message of the last failure; the next run clears it. */
  readonly error: string;
  isRunning(key: string): boolean;
  /** Never rejects. */
  run(key: string, work: () => Promise<unknown>, fallbackError?: string): Promise<void>;
}

/** Like `useAction`, for a list whose rows can be busy at the same time. */
export function useKeyedActions(): KeyedActions {
  const [running, setRunning] = useState<readonly string[]>([]);
  const [error, setError] = useState("");
  return {
    error,
    isRunning: (key) => running.includes(key),
    async run(key, work, fallbackError = "That did not work.") {
      setRunning((keys) => [...keys, key]);
      setError("");
      await work().catch((failure: unknown) => setError(reasonOf(failure) || fallbackError));
      setRunning((keys) => keys.filter((other) => other !== key));
    },
  };
}
