const RELOAD_AFTER_MS = 500;
const CALM_AFTER_MS = 60_000;

interface Ways {
  readonly reload: () => void;
  /** Replaces the app with a static error page. */
  readonly leaveDown: () => void;
}

/**
 * Reloads a crashed page once. If it crashes again within a minute of loading, shows an error page instead of looping.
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
