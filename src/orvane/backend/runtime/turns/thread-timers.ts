import type { LiveThread } from "../threads/live-threads";

const timers = new WeakMap<LiveThread, ThreadTimers>();

/** The timers of a live thread. */
export function timersOf(live: LiveThread): ThreadTimers {
  const known = timers.get(live) ?? new ThreadTimers();
  timers.set(live, known);
  return known;
}

/** Timers that each have a purpose: there is never a second one of a kind, and they end with the thread. */
class ThreadTimers {
  readonly #running = new Map<string, ReturnType<typeof setTimeout>>();
  #haveEnded = false;

  /** Does the work after so long, unless some is due already for the same purpose; answers which. */
  once(purpose: string, afterMs: number, work: () => void): boolean {
    if (this.#running.has(purpose)) return false;
    this.restart(purpose, afterMs, work);
    return true;
  }

  /** Does the work after so long, counted from now. */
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

  /** Stops all of them, and takes no new ones. */
  end(): void {
    this.#haveEnded = true;
    for (const purpose of [...this.#running.keys()]) this.stop(purpose);
  }
}
