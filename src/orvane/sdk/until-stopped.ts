/** Waits for work, but no longer than until the signal stops; then fails with the signal's reason. */
export function untilStopped<Value>(work: Promise<Value>, signal: AbortSignal): Promise<Value> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(signal.reason);
    if (signal.aborted) return stop();
    signal.addEventListener("abort", stop, { once: true });
    const settle = () => signal.removeEventListener("abort", stop);
    work.then(
      (value) => {
        settle();
        resolve(value);
      },
      (problem) => {
        settle();
        reject(problem);
      },
    );
  });
}

/** Calls back after so many milliseconds, and gives the way to cancel it. */
export type StartTimer = (callback: () => void, milliseconds: number) => () => void;

export const startTimer: StartTimer = (callback, milliseconds) => {
  const timer = setTimeout(callback, milliseconds);
  return () => clearTimeout(timer);
};

/** Pauses; a signal that stops ends the pause at once, without a failure. */
export function pause(milliseconds: number, signal?: AbortSignal, start = startTimer): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      cancel();
      signal?.removeEventListener("abort", end);
      resolve();
    };
    const cancel = start(end, milliseconds);
    if (signal?.aborted) end();
    else signal?.addEventListener("abort", end);
  });
}
