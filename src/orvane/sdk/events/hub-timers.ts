import { type StartTimer, startTimer } from "../until-stopped";

/** The event hub's clock, replaceable in tests. */
export interface HubTimers {
  readonly now: () => number;
  readonly start: StartTimer;
}

export const defaultHubTimers: HubTimers = { now: () => Date.now(), start: startTimer };

export interface Watchdog {
  heard(): void;
  stop(): void;
}

/** Calls `onSilence` after `silenceMs` without a `reset`. Resetting is cheap, because it does not restart the timer. */
export function startWatchdog(timers: HubTimers, silenceMs: number, onSilence: () => void): Watchdog {
  let heardAt = timers.now();
  let cancel = timers.start(check, silenceMs);
  return {
    heard() {
      heardAt = timers.now();
    },
    stop: () => cancel(),
  };

  function check(): void {
    const left = heardAt + silenceMs - timers.now();
    if (left > 0) cancel = timers.start(check, left);
    else onSilence();
  }
}
