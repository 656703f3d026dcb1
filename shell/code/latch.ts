/** A flag that callers can await with a timeout. */
export class Latch {
  readonly #waiters = new Set<(isOpen: boolean) => void>();
  #isOpen = false;

  get isOpen(): boolean {
    return this.#isOpen;
  }

  open(): void {
    this.#isOpen = true;
    for (const release of [...this.#waiters]) release(true);
  }

  close(): void {
    this.#isOpen = false;
  }

  /** Resolves to true once the latch is open, and to false after the timeout. */
  async wait(timeoutMs: number): Promise<boolean> {
    if (this.#isOpen) return true;
    return new Promise((resolve) => {
      const release = (isOpen: boolean) => {
        clearTimeout(timer);
        this.#waiters.delete(release);
        resolve(isOpen);
      };
      const timer = setTimeout(release, timeoutMs, false);
      this.#waiters.add(release);
    });
  }
}
