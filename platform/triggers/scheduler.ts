/**
 * The longest time between two checks. Timers cannot wait for more than 24 days, and they stand still while the machine
 * sleeps.
 */
const CHECK_MS = 60_000;

/** Calls back when the due time of a key has come. Times are in milliseconds since the epoch. */
export class Scheduler {
  readonly #due = new Map<string, number>();
  readonly #onDue: (key: string, dueAt: number) => void;
  #timer: NodeJS.Timeout | undefined;
  /** When the timer fires; Infinity without a timer. */
  #wakesAt = Number.POSITIVE_INFINITY;

  constructor(onDue: (key: string, dueAt: number) => void) {
    this.#onDue = onDue;
  }

  /** Replaces the due time of a key; null removes it. */
  set(key: string, dueAt: number | null): void {
    if (dueAt === null) this.#due.delete(key);
    else {
      this.#due.set(key, dueAt);
      this.#wakeAt(dueAt);
    }
  }

  stop(): void {
    this.#due.clear();
    clearTimeout(this.#timer);
  }

  #wakeAt(time: number): void {
    const wakesAt = Math.min(time, Date.now() + CHECK_MS);
    if (wakesAt >= this.#wakesAt) return;
    clearTimeout(this.#timer);
    this.#wakesAt = wakesAt;
    this.#timer = setTimeout(() => this.#check(), Math.max(0, wakesAt - Date.now()));
  }

  #check(): void {
    this.#wakesAt = Number.POSITIVE_INFINITY;
    const now = Date.now();
    for (const [key, dueAt] of [...this.#due]) {
      if (dueAt > now) continue;
      this.#due.delete(key);
      this.#onDue(key, dueAt);
    }
    let next = Number.POSITIVE_INFINITY;
    for (const dueAt of this.#due.values()) next = Math.min(next, dueAt);
    if (next < Number.POSITIVE_INFINITY) this.#wakeAt(next);
  }
}
