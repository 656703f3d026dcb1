const RELOAD_AFTER_MS = 500;
const STABLE_AFTER_MS = 60_000;

interface CrashActions {
  readonly reload: () => void;
  /** Replaces the app with a static error page. */
  readonly showCrashPage: () => void;
}

/**
 * Reloads a crashed page once. If it crashes again within a minute of loading, shows an error page instead of looping.
 */
export class CrashGuard {
  readonly #actions: CrashActions;
  #hasReloaded = false;
  #stableTimer: NodeJS.Timeout | undefined;

  constructor(actions: CrashActions) {
    this.#actions = actions;
  }

  handleCrash(): void {
    clearTimeout(this.#stableTimer);
    setTimeout(this.#hasReloaded ? this.#actions.showCrashPage : this.#actions.reload, RELOAD_AFTER_MS);
    this.#hasReloaded = true;
  }

  handleLoad(): void {
    clearTimeout(this.#stableTimer);
    this.#stableTimer = setTimeout(() => {
      this.#hasReloaded = false;
    }, STABLE_AFTER_MS);
    this.#stableTimer.unref();
  }
}
