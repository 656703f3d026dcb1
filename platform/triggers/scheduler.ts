/**
 * The longest time between two checks. Timers cannot wait for more than 24 days, and they stop while the machine
 * sleeps.
 */
const CHECK_MS = 60_000;

/** Calls a callback when the due time of a key has passed. Times are in milliseconds since the epoch. */
export class Scheduler {
  readonly #due = new Map<string, number>();
  readonly #onDue: (key: string, dueAt: number) => void;
  #timer: NodeJS.Timeout | undefined;
  /** The earliest due time of all keys. */
  #earliest = Number.POSITIVE_INFINITY;

  constructor(onDue: (key: string, dueAt: number) => void) {
    this.#onDue = onDue;
  }

  /** Replaces the due time of a key; null removes it. */
  schedule(key: string, dueAt: number | null): void {
    this.#due.delete(key);
    if (dueAt === null) return;
    this.#due.set(key, dueAt);
    if (dueAt >= this.#earliest) return;
    this.#earliest = dueAt;
    this.#startTimer();
  }

  stop(): void {
    this.#due.clear();
    clearTimeout(this.#timer);
  }

  #startTimer(): void {
    clearTimeout(this.#timer);
    if (this.#earliest === Number.POSITIVE_INFINITY) return;
    const pause = Math.min(Math.max(0, this.#earliest - Date.now()), CHECK_MS);
    this.#timer = setTimeout(() => this.#reportDue(), pause);
  }

  #reportDue(): void {
    const now = Date.now();
    if (now >= this.#earliest) {
      const due = [...this.#due].filter(([, dueAt]) => dueAt <= now);
      for (const [key] of due) this.#due.delete(key);
      this.#earliest = Number.POSITIVE_INFINITY;
      for (const dueAt of this.#due.values()) this.#earliest = Math.min(this.#earliest, dueAt);
      for (const [key, dueAt] of due) this.#report(key, dueAt);
    }
    this.#startTimer();
  }

  /** An error, for example because the disk is full, must not end the process or the schedule. */
  #report(key: string, dueAt: number): void {
    try {
      this.#onDue(key, dueAt);
    } catch (error) {
      console.error(`[platform] ${key} is tried again in a minute:`, error);
      this.schedule(key, Date.now() + CHECK_MS);
    }
  }
}
