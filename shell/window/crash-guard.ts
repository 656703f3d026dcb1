const RELOAD_AFTER_MS = 500;
const CALM_AFTER_MS = 60_000;

interface Ways {
  readonly reload: () => void;
  /** Shows something plain in the place of the page. */
  readonly leaveDown: () => void;
}

/**
 * Brings a page back whose process has died, once: a page that dies again within a minute of its start would go on
 * dying, and is left down.
 */
export class CrashGuard {
  readonly #ways: Ways;
  #hasReloaded = false;
  #calm: NodeJS.Timeout | undefined;

  constructor(ways: Ways) {
    this.#ways = ways;
  }

  crashed(): void {
    clearTimeout(this.#calm);
    setTimeout(this.#hasReloaded ? this.#ways.leaveDown : this.#ways.reload, RELOAD_AFTER_MS);
    this.#hasReloaded = true;
  }

  loaded(): void {
    clearTimeout(this.#calm);
    this.#calm = setTimeout(() => {
      this.#hasReloaded = false;
    }, CALM_AFTER_MS);
    this.#calm.unref();
  }
}
