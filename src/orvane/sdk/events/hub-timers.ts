import { type StartTimer, startTimer } from "../until-stopped";

/** The clock of an event hub; tests bring their own. */
export interface HubTimers {
  readonly now: () => number;
  readonly start: StartTimer;
}

export const defaultHubTimers: HubTimers = { now: () => Date.now(), start: startTimer };

export interface Watchdog {
  heard(): void;
  stop(): void;
}

/** Calls back when nothing has been heard for so long. One timer serves however often something is heard. */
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
