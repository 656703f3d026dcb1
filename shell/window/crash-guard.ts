const RELOAD_AFTER_MS = 500;
const CALM_AFTER_MS = 60_000;

/**
 * Brings a page back whose process has died, once: a page that dies again within a minute of its start would go on
 * dying, and is left down.
 */
export class CrashGuard {
  readonly #reload: () => void;
  #hasReloaded = false;
  #calm: NodeJS.Timeout | undefined;

  constructor(reload: () => void) {
    this.#reload = reload;
  }

  crashed(): void {
    clearTimeout(this.#calm);
    if (this.#hasReloaded) return;
    this.#hasReloaded = true;
    setTimeout(this.#reload, RELOAD_AFTER_MS);
  }

  loaded(): void {
    clearTimeout(this.#calm);
    this.#calm = setTimeout(() => {
      this.#hasReloaded = false;
    }, CALM_AFTER_MS);
    this.#calm.unref();
  }
}
