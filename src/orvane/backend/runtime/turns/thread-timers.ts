import type { LiveThread } from "../threads/live-threads";

const timers = new WeakMap<LiveThread, ThreadTimers>();

export function timersOf(live: LiveThread): ThreadTimers {
  const known = timers.get(live) ?? new ThreadTimers();
  timers.set(live, known);
  return known;
}

/** Named timers for one live thread. At most one runs per name, and all are cleared when the thread closes. */
class ThreadTimers {
  readonly #running = new Map<string, ReturnType<typeof setTimeout>>();
  #haveEnded = false;

  /** Starts the timer unless one with this name is already pending. Returns whether it was started. */
  startUnlessRunning(purpose: string, afterMs: number, work: () => void): boolean {
    if (this.#running.has(purpose)) return false;
    this.restart(purpose, afterMs, work);
    return true;
  }

  /** Starts the timer, replacing a pending one with this name (debounce). */
  restart(purpose: string, afterMs: number, work: () => void): void {
    if (this.#haveEnded) return;
    this.stop(purpose);
    const timer = setTimeout(() => {
      this.#running.delete(purpose);
      work();
    }, afterMs);
    this.#running.set(purpose, timer);
  }

  stop(purpose: string): void {
    clearTimeout(this.#running.get(purpose));
    this.#running.delete(purpose);
  }

  /** Clears all timers and ignores new ones from now on. */
  dispose(): void {
    this.#haveEnded = true;
    for (const purpose of [...this.#running.keys()]) this.stop(purpose);
  }
}
