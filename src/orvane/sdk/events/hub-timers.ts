import { type StartTimer, startTimer } from "../abortable";

/** The event hub's clock, replaceable in tests. */
export interface HubTimers {
  readonly now: () => number;
  readonly start: StartTimer;
}

export const defaultHubTimers: HubTimers = { now: () => Date.now(), start: startTimer };

export interface Watchdog {
  reset(): void;
  stop(): void;
}

/** Calls `onSilence` after `silenceMs` without a `reset`. Resetting is cheap, because it does not restart the timer. */
export function startWatchdog(timers: HubTimers, silenceMs: number, onSilence: () => void): Watchdog {
  let resetAt = timers.now();
  let cancel = timers.start(checkSilence, silenceMs);
  return {
    reset() {
      resetAt = timers.now();
    },
    stop: () => cancel(),
  };

  function checkSilence(): void {
    const left = resetAt + silenceMs - timers.now();
    if (left > 0) cancel = timers.start(checkSilence, left);
    else onSilence();
  }
}
